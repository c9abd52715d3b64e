#pragma once
#include <SDL.h>

#include <cmath>
#include <numbers>

#include "base/color.h"

/// For functions that loop over pixels. They are compiled twice, once for processors that take eight pixels at a time, and the right
/// version is chosen when the program starts.
#ifdef __x86_64__
#define AS_QUICK_AS_THE_PROCESSOR_CAN [[gnu::target_clones("avx2", "default")]]
#else
#define AS_QUICK_AS_THE_PROCESSOR_CAN
#endif

/// Small tools to paint pictures from distances: below 0 is inside a shape, above 0 outside.
namespace shapes {
constexpr float pi = std::numbers::pi_v<float>;
constexpr float beyondAll = 9;  // farther than anything in a picture: where a search for the nearest begins
inline float clamp01(float v) { return std::clamp(v, 0.f, 1.f); }
inline float length(float x, float y) { return std::sqrt(x * x + y * y); }  // several times as quick as std::hypot

/// A colour with room for fine steps, so that dark gradients show no bands.
struct Ink {
  float r = 0, g = 0, b = 0, a = 0;
  constexpr Ink() = default;
  constexpr Ink(Colour c) : r(c.r), g(c.g), b(c.b), a(c.a) {}
  constexpr Ink mix(const Ink& o, float share) const {
    return {r + (o.r - r) * share, g + (o.g - g) * share, b + (o.b - b) * share, a + (o.a - a) * share};
  }
  constexpr Ink lit(float by) const { return {std::min(255.f, r * by), std::min(255.f, g * by), std::min(255.f, b * by), a}; }
  constexpr Ink with(float share) const { return {r, g, b, a * share}; }
  /// This colour with another one in front of it.
  constexpr Ink under(const Ink& front) const {
    const float f = front.a / 255;
    const float rest = a / 255 * (1 - f);
    const float all = f + rest;
    if (all <= 0) return {};
    const float share = f / all;
    return {r + (front.r - r) * share, g + (front.g - g) * share, b + (front.b - b) * share, all * 255};
  }

