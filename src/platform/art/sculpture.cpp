#include "platform/art/sculpture.h"

namespace sculpture {
namespace {
/// The surface that is seen at a pixel.
struct Seen {
  const Ball* ball = nullptr;
  float depth = -beyondAll;
  float facingX = 0, facingY = 0, facingZ = 0;  // the direction in which the surface faces
  Seen() = default;
  Seen(const Ball& b, int column, int row) : ball(&b) {
    // the middle of the pixel
    const float middleX = float(column) + 0.5f;
    const float middleY = float(row) + 0.5f;
    facingX = (middleX - b.x) / b.radius;
    facingY = (middleY - b.y) / b.radius;
    facingZ = std::sqrt(std::max(0.f, 1 - facingX * facingX - facingY * facingY));
    depth = b.depth + b.thick * facingZ;
  }
  /// Whether this spot is on the near side of a steed, which is drawn in front of the rider.
  bool isNear() const { return ball->towardsUs + ball->thick * (facingZ * heightShare + facingY * groundShare) > 0.03f; }
};
/// The colour of a pixel on scaly skin. The scales are round and lie in rows.
Ink withScales(const Ink& ink, int x, int y, int side) {
  const int size = std::max(3, side / 70);
  const int row = y / size;
  const int at = x + row % 2 * size / 2;
  const float across = (float(at % size) + 0.5f) * 2 / float(size) - 1;
  const float down = (float(y % size) + 0.5f) * 2 / float(size) - 1;
  return ink.lit((1.2f - 0.32f * (across * across + down * down)) * (1 + 0.1f * chance(unsigned(row * 977 + at / size))));
}

/// Notes the pixels of a row at which this ball is nearer than all balls before it. There is no branch, so that the processor takes several
/// pixels at once. Beside the ball, facingUs is the root of a negative number: this is NaN, which never counts as nearer.
AS_QUICK_AS_THE_PROCESSOR_CAN void putRow(const Ball& b, int number, int column, int row, int count, float* depths, int* nearest) {
  const float middle = b.x - float(column) - 0.5f;
  const float scale = 1 / b.radius;
  const float depth = b.depth;
  const float thick = b.thick;
  const float down = (float(row) + 0.5f - b.y) * scale;
  const float squaresOfOthers = 1 - down * down;  // on a ball with the radius 1, the squares of down, across and facingUs add up to 1
  for (int i = 0; i < count; ++i) {
    const float across = (float(i) - middle) * scale;
    const float facingUs = __builtin_elementwise_sqrt(squaresOfOthers - across * across);
    const float depthHere = depth + thick * facingUs;
    const bool isNearer = depthHere > depths[i];
    depths[i] = isNearer ? depthHere : depths[i];
    nearest[i] = isNearer ? number : nearest[i];
  }
}

/// The visible surface of all balls. It has memory only for the part of the picture that they and their fur take, as it is made anew for
/// each pose.
class Surface {
 public:
  Surface(const std::vector<Ball>& balls, int side) : side(side), half(float(side) / 2), left(side), top(side) {
    int right = 0, bottom = 0;
    for (auto& b : balls) {
      const float reach = b.radius + (usualHair + hairDiffers) * b.fur * half + 1;
      left = std::min(left, int(b.x - reach));
      right = std::max(right, int(b.x + reach) + 1);
      top = std::min(top, int(b.y - reach));
      bottom = std::max(bottom, int(b.y + reach) + 1);
    }
    left = std::max(0, left);
    width = std::max(0, std::min(side, right) - left);
    top = std::max(0, top);
    height = std::max(0, std::min(side, bottom) - top);
    seen.resize(size_t(width) * size_t(height));
    std::vector<float> depths(seen.size(), -beyondAll);
    std::vector<int> nearest(seen.size(), -1);
    for (size_t n = 0; n < balls.size(); ++n) put(balls[n], int(n), depths, nearest);
    for (int y = top; y < top + height; ++y)
      for (int x = left; x < left + width; ++x)
        if (const int n = nearest[placeOf(x, y)]; n >= 0) seen[placeOf(x, y)] = {balls[size_t(n)], x, y};
  }
  /// Puts light on the surface, and combs its fur backwards: that direction is backX, backY in the picture.
  void finish(bool onlyNear, float backX, float backY) {
    inks.resize(seen.size());
    for (int y = top; y < top + height; ++y)
      for (int x = left; x < left + width; ++x)
        if (isShown(seen[placeOf(x, y)], onlyNear)) inks[placeOf(x, y)] = lit(x, y);
    drawFur(onlyNear, backX, backY);
  }
  /// The mean colour of a square of pixels that begins at x, y. The fewer of them the figure covers, the more transparent it is.
  Ink meanOf(int x, int y, int pixelsWide) const {
    Ink mean;
    float covered = 0;
    for (int n = 0; n < pixelsWide * pixelsWide; ++n) {
      const Ink pixel = at(x + n % pixelsWide, y + n / pixelsWide);
      if (pixel.a <= 0) continue;
      ++covered;
      mean = mean.mix(pixel, 1 / covered);  // so that all covered pixels count alike
    }
    return mean.with(covered / float(pixelsWide * pixelsWide));
  }

