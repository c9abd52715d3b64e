#include "platform/art/skin.h"

#include "platform/art/shapes.h"

namespace Skin {
using namespace shapes;
namespace {
constexpr Colour alpha(unsigned hex, int a) {
  return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex), std::uint8_t(a)};
}
enum class Corner : std::uint8_t { Round, Notched, Pointed };
struct Style {
  Colour top, bottom, edge;
  Corner corner;
  float radius, rim;  // rim: width of the edge
  float fine = 0;     // strength of the fine line inside it
  float sheen = 0;    // light on the upper half
  int shadow = 0;
  bool jewelled = false;  // small stones on the corners
};
/// In the order of their names.
// clang-format off
constexpr Style styles[] = {
    {alpha(0x272b35, 253), alpha(0x13151b, 253), rgb(0xb08a4c), Corner::Notched, 12, 2.4f, 0.55f, 0, 14, true},  // Window
    {rgb(0x5a2a20), rgb(0x2c1512), rgb(0xd6ab5e), Corner::Pointed, 16, 2, 0.5f, 0.12f, 5},                       // Title
    {rgb(0x262a34), rgb(0x1a1d25), alpha(0x6f6347, 215), Corner::Round, 5, 1, 0},                  // Panel
    {alpha(0x0b0c10, 175), alpha(0x14161c, 175), alpha(0x4b4637, 210), Corner::Round, 4, 1, 0},                  // Inset
    {rgb(0x9a4a30), rgb(0x571f17), rgb(0xe2b566), Corner::Notched, 6, 1.7f, 0.4f, 0.22f, 3},                     // Button
    {rgb(0x4a566b), rgb(0x29303e), rgb(0xa9936a), Corner::Notched, 5, 1.4f, 0.25f, 0.16f, 2},                    // ButtonQuiet
    {rgb(0x323846), rgb(0x21252f), rgb(0x6f6347), Corner::Round, 5, 1.2f, 0, 0.06f},                             // Tab
    {rgb(0x8a5a2c), rgb(0x4c2b16), gold, Corner::Round, 5, 1.6f, 0.35f, 0.2f, 3},                                // TabOn
    {alpha(0x3a4150, 130), alpha(0x2a2f3a, 130), alpha(0x6f6347, 120), Corner::Round, 4, 1, 0},                  // Row
    {alpha(0xe6b450, 40), alpha(0xe6b450, 14), gold, Corner::Round, 5, 2, 0, 0, 4},                              // RowOn
    {rgb(0x0a0b0e), rgb(0x1c1f27), rgb(0x6f6347), Corner::Round, 20, 1.2f, 0},                                   // Bar
    {rgb(0xe9b04a), rgb(0x95551a), alpha(0xffe6a8, 160), Corner::Round, 20, 0.8f, 0, 0.3f},                      // Fill
    {rgb(0x2b303b), rgb(0x15171d), rgb(0x8a7a58), Corner::Round, 5, 2, 0.22f},                                   // Icon
    {rgb(0x4a566b), rgb(0x1c212b), rgb(0xc79f5c), Corner::Round, 400, 1.8f, 0.25f, 0.18f, 3},                    // Round
};
// clang-format on

float outline(const Style& s, Point p, float w, float h) {
  const float radius = std::min({s.radius, w, h});
  if (s.corner == Corner::Round) return box(p, w, h, radius);
  if (s.corner == Corner::Notched) return notched(p, w, h, radius);
  return std::max(std::abs(p.y) - h, (std::abs(p.x) + std::abs(p.y) * radius / h - w) * 0.85f);
}
/// The colour at a place, `down` from 0 at the top to 1 at the bottom, `d` its distance to the plate's outline.
Ink inkAt(const Style& s, float d, float down) {
  Ink c = Ink(s.top).mix(s.bottom, clamp01(down));
  if (s.sheen > 0) c = c.lit(1 + s.sheen * clamp01((0.5f - down) * 8) * (1 - down));
  const Ink edge = Ink(s.edge).lit(1.18f - 0.5f * clamp01(down));
  if (s.fine > 0) c = c.mix(Ink(s.edge).with(float(c.a) / 255), s.fine * clamp01(1.1f - std::abs(d + s.rim + 3.5f)));
  c = c.mix(Ink(ink).with(c.a / 255), 0.55f * clamp01(1.4f - std::abs(d + s.rim + 0.8f)));  // a dark seam lifts the edge off the ground
  c = c.mix(edge, clamp01(d + s.rim + 0.5f));
  c = c.with(clamp01(0.5f - d));
  if (s.shadow && d > -1) {
    const float far = clamp01(d / float(s.shadow)), strength = 0.6f * (1 - far) * (1 - far);
    c = Ink(Colour{0, 0, 0, 255}).with(strength).under(c);
  }
  return c;
}
Ink jewel(Ink c, const Style& s, Point p, float w, float h) {
  const float far = s.radius + 7, dx = std::abs(std::abs(p.x) - w + far), dy = std::abs(std::abs(p.y) - h + far);
  const float d = (dx + dy - 5) * 0.7f;
  return c.under(Ink(s.edge).lit(1.25f - dy * 0.08f).with(clamp01(0.5f - d)));
}
}  // namespace

