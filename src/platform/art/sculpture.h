#pragma once
#include "platform/art/shapes.h"

/// Figures that are built of round limbs, and seen from above, as all figures on the map are. Places are measured forward, to the figure's
/// left and up; the picture is 2 wide.
namespace sculpture {
using namespace shapes;

constexpr Colour dark = rgb(0x1c1613);

struct Joint {
  float ahead, left, up, thick;
  Joint mirrored() const { return {ahead, -left, up, thick}; }
};
using Joints = std::vector<Joint>;

/// A point on the smooth curve through all four joints, from b at t = 0 to c at t = 1.
inline Joint between(const Joint& a, const Joint& b, const Joint& c, const Joint& d, float t) {
  // a Catmull-Rom curve: at each joint, it is as steep as the line between that joint's neighbours
  const auto curve = [&](float Joint::* v) {
    const float from = b.*v;
    const float to = c.*v;
    const float slopeAtB = (to - a.*v) / 2;
    const float slopeAtC = (d.*v - from) / 2;
    return from + t * (slopeAtB + t * (3 * (to - from) - 2 * slopeAtB - slopeAtC + t * (2 * (from - to) + slopeAtB + slopeAtC)));
  };
  return {curve(&Joint::ahead), curve(&Joint::left), curve(&Joint::up), std::max(0.004f, curve(&Joint::thick))};
}
/// A point on the smooth curve through all joints of a line, from the joint with that number at t = 0 to the next one at t = 1.
inline Joint between(const Joints& line, size_t from, float t) {
  const size_t last = line.size() - 1;
  return between(line[from ? from - 1 : 0], line[from], line[from + 1], line[std::min(last, from + 2)], t);
}
/// A number from -1 to 1 that looks like chance, but is always the same for the same n.
inline float chance(unsigned n) {
  n = (n ^ 61 ^ (n >> 16)) * 0x9e3779b1u;
  n = (n ^ (n >> 15)) * 0x85ebca6bu;
  return float((n ^ (n >> 13)) & 0xffff) / 32768 - 1;
}

/// Whether a hair grows at a pixel, by the pixel's own random number: one does at every fifth.
inline bool growsHair(float chance) { return int((chance + 1) * 1000) % 5 == 0; }

/// Limbs are made of many balls. This is one of them, as it lies in the picture.
struct Ball {
  float x, y;       // its middle, in pixels
  float radius;     // in pixels
  float thick;      // its radius in the figure's own measure, as are the next two
  float depth;      // how near to us its middle is
  float towardsUs;  // how far towards us it stands on the ground
  Ink ink;
  float fur;  // the length of its fur
  bool scaly;
};

/// Figures are seen from 30 degrees above: heights shrink to heightShare, and ways on the ground towards us to groundShare of their length.
constexpr float heightShare = 0.866f, groundShare = 0.5f;
constexpr float usualGround = 0.72f;  // how far below the picture's middle the feet are

class Sculpture {
 public:
  float fur = 0;  // the length of the fur on what is built from now on; on thin limbs it is shorter
  bool scaly = false;
  Sculpture(int side, float turn, float ground) : side(side * fine), ground(ground), shaded(size_t(this->side) * size_t(this->side)) {
    const float angle = turn * pi / 4;
    cosine = std::cos(angle);
    sine = std::sin(angle);
  }
  /// Lays all that is built from now on onto its side, with its feet towards us. `share` is 0 while it stands and 1 when it lies; it turns
  /// around a point at that height.
  void fall(float share, float height) {
    const float towardsUs = cosine < 0 ? -1.f : 1.f;
    middle = height;
    upright = std::cos(share * pi / 2);
    aside = std::sin(share * pi / 2) * towardsUs;
  }
  /// Builds a limb along a smooth line through all joints. Its colour changes from one end to the other.
  void limb(const Joints& joints, Colour colour, Colour end) {
    const size_t last = joints.size() - 1;
    for (size_t n = 0; n < last; ++n) {
      const Joint& from = joints[n];
      const Joint& to = joints[n + 1];
      const float length = std::hypot(to.ahead - from.ahead, to.left - from.left, to.up - from.up);
      const int balls = 1 + int(length / std::max(0.006f, 0.2f * std::min(from.thick, to.thick)));
      for (int k = 0; k <= balls; ++k) {
        const float t = float(k) / float(balls);
        ball(between(joints, n, t), Ink(colour).mix(end, (float(n) + t) / float(last)));
      }
    }
  }
  void limb(const Joints& joints, Colour colour) { limb(joints, colour, colour); }
  void dot(const Joint& at, Colour colour) { limb({at, at}, colour); }
  /// Builds the same limb on both sides of the figure.
  void pair(Joints joints, Colour colour, Colour end) {
    limb(joints, colour, end);
    for (Joint& j : joints) j = j.mirrored();
    limb(joints, colour, end);
  }
  void pair(const Joints& joints, Colour colour) { pair(joints, colour, colour); }
  /// The finished picture, with light, fur and shadow; if `onlyNear`, only the parts nearest to us, without the shadow.
  SDL_Surface* painted(bool onlyNear) const;