 private:
  static constexpr float usualHair = 0.7f;    // length of a hair, as a share of its ball's fur
  static constexpr float hairDiffers = 0.5f;  // how much longer or shorter it may be
  static bool isShown(const Seen& pixel, bool onlyNear) { return pixel.ball && (!onlyNear || pixel.isNear()); }
  Ink at(int x, int y) const { return has(x, y) ? inks[placeOf(x, y)] : Ink{}; }
  bool has(int x, int y) const { return x >= left && y >= top && x < left + width && y < top + height; }
  size_t placeOf(int x, int y) const { return size_t(y - top) * size_t(width) + size_t(x - left); }
  void put(const Ball& b, int number, std::vector<float>& depths, std::vector<int>& nearest) const {
    const int from = std::max(left, int(b.x - b.radius));
    const int count = std::min(left + width - 1, int(b.x + b.radius)) - from + 1;
    if (count <= 0) return;
    for (int row = std::max(top, int(b.y - b.radius)); row <= std::min(top + height - 1, int(b.y + b.radius)); ++row)
      putRow(b, number, from, row, count, &depths[placeOf(from, row)], &nearest[placeOf(from, row)]);
  }
  struct Facing {
    float x, y, z;
  };
  Facing facingAt(int x, int y) const;
  Ink lit(int x, int y) const;
  void drawFur(bool onlyNear, float backX, float backY);
  void drawHair(int x, int y, const Ink& colour, float backX, float backY);

  const int side;
  const float half;  // half of the side: in the figure's own measure, a picture is 2 wide
  int left, top, width, height;
  std::vector<Seen> seen;
  std::vector<Ink> inks;
};

/// The direction in which the surface faces around a pixel, as a vector of any length. Limbs that grow out of each other share it, so that
/// they look like one surface.
Surface::Facing Surface::facingAt(int x, int y) const {
  constexpr int around = 4, stride = 2;  // pixels
  constexpr float sameBody = 0.05f;      // a greater difference in depth separates two limbs
  const Seen& here = seen[placeOf(x, y)];
  Facing sum{0, 0, 0};
  const auto add = [&](const Seen& pixel) {
    sum.x += pixel.facingX;
    sum.y += pixel.facingY;
    sum.z += pixel.facingZ;
  };
  for (int row = y - around; row <= y + around; row += stride)
    for (int column = x - around; column <= x + around; column += stride) {
      if (!has(column, row)) continue;
      const Seen& other = seen[placeOf(column, row)];
      if (std::abs(other.depth - here.depth) < sameBody) add(other);
    }
  add(here);
  return sum;
}
/// The colour of a pixel in a light from the upper left.
Ink Surface::lit(int x, int y) const {
  const Facing facing = facingAt(x, y);
  const float size = std::max(0.01f, length(facing.x, length(facing.y, facing.z)));
  const float towardsLight = (-0.52f * facing.x - 0.68f * facing.y + 0.52f * facing.z) / size;
  const float brightness = 0.24f + 0.95f * clamp01(0.12f + 0.88f * towardsLight);
  const float grain = 0.13f * chance(unsigned(y * side + x)) + 0.07f * chance(unsigned(y / 3 * side + x / 2));
  const Ball& ball = *seen[placeOf(x, y)].ball;
  const Ink ink = ball.scaly ? withScales(ball.ink, x, y, side) : ball.ink;
  return ink.lit(brightness * (1 + grain));
}

/// Draws the fur. It begins at the bottom, so that upper hairs lie over lower ones.
void Surface::drawFur(bool onlyNear, float backX, float backY) {
  const std::vector<Ink> skin = inks;
  for (int y = top + height - 1; y >= top; --y)
    for (int x = left; x < left + width; ++x) {
      const Seen& root = seen[placeOf(x, y)];
      if (isShown(root, onlyNear) && root.ball->fur > 0) drawHair(x, y, skin[placeOf(x, y)], backX, backY);
    }
}
/// Draws the hair that grows from a pixel, if there is one: backwards, down and away from the body, also over the outline.
void Surface::drawHair(int x, int y, const Ink& colour, float backX, float backY) {
  const Seen& root = seen[placeOf(x, y)];
  const unsigned seed = unsigned(y * side + x);
  const float luck = chance(seed * 3 + 1);
  if (!growsHair(luck)) return;
  const float size = root.ball->fur * half * (usualHair + hairDiffers * luck);
  const float tone = 1 + 0.3f * chance(seed * 7 + 5);
  const float astray = 0.35f * chance(seed * 5 + 2);
  const float towardsX = backX + 0.9f * root.facingX + astray;
  const float towardsY = backY + 0.7f * root.facingY;
  const float norm = std::max(0.05f, length(towardsX, towardsY));
  const float stepX = towardsX / norm;
  const float stepY = towardsY / norm;
  for (int step = 0; step <= int(size); ++step) {
    const int column = int(float(x) + stepX * float(step));
    const int row = int(float(y) + stepY * float(step));
    if (!has(column, row)) return;
    const bool isHidden = seen[placeOf(column, row)].depth > root.depth + 0.05f;  // by a limb in front of this one
    if (isHidden) return;
    inks[placeOf(column, row)] = colour.lit(tone * (0.8f + 0.45f * float(step) / size));
  }
}
}  // namespace

float Sculpture::shadow(int x, int y) const {
  constexpr int reach = 3;
  int dark = 0;
  for (const int row : {y - reach, y, y + reach})
    for (const int column : {x - reach, x, x + reach})
      if (row >= 0 && row < side && column >= 0 && column < side) dark += shaded[size_t(row) * size_t(side) + size_t(column)];
  return float(dark) / 9;
}
SDL_Surface* Sculpture::painted(bool onlyNear) const {
  Surface surface(balls, side);
  // where the fur points: backwards and down
  const float backX = -0.6f * cosine;
  const float backY = -0.6f * sine * groundShare + 0.45f;
  surface.finish(onlyNear, backX, backY);
  return paint(side / fine, side / fine, [&](float x, float y) {
    const int column = int(x) * fine;
    const int row = int(y) * fine;
    const float shade = onlyNear ? 0 : 0.5f * shadow(column, row);  // the near side lies over a picture that has the shadow already
    return Ink(dark).with(shade).under(surface.meanOf(column, row, fine));
  });
}
}  // namespace sculpture
