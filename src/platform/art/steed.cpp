#include "platform/art/steed.h"

#include "platform/art/shapes.h"

using namespace shapes;

/// It is built of round limbs, forward, to its left and up, seen from above as all figures of the map are. A picture is 2 wide.
namespace {
constexpr Colour leather = rgb(0x6a3b22), cloth = rgb(0x9c2f2a), gold = rgb(0xd9a646), bone = rgb(0xe9dfc4), dark = rgb(0x1a100a);

struct Spot {
  float ahead, left, up;
  Spot towards(Spot o, float share) const {
    return {ahead + (o.ahead - ahead) * share, left + (o.left - left) * share, up + (o.up - up) * share};
  }
};
struct Seen {
  float depth = -beyondAll;
  Ink ink{};
  bool near = false;
};

class Sculpture {
 public:
  Sculpture(int side, int turn) : side(side), seen(size_t(side) * size_t(side)) {
    const float angle = float(turn) * pi / 4;
    cosine = std::cos(angle), sine = std::sin(angle);
  }
  void limb(Spot from, Spot to, float thick, float thin, Colour colour) {
    const float length = std::hypot(to.ahead - from.ahead, to.left - from.left, to.up - from.up);
    const int balls = 1 + int(length / std::max(0.012f, 0.25f * std::min(thick, thin)));
    for (int n = 0; n <= balls; ++n) {
      const float share = float(n) / float(balls);
      ball(from.towards(to, share), thick + (thin - thick) * share, colour);
    }
  }
  void pair(Spot from, Spot to, float thick, float thin, Colour colour) {
    for (const float s : {-1.f, 1.f}) limb({from.ahead, s * from.left, from.up}, {to.ahead, s * to.left, to.up}, thick, thin, colour);
  }
  const Seen& at(int x, int y) const { return seen[size_t(y) * size_t(side) + size_t(x)]; }

 private:
  static constexpr float high = 0.866f, flat = 0.5f, foot = 0.72f;  // seen from 30 degrees above; where its feet are
  void ball(Spot at, float r, Colour colour) {
    const float right = at.ahead * cosine + at.left * sine, down = at.ahead * sine - at.left * cosine;
    const float half = float(side) / 2, x = (1 + right) * half, y = (1 + foot + down * flat - at.up * high) * half, far = r * half;
    for (int row = std::max(0, int(y - far)); row <= std::min(side - 1, int(y + far)); ++row)
      for (int column = std::max(0, int(x - far)); column <= std::min(side - 1, int(x + far)); ++column) {
        const float nx = (float(column) + 0.5f - x) / far, ny = (float(row) + 0.5f - y) / far, rest = 1 - nx * nx - ny * ny;
        if (rest < 0) continue;
        const float nz = std::sqrt(rest), depth = down * high + at.up * flat + r * nz;
        Seen& there = seen[size_t(row) * size_t(side) + size_t(column)];
        if (depth <= there.depth) continue;
        const float light = 0.3f + 0.72f * clamp01(-0.45f * nx - 0.62f * ny + 0.64f * nz);
        const float towardsUs = down + r * (nz * high + ny * flat);
        there = {depth, Ink(colour).lit(light), towardsUs > 0.03f};
      }
  }
  const int side;
  float cosine, sine;
  std::vector<Seen> seen;
};

void legs(Sculpture& on, const Steed& s, int step, float belly) {
  const auto leg = [&](float ahead, float left, float phase, bool hind) {
    const float turn = 2 * pi * (float(step) / steedSteps + phase), far = step == steedSteps ? 0 : 0.2f * std::sin(turn),
                lifted = step == steedSteps ? 0 : 0.13f * std::max(0.f, std::cos(turn));
    const Spot hip{ahead, left, belly}, knee{ahead + far * 0.6f + (hind ? -0.05f : 0.03f), left, belly * 0.5f + lifted * 0.7f},
        hoof{ahead + far - lifted * 0.5f, left, 0.04f + lifted};
    on.limb(hip, knee, 0.1f * s.girth, 0.05f, s.coat);
    on.limb(knee, hoof, 0.046f, 0.035f, s.coat.mix(dark, 0.25));
    on.limb(hoof, {hoof.ahead + 0.02f, left, hoof.up - 0.02f}, 0.045f, 0.05f, dark);
  };
  const float wide = 0.1f * s.girth;
  leg(0.3f, wide, 0, false), leg(0.3f, -wide, 0.45f, false), leg(-0.34f, wide, 0.6f, true), leg(-0.34f, -wide, 0.1f, true);
}
void headOf(Sculpture& on, const Steed& s, float back, float nod) {
  const float up = back + 0.31f * s.neck + nod, ahead = 0.42f + 0.16f * s.neck;
  const Spot chest{0.3f, 0, back - 0.06f}, poll{ahead, 0, up}, nose{ahead + 0.24f * s.muzzle, 0, up - 0.17f};
  on.limb(chest, poll, 0.17f * s.girth, 0.085f, s.coat);
  const Colour face = s.face.a ? s.face : s.coat;
  on.limb(poll, nose, 0.09f, 0.055f * s.girth, face);
  on.limb(nose, {nose.ahead + 0.02f, 0, nose.up - 0.01f}, 0.056f * s.girth, 0.05f * s.girth, face.mix(dark, 0.4));
  on.pair({ahead - 0.02f, 0.05f, up + 0.07f}, {ahead - 0.02f, 0.06f, up + 0.14f}, 0.03f, 0.012f, face);
  on.pair({ahead + 0.08f, 0.07f, up}, {ahead + 0.09f, 0.07f, up}, 0.018f, 0.018f, dark);
  on.limb({0.22f, 0, back + 0.1f}, {ahead - 0.08f, 0, up + 0.06f}, 0.06f, 0.055f, s.mane);
  if (s.tusks) on.pair({nose.ahead - 0.02f, 0.05f, nose.up - 0.02f}, {nose.ahead + 0.06f, 0.08f, nose.up + 0.07f}, 0.022f, 0.01f, bone);
  if (s.horns) on.pair({ahead, 0.06f, up + 0.06f}, {ahead - 0.14f, 0.13f, up + 0.2f}, 0.032f, 0.01f, bone);
}
void tack(Sculpture& on, float back, float wide) {
  on.pair({-0.1f, 0.04f, back + 0.02f}, {0.08f, 0.04f, back + 0.02f}, 0.08f, 0.08f, leather);
  on.pair({-0.06f, wide * 0.85f, back - 0.14f}, {0.06f, wide * 0.85f, back - 0.14f}, 0.07f, 0.07f, cloth);
  on.pair({-0.09f, wide * 0.95f, back - 0.24f}, {0.09f, wide * 0.95f, back - 0.24f}, 0.035f, 0.035f, gold);
  on.pair({0, wide * 0.6f, back + 0.02f}, {0.15f, wide + 0.05f, back - 0.14f}, 0.075f, 0.055f, rgb(0x4a4038));  // the rider's legs
  on.pair({0.15f, wide + 0.05f, back - 0.14f}, {0.08f, wide + 0.06f, back - 0.38f}, 0.05f, 0.042f, leather);
  on.pair({0.08f, wide + 0.06f, back - 0.39f}, {0.16f, wide + 0.07f, back - 0.4f}, 0.04f, 0.03f, dark);
}
}  // namespace