 private:
  constexpr Ink(float r, float g, float b, float a) : r(r), g(g), b(b), a(a) {}
};
constexpr int ditherWidth = 4;
/// The colour as a pixel of a picture. What is lost by rounding is spread over neighbouring pixels, by a pattern that repeats itself every
/// ditherWidth pixels.
inline std::uint32_t pixel(const Ink& c, int x, int y) {
  static constexpr float pattern[4][ditherWidth] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  const float t = (pattern[y & 3][x & 3] + 0.5f) / 16;
  const auto one = [t](float v) { return std::uint32_t(std::clamp(v + t, 0.f, 255.f)); };
  return one(c.a) << 24 | one(c.r) << 16 | one(c.g) << 8 | one(c.b);
}

/// Draws a colour over a pixel of the ground. The pixel's alpha says how much of it belongs to tall things, which hide figures; shadows
/// don't count as tall.
inline void cover(std::uint32_t& ground, const Ink& front, bool tall, int x, int y) {
  const std::uint32_t seen = pixel(Ink(rgb(ground & 0xffffff)).under(front), x, y);
  const float tallBefore = float(ground >> 24);
  const float shareOfNew = tall ? std::clamp(2 * front.a / 255 - 1, 0.f, 1.f) : 0;  // faint edges, less than half opaque, hide no figure
  ground = (seen & 0xffffff) | std::uint32_t(tallBefore + (255 - tallBefore) * shareOfNew + 0.5f) << 24;
}

inline SDL_Surface* blank(int width, int height) {
  SDL_Surface* s = SDL_CreateRGBSurfaceWithFormat(0, std::max(1, width), std::max(1, height), 32, SDL_PIXELFORMAT_ARGB8888);
  if (!s) throw Error("no memory for a picture");
  return s;
}
inline std::uint32_t* row(const SDL_Surface* s, int y) {
  return reinterpret_cast<std::uint32_t*>(static_cast<char*>(s->pixels) + y * s->pitch);
}
template <class F> SDL_Surface* paint(int width, int height, F inkAt) {
  SDL_Surface* s = blank(width, height);
  for (int y = 0; y < s->h; ++y)
    for (int x = 0; x < s->w; ++x) row(s, y)[x] = pixel(inkAt(float(x) + 0.5f, float(y) + 0.5f), x, y);
  return s;
}
/// Like paint(), for a picture that repeats itself every `period` pixels between its two ends: most of it is copied.
template <class F> SDL_Surface* paintRepeating(int width, int height, int endWidth, int period, F inkAt) {
  const int firstCopy = endWidth + period;  // where the copied pixels begin
  const int rightEnd = width - endWidth;    // where the right end begins
  if (firstCopy >= rightEnd) return paint(width, height, inkAt);
  SDL_Surface* s = blank(width, height);
  for (int y = 0; y < s->h; ++y) {
    std::uint32_t* const line = row(s, y);
    const auto paintPixel = [&](int x) { line[x] = pixel(inkAt(float(x) + 0.5f, float(y) + 0.5f), x, y); };
    for (int x = 0; x < firstCopy; ++x) paintPixel(x);
    for (int x = firstCopy; x < rightEnd; ++x) line[x] = line[x - period];
    for (int x = rightEnd; x < width; ++x) paintPixel(x);
  }
  return s;
}
/// Like paint(), for a picture whose right end mirrors the left one, and whose rows have a single colour between the two ends.
template <class F> SDL_Surface* paintMirrored(int width, int height, int endWidth, F inkAt) {
  // The middle has a single colour in each row, so after one width of the dither pattern, its pixels repeat themselves and are copied.
  const int firstCopy = endWidth + ditherWidth;
  const int rightEnd = width - endWidth;
  if (firstCopy >= rightEnd) return paint(width, height, inkAt);
  SDL_Surface* s = blank(width, height);
  for (int y = 0; y < s->h; ++y) {
    std::uint32_t* const line = row(s, y);
    const float down = float(y) + 0.5f;
    for (int x = 0; x < endWidth; ++x) {
      const int mirrored = width - 1 - x;
      const Ink ink = inkAt(float(x) + 0.5f, down);
      line[x] = pixel(ink, x, y);
      line[mirrored] = pixel(ink, mirrored, y);
    }
    const Ink middle = inkAt(float(width) / 2, down);
    for (int x = endWidth; x < firstCopy; ++x) line[x] = pixel(middle, x, y);
    for (int x = firstCopy; x < rightEnd; ++x) line[x] = line[x - ditherWidth];
  }
  return s;
}

struct Point {
  float x, y;
};
/// How far a point is from a shape at one of its corners, by its distances from the two sides there. Beyond both sides, the corner itself
/// is what counts.
inline float beyond(float dx, float dy) { return dx <= 0 || dy <= 0 ? std::max(dx, dy) : length(dx, dy); }
/// A box around 0 with half sides (w, h) and round corners.
inline float box(Point p, float w, float h, float radius) {
  return beyond(std::abs(p.x) - w + radius, std::abs(p.y) - h + radius) - radius;
}
/// Like box(), with a round notch in each corner.
inline float notched(Point p, float w, float h, float bite) {
  const float dx = std::abs(p.x) - w;
  const float dy = std::abs(p.y) - h;
  return std::max(beyond(dx, dy), bite - length(dx, dy));
}
/// How far a point is from the line between a and b.
inline float line(Point p, Point a, Point b) {
  const float dx = b.x - a.x;
  const float dy = b.y - a.y;
  const float t = clamp01(((p.x - a.x) * dx + (p.y - a.y) * dy) / (dx * dx + dy * dy));
  return length(p.x - a.x - t * dx, p.y - a.y - t * dy);
}
inline float disc(Point p, Point middle, float radius) { return length(p.x - middle.x, p.y - middle.y) - radius; }
float polygon(Point p, std::span<const Point> corners);  // with any corners; its sides may cross
float star(Point p, int rays, float notch);              // the tips of its rays are 1 from its middle, the notches between them `notch`

/// One pixel of a picture, which takes piece after piece, each in front of those before.
class Layers {
 public:
  Layers(Point p, float pixels) : p(p), pixels(pixels) {}
  /// Puts on a piece that looks round in a light from above. A fine dark rim parts it from what lies behind.
  void put(float distance, Colour colour) {
    const float depth = -distance * pixels;
    if (depth < -0.5f) return;
    const float light = 1.12f - 0.3f * (p.y * 0.5f + 0.5f) - 0.34f * clamp01(1 - depth / std::max(2.2f, 0.03f * pixels));
    ink = ink.under(Ink(colour).lit(light).with(clamp01(depth + 0.5f)));
  }
  void plain(float distance, Colour colour) { ink = ink.under(Ink(colour).with(clamp01(0.5f - distance * pixels))); }
  Ink ink{};
  const Point p;
  const float pixels;  // how many pixels a length of 1 has
};
inline float limb(Point p, Point from, Point to, float thick) { return line(p, from, to) - thick; }
inline float oval(Point p, Point middle, float w, float h) {
  return (length((p.x - middle.x) / w, (p.y - middle.y) / h) - 1) * std::min(w, h);
}
}  // namespace shapes
