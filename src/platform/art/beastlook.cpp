#include "platform/art/beastlook.h"

#include "platform/art/beasts.h"

using namespace sculpture;

namespace {
constexpr Colour leather = rgb(0x42291c), cloth = rgb(0x502523), brass = rgb(0x7d6540), trousers = rgb(0x3d3935);

/// A colour as the map's other figures have it: greyer and darker than in windows.
Colour muted(Colour c) {
  constexpr Colour dust = rgb(0x30291f);
  const auto grey = std::uint8_t((c.r * 3 + c.g * 6 + c.b) / 10);
  return c.mix(Colour{grey, grey, grey, c.a}, 0.36).mix(dust.with(double(c.a) / 255), 0.36);
}
/// The lower leg, from the knee or hock down to a hoof or a paw. `lifted` is how high the foot is above the ground.
void lowerLeg(Sculpture& on, const BeastLook& s, const Joint& knee, const Joint& ground, float lifted, const Gait& gait) {
  const bool paw = gait.paws;
  const float bone = (0.5f + 0.5f * s.girth) * (paw ? 1.3f : 1) * gait.bone;
  const float tall = s.legs;
  const float left = knee.left;
  const Colour upper = s.coat.mix(dark, paw ? 0.15 : 0.35);
  const Colour shin = s.coat.mix(dark, paw ? 0.3 : 0.55);
  const float shinThick = 0.023f * bone * gait.bone;  // gait.bone counts twice: legs with thick bones are thickest here
  const Joint fetlock{ground.ahead - 0.01f - lifted * 0.3f, left, 0.085f * tall + lifted, (paw ? 0.028f : 0.024f) * bone};
  on.limb({knee, {ground.ahead * 0.6f + knee.ahead * 0.4f - 0.015f, left, 0.16f * tall + lifted * 0.85f, shinThick}, fetlock}, upper, shin);
  if (paw)
    on.limb({fetlock,
             {ground.ahead + 0.005f, left, 0.034f + lifted, 0.031f * bone},
             {ground.ahead + 0.05f, left, 0.024f + lifted, 0.026f * bone}},
            shin);
  else
    on.limb({fetlock, {ground.ahead, left, 0.045f + lifted, 0.022f * bone}, {ground.ahead + 0.014f, left, 0.014f + lifted, 0.028f * bone}},
            shin, dark);
}
void legs(Sculpture& on, const Beast& b, const Gait& gait) {
  const BeastLook& s = b.look;
  const float g = s.girth;
  const float tall = s.legs;
  const float bone = (0.5f + 0.5f * g) * gait.bone;
  const Colour end = s.coat.mix(dark, gait.paws ? 0.15 : 0.35);
  for (size_t n = 0; n < gait.legs; ++n) {
    const bool isHind = n >= 2;
    const bool isRight = n % 2 == 1;
    const float ahead = isHind ? -0.34f : 0.26f;
    const float left = (isRight ? -0.085f : 0.085f) * g;
    // How far the leg has swung forward, and how high its foot is above the ground.
    const float swung = gait.stride * b.wave(gait.phases[n]);
    const float lifted = b.walks() ? gait.lift * std::max(0.f, b.wave(gait.phases[n] + 0.25f)) : 0;
    const Joint ground{ahead + swung - lifted * 0.5f, left, 0, 0};
    if (isHind) {
      const Joint hock{ahead - 0.05f + swung * 0.5f, left, 0.27f * tall + lifted * 0.7f, 0.036f * bone};
      on.limb({{ahead + 0.02f, left * 0.6f, b.back - 0.17f * g, 0.108f * g},
               {ahead + 0.06f + swung * 0.2f, left * 0.9f, (b.back - 0.17f * g + hock.up) / 2, 0.08f * g},
               hock},
              s.coat, end);
      lowerLeg(on, s, hock, ground, lifted, gait);
    } else {
      const Joint knee{ahead + 0.015f + swung * 0.5f + lifted * 0.5f, left, 0.24f * tall + lifted * 0.7f, 0.034f * bone};
      on.limb({{ahead + 0.02f, left * 0.8f, b.back - 0.2f * g, 0.085f * g},
               {ahead + swung * 0.2f, left, (b.back - 0.2f * g + knee.up) / 2, 0.056f * g},
               knee},
              s.coat, end);
      lowerLeg(on, s, knee, ground, lifted, gait);
    }
  }
}
float backOf(const BeastLook& s) { return 0.5f * s.legs + 0.21f * s.girth; }
/// The body: deep at the chest, tucked up at the flank, with a croup and withers.
void trunk(Sculpture& on, const BeastLook& s, float back) {
  const float g = s.girth;
  const auto at = [&](float ahead, float below, float thick) { return Joint{ahead, 0, back - below * g, thick * g}; };
  on.limb(
      {at(-0.4f, 0.17f, 0.095f), at(-0.28f, 0.115f, 0.13f), at(-0.08f, 0.145f, 0.125f), at(0.1f, 0.135f, 0.12f), at(0.24f, 0.085f, 0.085f)},
      s.coat);
  on.limb({at(-0.26f, 0.17f, 0.125f), at(-0.1f, 0.15f + 0.04f * g, 0.145f), at(0.08f, 0.15f + 0.05f * g, 0.148f), at(0.24f, 0.19f, 0.13f),
           at(0.33f, 0.15f, 0.1f)},
          s.coat.mix(dark, 0.1));
}
/// The saddle on its cloth, and the rider's legs.
void tack(Sculpture& on, const BeastLook& s, float back) {
  const float wide = 0.135f * s.girth;
  for (const float ahead : {-0.13f, -0.08f, -0.03f, 0.02f, 0.07f, 0.12f})
    on.pair({{ahead, 0.03f, back - 0.008f, 0.02f},
             {ahead, wide * 0.75f, back - 0.06f * s.girth, 0.03f},
             {ahead, wide, back - 0.2f * s.girth, 0.025f}},
            cloth);
  on.pair({{-0.14f, wide + 0.01f, back - 0.21f * s.girth, 0.016f}, {0.13f, wide + 0.01f, back - 0.21f * s.girth, 0.016f}}, brass);
  on.pair({{-0.12f, 0.03f, back + 0.035f, 0.035f},
           {-0.03f, 0.04f, back, 0.04f},
           {0.07f, 0.04f, back + 0.01f, 0.035f},
           {0.11f, 0.015f, back + 0.05f, 0.02f}},
          leather);
  const Joint knee{0.14f, wide + 0.045f, back - 0.12f, 0.04f};
  const Joint ankle{0.07f, wide + 0.05f, back - 0.36f, 0.028f};
  on.pair({{-0.02f, 0.05f, back + 0.04f, 0.055f}, {0.06f, wide, back - 0.02f, 0.05f}, knee}, trousers);
  on.pair({knee, {0.1f, wide + 0.05f, back - 0.22f, 0.036f}, ankle}, leather);
  on.pair({ankle, {0.1f, wide + 0.055f, back - 0.385f, 0.026f}, {0.15f, wide + 0.06f, back - 0.385f, 0.02f}}, dark);
}
}  // namespace

