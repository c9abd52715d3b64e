#pragma once
#include "platform/art/shapes.h"

/// Figures built of round limbs, forward, to their left and up, seen from above as all figures of the map are. A picture is 2 wide.
namespace sculpture {
using namespace shapes;

constexpr Colour dark = rgb(0x1c1613);

struct Joint {
  float ahead, left, up, thick;
  Joint mirrored() const { return {ahead, -left, up, thick}; }
};
using Joints = std::vector<Joint>;

/// A smooth curve through all four, from b to c.
inline Joint between(const Joint& a, const Joint& b, const Joint& c, const Joint& d, float t) {
  const auto one = [&](float Joint::* v) {
    const float from = b.*v, to = c.*v, out = (to - a.*v) / 2, in = (d.*v - from) / 2;
    return from + t * (out + t * (3 * (to - from) - 2 * out - in + t * (2 * (from - to) + out + in)));
  };
  return {one(&Joint::ahead), one(&Joint::left), one(&Joint::up), std::max(0.004f, one(&Joint::thick))};
}
/// The same for the same number: from -1 to 1.
inline float chance(unsigned n) {
  n = (n ^ 61 ^ (n >> 16)) * 0x9e3779b1u;
  n = (n ^ (n >> 15)) * 0x85ebca6bu;
  return float((n ^ (n >> 13)) & 0xffff) / 32768 - 1;
}

/// What limbs are made of, where it lies in the picture.
struct Ball {
  float x, y, far;           // its middle and its radius, in pixels
  float depth, down, thick;  // how near to us its middle is, and how far down the ground
  Ink ink;
  float fur;  // so long
  bool scaly;
};

constexpr float high = 0.866f, flat = 0.5f, usualGround = 0.72f;  // seen from 30 degrees above; where its feet are

class Sculpture {
 public:
  float fur = 0;  // of what is built from now on; the thinner it is the shorter
  bool scaly = false;
  Sculpture(int side, float turn, float ground) : side(side * fine), ground(ground), shaded(size_t(this->side) * size_t(this->side)) {
    const float angle = turn * pi / 4;
    cosine = std::cos(angle), sine = std::sin(angle);
  }
  /// What is built from now on lies so far on its side, up to 1, with its feet towards us, around what was so high.
  void fall(float share, float height) {
    middle = height;
    tipped = {std::cos(share * pi / 2), std::sin(share * pi / 2) * (cosine < 0 ? -1.f : 1.f)};
  }
  void limb(const Joints& joints, Colour colour, Colour end) {
    const size_t last = joints.size() - 1;
    for (size_t n = 0; n < last; ++n) {
      const Joint &from = joints[n], &to = joints[n + 1];
      const float length = std::hypot(to.ahead - from.ahead, to.left - from.left, to.up - from.up);
      const int balls = 1 + int(length / std::max(0.006f, 0.2f * std::min(from.thick, to.thick)));
      for (int k = 0; k <= balls; ++k) {
        const float t = float(k) / float(balls);
        ball(between(joints[n ? n - 1 : 0], from, to, joints[std::min(last, n + 2)], t),
             Ink(colour).mix(end, (float(n) + t) / float(last)));
      }
    }
  }
  void limb(const Joints& joints, Colour colour) { limb(joints, colour, colour); }
  void pair(Joints joints, Colour colour, Colour end) {
    limb(joints, colour, end);
    for (Joint& j : joints) j = j.mirrored();
    limb(joints, colour, end);
  }
  void pair(const Joints& joints, Colour colour) { pair(joints, colour, colour); }
  /// In its light, with its fur combed over it and its shadow; or only what is near.
  SDL_Surface* painted(bool near) const;

 private:
  static constexpr int fine = 2;  // each pixel of the picture is the mean of several
  float shadow(int x, int y) const;
  /// To the right and away from us, as those of all figures.
  void shade(float x, float y, float far) {
    for (int row = std::max(0, int(y - far * flat)); row <= std::min(side - 1, int(y + far * flat)); ++row) {
      const float off = (float(row) + 0.5f - y) / (far * flat), half = far * std::sqrt(std::max(0.f, 1 - off * off));
      const int from = std::max(0, int(x - half)), to = std::min(side, int(x + half) + 1);
      if (from < to) std::fill_n(shaded.begin() + row * side + from, to - from, std::uint8_t(1));
    }
  }
  Joint laid(Joint at) const {
    constexpr float flank = 0.16f;  // so high a body lies
    const auto [upright, aside] = tipped;
    const float left = at.left * upright + (at.up - middle) * aside, up = at.up * upright - at.left * aside + flank * std::abs(aside);
    return {at.ahead, left, aside == 0 ? up : std::max(up, at.thick), at.thick};
  }
  void ball(const Joint& standing, const Ink& ink) {
    const Joint at = laid(standing);
    const float right = at.ahead * cosine + at.left * sine, down = at.ahead * sine - at.left * cosine, r = at.thick;
    const float hair = std::max(0.f, fur * std::min(1.f, 12 * at.thick - 0.3f));
    const float half = float(side) / 2, x = (1 + right) * half, y = (1 + ground + down * flat - at.up * high) * half, far = r * half;
    shade(x + 0.42f * at.up * half, y + (high - 0.28f) * at.up * half, far);
    balls.push_back({x, y, far, down * high + at.up * flat, down, r, ink, hair, scaly});
  }
  const int side;
  const float ground;
  float cosine, sine;
  std::pair<float, float> tipped{1, 0};
  float middle = 0;
  std::vector<Ball> balls;
  std::vector<std::uint8_t> shaded;  // of the ground
};

/// Hair that falls from a line, strand by strand, to both sides.
inline void strands(Sculpture& on, Colour hair, int count, const std::function<Joints(float share, float astray)>& strand) {
  for (int n = 0; n < count; ++n) {
    const float astray = chance(unsigned(n) * 7 + 3);
    const Colour own = hair.mix(dark, 0.3 + 0.3 * double(chance(unsigned(n) * 5 + 1)));
    on.limb(strand(float(n) / float(count - 1), astray), own, own.mix(dark, 0.3));
  }
}
}  // namespace sculpture