int shadowOf(Plate plate) { return styles[size_t(plate)].shadow; }
int sideOf(Plate plate, int width, int height) {
  const Style& s = styles[size_t(plate)];
  return s.shadow + int(std::min({s.radius, float(width) / 2, float(height) / 2}) + s.rim) + (s.jewelled ? 16 : 8);
}

SDL_Surface* draw(Plate plate, int width, int height, Colour colour) {
  Style s = styles[size_t(plate)];
  if (colour.a && plate == Plate::Icon) {
    s.edge = colour.mix(ink, 0.12);
    s.top = s.top.mix(colour, 0.3);
    s.bottom = s.bottom.mix(colour, 0.1);
  } else if (colour.a) {
    s.top = colour;
    s.bottom = colour.mix(ink, 0.55);
  }
  const float w = float(width) / 2, h = float(height) / 2, margin = float(s.shadow);
  return paintFrame(width + 2 * s.shadow, height + 2 * s.shadow, sideOf(plate, width, height), [&](float x, float y) {
    const Point p{x - margin - w, y - margin - h};
    const Ink c = inkAt(s, outline(s, p, w, h), (p.y + h) / (2 * h));
    return s.jewelled ? jewel(c, s, p, w, h) : c;
  });
}
SDL_Surface* drawGlow(int width, int height) {
  const float w = float(width) / 2, h = float(height) / 2, reach = std::min({12.f, w / 2, h / 2});
  return paintFrame(width, height, int(2 * reach) + 8, [&](float x, float y) {
    const float d = (box({x - w, y - h}, w, h, 8) + reach) / reach;
    return Ink(Colour{}).with(0.9f * std::exp(-d * d * 5) + 0.10f * clamp01(-d));
  });
}

/// Mountains in the mist below a moon: each name has its own.
SDL_Surface* drawScenery(unsigned seed, int width, int height) {
  constexpr int ranges = 4;
  const auto turn = [&seed] { return float((seed = seed * 1664525u + 1013904223u) >> 8) / float(1 << 24); };
  const float moonX = float(width) * (0.2f + 0.6f * turn()), moonY = float(height) * (0.18f + 0.1f * turn()), moon = float(height) * 0.07f;
  std::vector<std::vector<float>> ridges(ranges, std::vector<float>(size_t(width)));
  for (int k = 0; k < ranges; ++k) {
    const float a = turn() * 6, b = turn() * 6, c = turn() * 6, base = 0.48f + 0.13f * float(k), rough = 0.13f - 0.02f * float(k);
    for (int x = 0; x < width; ++x) {
      const float t = float(x) / float(height) * (1.4f + 0.5f * float(k));
      const float peaks =
          std::abs(std::sin(t * 1.7f + a)) * 0.6f + std::abs(std::sin(t * 4.1f + b)) * 0.28f + std::abs(std::sin(t * 9.7f + c)) * 0.12f;
      ridges[size_t(k)][size_t(x)] = float(height) * (base - rough * (peaks - 0.4f) * 1.6f);
    }
  }
  const Ink sky = rgb(0x171b28), mist = rgb(0x5d5a62), near = rgb(0x0d0e13), light = rgb(0xf3e3bd);
  return paint(width, height, [&](float x, float y) {
    const float far = std::hypot(x - moonX, y - moonY);
    Ink c = sky.mix(mist, clamp01(y / float(height) * 1.3f) * 0.75f);
    c = c.mix(light, 0.35f * std::exp(-far / moon * 0.45f));
    c = c.mix(light, clamp01(moon - far) * 0.9f);
    for (int k = 0; k < ranges; ++k) {
      const float d = y - ridges[size_t(k)][size_t(x)];
      if (d < 0) continue;
      const Ink rock = mist.mix(near, 0.35f + 0.2f * float(k));
      c = c.mix(rock.mix(mist, 0.5f * clamp01(d / float(height) * 3.2f) * (1 - 0.25f * float(k))), clamp01(d));
    }
    return c;
  });
}
}  // namespace Skin