SDL_Surface* drawSteed(const Steed& s, const SteedPose& pose, int side) {
  constexpr int fine = 2;
  Sculpture on(side * fine, pose.turn);
  const float thick = 0.19f * s.girth, sway = pose.step == steedSteps ? 0 : 0.025f * std::sin(4 * pi * float(pose.step) / steedSteps),
              belly = 0.5f * s.legs + sway, back = belly + thick * 1.1f;
  legs(on, s, pose.step, belly);
  on.limb({-0.32f, 0, belly + 0.04f}, {0.26f, 0, belly + 0.02f}, thick * 1.04f, thick, s.coat);
  headOf(on, s, back, sway);
  if (s.tail) {
    on.limb({-0.5f, 0, back - 0.02f}, {-0.62f, 0, back - 0.16f}, 0.05f, 0.06f, s.mane);
    on.limb({-0.62f, 0, back - 0.16f}, {-0.66f, 0.02f, back - 0.42f}, 0.06f, 0.02f, s.mane);
  }
  if (s.wings)
    for (int feather = 0; feather < 5; ++feather) {
      const float f = float(feather);
      on.pair({0.16f, 0.16f, back - 0.02f}, {-0.1f - 0.13f * f, 0.5f - 0.05f * f, back + 0.32f - 0.12f * f}, 0.075f, 0.045f, s.mane);
    }
  tack(on, back, thick);
  return paint(side, side, [&](float x, float y) {
    float r = 0, g = 0, b = 0, covered = 0;
    for (int k = 0; k < fine * fine; ++k) {
      const Seen& one = on.at(int(x) * fine + k % fine, int(y) * fine + k / fine);
      if (one.ink.a <= 0 || (pose.near && !one.near)) continue;
      r += one.ink.r, g += one.ink.g, b += one.ink.b, ++covered;
    }
    if (covered <= 0) return Ink();
    Ink ink = Ink(Colour{std::uint8_t(r / covered), std::uint8_t(g / covered), std::uint8_t(b / covered), 255});
    return ink.with(covered / (fine * fine));
  });
}
