#include "platform/art/shapes.h"
#include "platform/art/skin.h"

/// Lights: lamps, the disc behind figures, and the rays of great moments.
namespace Skin {
using namespace shapes;

/// How much of a lamp's light falls on a point: none on the plates at a window's upper corners.
static float besideCorners(float x, float y, float width, float scale) {
  constexpr float plate = 16, fading = 6;
  return clamp01((std::max(std::min(x, width - x), y) / scale - plate) / fading);
}
SDL_Surface* drawLamp(int width, int height, float scale) {
  return paint(width, height, [&](float x, float y) {
    const float across = (x / float(width) - 0.5f) * 2;
    const float down = y / float(height);
    return Ink(Color::WHITE)
        .with(0.6f * (1 - down) * (1 - down) * (1 - 0.85f * across * across) * besideCorners(x, y, float(width), scale));
  });
}

/// How strongly a point shows the eight signs of heaven and earth, which stand in a ring: 1 on one of their lines, 0 beside them. r: the
/// point's distance from the middle of the ring; pixel: the width of a pixel.
static float eightSigns(const Point& p, float r, float pixel) {
  constexpr int signs[] = {7, 6, 5, 4, 0, 1, 2, 3};  // each sign has three lines, one bit for each: 1 is whole, 0 is broken
  const float turn = std::atan2(p.x, -p.y) / (pi / 4);
  const float nearest = std::round(turn);
  const int sign = signs[(int(nearest) + 8) % 8];
  const float fromMiddle = std::abs((turn - nearest) * pi / 4 * r);
  float ink = 0;
  for (int line = 0; line < 3; ++line) {
    const bool isWhole = sign >> line & 1;
    // distances from the edges of the line, which are below 0 inside it
    const float side = std::abs(r - 0.845f - 0.04f * float(line)) - 0.011f;
    const float end = fromMiddle - 0.1f;
    const float gap = isWhole ? -1.f : 0.018f - fromMiddle;
    ink = std::max(ink, clamp01(0.5f - std::max({side, end, gap}) / pixel));
  }
  return ink;
}
/// The disc behind a figure: light in a ring with the eight signs, and a glow at its foot.
SDL_Surface* drawStage(int side) {
  const float half = float(side) / 2;
  return paint(side, side, [&](float x, float y) {
    const Point p{(x - half) / half, (y - half) / half};
    const float r = std::hypot(p.x, p.y);
    const float pixel = 1 / half;
    const float glow = 0.3f * std::exp(-r * r * 2.6f);
    Ink c = Ink(rgb(0xffe2a4)).with(glow * clamp01((1 - r) * 5));
    const float pool = std::hypot(p.x / 0.72f, (p.y - 0.84f) / 0.13f);
    c = c.under(Ink(rgb(0xffd890)).with(0.34f * std::exp(-pool * pool * 1.6f)));
    const auto circle = [&](float at, float thick) { return clamp01((thick - std::abs(r - at)) / pixel + 0.5f); };
    const float lines = std::max({circle(0.97f, 0.006f), circle(0.80f, 0.008f), 0.6f * circle(0.77f, 0.003f), eightSigns(p, r, pixel)});
    const float fade = clamp01(1.2f - (p.y + 1) * 0.62f);  // the disc sinks into the mist
    return c.under(Ink(rgb(0xe8c070)).with(0.5f * lines * fade));
  });
}

/// Rays that go out from the middle, long and short ones in turn.
SDL_Surface* drawRays(int side) {
  const float half = float(side) / 2;
  return paint(side, side, [&](float x, float y) {
    const float dx = (x - half) / half;
    const float dy = (y - half) / half;
    const float r = std::hypot(dx, dy);
    const float angle = std::atan2(dy, dx);
    const float fine = 0.5f + 0.5f * std::cos(angle * 18);
    const float broad = 0.5f + 0.5f * std::cos(angle * 7 + 1);
    const float ray = fine * fine * (0.45f + 0.55f * broad);
    const float fade = clamp01(1 - r / (0.72f + 0.28f * broad));
    return Ink(Color::WHITE).with(fade * (0.75f * ray + 0.5f * std::exp(-r * r * 9)));
  });
}
/// Light that falls on the ground, brightest in the middle.
SDL_Surface* drawPool(int side) {
  return paint(side, side, [&](float x, float y) {
    const float half = float(side) / 2;
    const float far = clamp01(std::hypot(x - half, y - half) / half);
    return Ink(Color::WHITE).with((1 - far) * (1 - far));
  });
}
/// Light that rises from the ground.
SDL_Surface* drawBeam(int width, int height) {
  return paint(width, height, [&](float x, float y) {
    const float across = (x / float(width) - 0.5f) * 2;
    const float up = 1 - y / float(height);
    const float wide = 0.55f - 0.2f * up;
    const float core = std::exp(-across * across / (wide * wide) * 3);
    return Ink(Color::WHITE).with(0.9f * core * (1 - up) * clamp01(up * 14) * (1 - across * across));
  });
}
}  // namespace Skin