float seatOf(const BeastLook& s) { return backOf(s) * heightShare / 2; }
float groundOf(const BeastLook& s) { return (1 + anatomyOf(s.build).ground) / 2; }

float reachOf(const BeastLook& s) { return anatomyOf(s.build).reach / 2; }
bool flies(const BeastLook& s) { return anatomyOf(s.build).flies; }

/// Turns a beast that nobody rides a little more to its side: from before or behind, it would look short beside others.
static float shownTurn(const BeastLook& s, int turn) {
  if (s.saddled) return float(turn);
  constexpr float toItsSide[] = {0, -0.33f, 0.4f, 0.33f, 0, -0.33f, 0.4f, 0.33f};
  // Flying beasts are turned away from their side instead, where a wing would hide the body.
  constexpr float fromItsSide[] = {1, 0.45f, 0.2f, -0.45f, -1, 0.2f, 0.2f, -0.2f};
  return float(turn) + (flies(s) ? fromItsSide[turn] : toItsSide[turn]);
}
SDL_Surface* drawBeast(const BeastLook& wanted, const BeastPose& pose, int side) {
  BeastLook s = wanted;
  for (Colour* c : {&s.coat, &s.mane, &s.face}) *c = muted(*c);
  const Anatomy& build = anatomyOf(s.build);
  const bool isTall = build.turns == Anatomy::UntilItFalls;  // tall beasts face us as they fall
  const bool facesUs = build.turns == Anatomy::Never || (isTall && pose.fallen > 0);
  constexpr float toUs = 2;
  Sculpture on(side, facesUs ? toUs : shownTurn(s, pose.turn), build.ground);
  const float heightOfFall = isTall ? 0.65f : 0.35f;  // of the point around which the beast falls over
  if (build.fallsOver) on.fall(pose.fallen, heightOfFall);

  Beast beast{.look = s, .step = pose.step, .back = backOf(s), .spread = 1 - 0.7f * pose.fallen, .fallen = pose.fallen};
  beast.sway = 0.04f * beast.wave(0) * beast.wave(0.25f);  // the tail swings twice in a pace
  beast.back += beast.sway;                                // the back rises and sinks at the same pace

  on.fur = build.fur;
  on.scaly = build.scaly;
  if (build.gait.legs) {
    legs(on, beast, build.gait);
    trunk(on, s, beast.back);
  }
  for (const auto part : {build.head, build.tail, build.more})
    if (part) part(on, beast);
  on.fur = 0;
  on.scaly = false;
  if (s.saddled) tack(on, s, beast.back);
  return on.painted(pose.near);
}
