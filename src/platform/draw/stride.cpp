#include "platform/draw/stride.h"

#include <cmath>
#include <numbers>

#include "platform/draw/sampling.h"

using namespace sampling;

/// The first row in which something is painted.
static int topOf(const SDL_Surface& s) {
  for (int y = 0; y < s.h; ++y)
    if (std::any_of(row(&s, y), row(&s, y) + s.w, [](std::uint32_t c) { return c >> 24 > 100; })) return y;
  return 0;
}
SDL_Surface* striding(const SDL_Surface& beast, int step) {
  constexpr float legs = 0.45f, swing = 0.07f, lift = 0.08f;  // of its height, its width and its height
  constexpr float pairs = 1.5f;                               // so many waves run along it: neighbouring legs go in turn
  constexpr float round = 2 * std::numbers::pi_v<float>;
  const int width = beast.w, height = beast.h;
  const float tall = float(height - topOf(beast)), hips = float(height) - legs * tall;
  const Source from{&beast, 0, 0, width, height};
  SDL_Surface* const to = blank(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const float down = std::max(0.f, (float(y) - hips) / (legs * tall));
      const float phase = round * (float(step) / strideSteps + pairs * float(x) / float(width));
      const float aside = swing * float(width) * down * std::sin(phase), up = lift * tall * down * std::max(0.f, std::cos(phase));
      row(to, y)[x] = pack(from.between(float(x) + 0.5f - aside, float(y) + 0.5f + up), 1);
    }
  return to;
}
