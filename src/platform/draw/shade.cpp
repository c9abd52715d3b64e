#include "platform/draw/shade.h"

#include "platform/art/shapes.h"

namespace {
struct Tone {
  double grey = 0;  // how much of the colour is lost
  double light = 1;
  Colour tint = {};
  double tinted = 0;  // how much of the tint is added
  bool negative = false;
  bool hard = false;  // nothing between black and white
};
/// In the order of the enum Shade.
// clang-format off
constexpr Tone tones[] = {
    // grey, light, tint, tinted
    {},
    {0, 1.35},                        // highlight
    {0.92, 0.72},                     // gray
    {0.3, 1, rgb(0xff2010), 0.45},    // red
    {0, 1.7},                         // highlight 2
    {0.6, 1.1, rgb(0x7fb8ff), 0.5},   // frozen
    {0.8, 1.3, rgb(0xc8e8ff), 0.5},   // ice
    {0.5, 0.95, rgb(0x40c030), 0.5},  // poison
    {1, 0.85, rgb(0x8a8678), 0.35},   // stone
    {0.7, 1.2, rgb(0xb080ff), 0.35},  // banish
    {.negative = true},               // negative
    {.grey = 1, .hard = true},        // black and white
    {0.2, 0.45},                      // dark
};
// clang-format on
}  // namespace

Colour shaded(Colour c, Shade shade) {
  if (shade == SHADER_EFFECT_TYPE_NONE) return c;
  const Tone& t = tones[shade];
  double grey = 0.3 * c.r + 0.59 * c.g + 0.11 * c.b;
  if (t.hard) grey = grey > 110 ? 255 : 0;
  constexpr double neutral = 160;  // a tint of this value makes a colour neither lighter nor darker
  const auto one = [&](std::uint8_t from, std::uint8_t tint) {
    double v = from + (grey - from) * t.grey;
    v = (t.negative ? 255 - v : v) * t.light;
    return std::uint8_t(std::clamp(v + (tint * v / neutral - v) * t.tinted, 0.0, 255.0));
  };
  return {one(c.r, t.tint.r), one(c.g, t.tint.g), one(c.b, t.tint.b), c.a};
}

void applyShade(SDL_Surface& s, Shade shade) {
  if (shade == SHADER_EFFECT_TYPE_NONE) return;
  for (int y = 0; y < s.h; ++y) {
    auto* const line = shapes::row(&s, y);
    for (int x = 0; x < s.w; ++x) {
      const std::uint32_t p = line[x];
      if (!(p >> 24)) continue;
      const Colour c = shaded({std::uint8_t(p >> 16), std::uint8_t(p >> 8), std::uint8_t(p)}, shade);
      line[x] = (p & 0xff000000) | std::uint32_t(c.r) << 16 | std::uint32_t(c.g) << 8 | c.b;
    }
  }
}