 private:
  static constexpr int fine = 2;     // each pixel of the picture is the mean of several
  float shadow(int x, int y) const;  // how dark the shadow on the ground is there, with a soft edge
  /// Marks the shadow of a ball, an oval on the ground with its middle at x, y.
  void castShadow(float x, float y, float radius) {
    const float flat = radius * groundShare;  // half of the oval's height
    for (int row = std::max(0, int(y - flat)); row <= std::min(side - 1, int(y + flat)); ++row) {
      const float off = (float(row) + 0.5f - y) / flat;
      const float half = radius * std::sqrt(std::max(0.f, 1 - off * off));
      const int from = std::max(0, int(x - half));
      const int to = std::min(side, int(x + half) + 1);
      if (from < to) std::fill_n(shaded.begin() + row * side + from, to - from, std::uint8_t(1));
    }
  }
  /// Where a joint lies once the figure has fallen as far as fall() says.
  Joint laid(Joint at) const {
    const bool stands = aside == 0;
    if (stands) return at;
    constexpr float flank = 0.16f;  // how high the middle of a body is that lies on its side
    // turns the figure onto its side: `upright` is the cosine of the angle, `aside` its sine
    const float left = at.left * upright + (at.up - middle) * aside;
    const float up = at.up * upright - at.left * aside + flank * std::abs(aside);
    const float aboveGround = std::max(up, at.thick);  // no limb sinks into the ground
    return {at.ahead, left, aboveGround, at.thick};
  }
  void ball(const Joint& standing, const Ink& ink) {
    const Joint at = laid(standing);
    // the place on the ground
    const float right = at.ahead * cosine + at.left * sine;
    const float towardsUs = at.ahead * sine - at.left * cosine;
    const float half = float(side) / 2;
    const float radius = at.thick * half;
    // the place in the picture
    const float x = (1 + right) * half;
    const float y = (1 + ground + towardsUs * groundShare - at.up * heightShare) * half;
    constexpr float toTheRight = 0.42f, away = 0.28f;  // how far the shadow of a ball at the height of 1 is from its foot
    castShadow(x + toTheRight * at.up * half, y + (heightShare - away) * at.up * half, radius);
    const float hair = std::max(0.f, fur * std::min(1.f, 12 * at.thick - 0.3f));  // thin parts have shorter hair
    balls.push_back({.x = x,
                     .y = y,
                     .radius = radius,
                     .thick = at.thick,
                     .depth = towardsUs * heightShare + at.up * groundShare,
                     .towardsUs = towardsUs,
                     .ink = ink,
                     .fur = hair,
                     .scaly = scaly});
  }
  const int side;
  const float ground;
  float cosine, sine;            // of the direction in which the figure looks
  float upright = 1, aside = 0;  // cosine and sine of the angle by which it has fallen
  float middle = 0;              // the height of the point around which it falls
  std::vector<Ball> balls;
  std::vector<std::uint8_t> shaded;  // which pixels of the ground lie in the shadow
};

/// Draws hair, strand by strand. `strand` returns the line of one strand: share runs from 0 for the first to 1 for the last, astray is a
/// random number from -1 to 1.
inline void strands(Sculpture& on, Colour hair, int count, const std::function<Joints(float share, float astray)>& strand) {
  for (int n = 0; n < count; ++n) {
    const float astray = chance(unsigned(n) * 7 + 3);
    const Colour own = hair.mix(dark, 0.3 + 0.3 * double(chance(unsigned(n) * 5 + 1)));
    on.limb(strand(float(n) / float(count - 1), astray), own, own.mix(dark, 0.3));
  }
}
}  // namespace sculpture
