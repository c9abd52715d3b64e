#include "platform/art/sculpture.h"

namespace sculpture {
namespace {
/// The surface that is seen at a pixel.
struct Seen {
  const Ball* ball = nullptr;
  float depth = -beyondAll, x = 0, y = 0, z = 0;  // x, y, z: where its surface faces
  Seen() = default;
  Seen(const Ball& b, int column, int row) : ball(&b), x((float(column) + 0.5f - b.x) / b.far), y((float(row) + 0.5f - b.y) / b.far) {
    z = std::sqrt(std::max(0.f, 1 - x * x - y * y));
    depth = b.depth + b.thick * z;
  }
  /// Whether it belongs to the near side of a steed, which hides its rider.
  bool isNear() const { return ball->down + ball->thick * (z * high + y * flat) > 0.03f; }
};
/// Draws scales in rows, each scale round.
Ink scaled(const Ink& ink, int x, int y, int side) {
  const int size = std::max(3, side / 70), row = y / size, at = x + row % 2 * size / 2;
  const float across = (float(at % size) + 0.5f) * 2 / float(size) - 1, down = (float(y % size) + 0.5f) * 2 / float(size) - 1;
  return ink.lit((1.2f - 0.32f * (across * across + down * down)) * (1 + 0.1f * chance(unsigned(row * 977 + at / size))));
}

/// Notes the pixels of a row at which this ball is nearer than all balls before it. There is no branch, so that the processor takes several
/// pixels at once: beside the ball, the root is no number, and never counts as nearer.
AS_QUICK_AS_THE_PROCESSOR_CAN void putRow(const Ball& b, int number, int column, int row, int count, float* depths, int* nearest) {
  const float middle = b.x - float(column) - 0.5f, by = 1 / b.far, depth = b.depth, thick = b.thick;
  const float down = (float(row) + 0.5f - b.y) * by, rest = 1 - down * down;
  for (int i = 0; i < count; ++i) {
    const float across = (float(i) - middle) * by, here = depth + thick * __builtin_elementwise_sqrt(rest - across * across);
    const bool isNearer = here > depths[i];
    depths[i] = isNearer ? here : depths[i];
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
      const float reach = b.far + (usualHair + hairDiffers) * b.fur * half + 1;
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
    comb(onlyNear, backX, backY);
  }
  Ink at(int x, int y) const { return has(x, y) ? inks[placeOf(x, y)] : Ink{}; }

 private:
  static constexpr float usualHair = 0.7f;    // length of a hair, as a share of its ball's fur
  static constexpr float hairDiffers = 0.5f;  // how much longer or shorter it may be
  static bool isShown(const Seen& pixel, bool onlyNear) { return pixel.ball && (!onlyNear || pixel.isNear()); }
  bool has(int x, int y) const { return x >= left && y >= top && x < left + width && y < top + height; }
  size_t placeOf(int x, int y) const { return size_t(y - top) * size_t(width) + size_t(x - left); }
  void put(const Ball& b, int number, std::vector<float>& depths, std::vector<int>& nearest) const {
    const int from = std::max(left, int(b.x - b.far)), count = std::min(left + width - 1, int(b.x + b.far)) - from + 1;
    if (count <= 0) return;
    for (int row = std::max(top, int(b.y - b.far)); row <= std::min(top + height - 1, int(b.y + b.far)); ++row)
      putRow(b, number, from, row, count, &depths[placeOf(from, row)], &nearest[placeOf(from, row)]);
  }
  Ink lit(int x, int y) const;
  void comb(bool onlyNear, float backX, float backY);

  const int side;
  const float half;  // half of the side: in the figure's own measure, a picture is 2 wide
  int left, top, width, height;
  std::vector<Seen> seen;
  std::vector<Ink> inks;
};

/// The colour of a pixel in a light from the upper left. Where limbs grow out of each other, they are lit as one surface.
Ink Surface::lit(int x, int y) const {
  constexpr int around = 4, stride = 2;
  constexpr float sameBody = 0.05f;
  const Seen& here = seen[placeOf(x, y)];
  float nx = 0, ny = 0, nz = 0;
  for (int row = y - around; row <= y + around; row += stride)
    for (int column = x - around; column <= x + around; column += stride) {
      if (!has(column, row)) continue;
      const Seen& other = seen[placeOf(column, row)];
      if (std::abs(other.depth - here.depth) < sameBody) {
        nx += other.x;
        ny += other.y;
        nz += other.z;
      }
    }
  nx += here.x;
  ny += here.y;
  nz += here.z;
  const float facing = (-0.52f * nx - 0.68f * ny + 0.52f * nz) / std::max(0.01f, length(nx, length(ny, nz)));
  const float grain = 0.13f * chance(unsigned(y * side + x)) + 0.07f * chance(unsigned(y / 3 * side + x / 2));
  const Ink& ink = here.ball->ink;
  return (here.ball->scaly ? scaled(ink, x, y, side) : ink).lit((0.24f + 0.95f * clamp01(0.12f + 0.88f * facing)) * (1 + grain));
}

/// Draws hair by hair, backwards, down and away from the body. Hairs reach over the outline, too, and upper ones lie over lower ones.
void Surface::comb(bool onlyNear, float backX, float backY) {
  const std::vector<Ink> skin = inks;
  for (int y = top + height - 1; y >= top; --y)
    for (int x = left; x < left + width; ++x) {
      const Seen& root = seen[placeOf(x, y)];
      if (!isShown(root, onlyNear) || root.ball->fur <= 0) continue;
      const unsigned seed = unsigned(y * side + x);
      const float luck = chance(seed * 3 + 1);
      if (!growsHair(luck)) continue;
      const float astray = 0.35f * chance(seed * 5 + 2);
      float dx = backX + 0.9f * root.x + astray, dy = backY + 0.7f * root.y;
      const float size = root.ball->fur * half * (usualHair + hairDiffers * luck), norm = std::max(0.05f, length(dx, dy));
      dx /= norm;
      dy /= norm;
      const Ink hair = skin[placeOf(x, y)];
      const float tone = 1 + 0.3f * chance(seed * 7 + 5);
      for (int k = 0; k <= int(size); ++k) {
        const int column = int(float(x) + dx * float(k)), row = int(float(y) + dy * float(k));
        if (!has(column, row) || seen[placeOf(column, row)].depth > root.depth + 0.05f) break;
        inks[placeOf(column, row)] = hair.lit(tone * (0.8f + 0.45f * float(k) / size));
      }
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
  surface.finish(onlyNear, -0.6f * cosine, -0.6f * sine * flat + 0.45f);
  return paint(side / fine, side / fine, [&](float x, float y) {
    const int column = int(x) * fine, row = int(y) * fine;
    Ink all;  // the mean of the pixels that the figure covers
    float covered = 0;
    for (int k = 0; k < fine * fine; ++k) {
      const Ink one = surface.at(column + k % fine, row + k / fine);
      if (one.a <= 0) continue;
      ++covered;
      all = all.mix(one, 1 / covered);
    }
    return Ink(dark).with(onlyNear ? 0 : 0.5f * shadow(column, row)).under(all.with(covered / (fine * fine)));
  });
}
}  // namespace sculpture
