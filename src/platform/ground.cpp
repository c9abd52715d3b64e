/*
 * Paints a piece of ground whose blocked cells stand up as raised blocks with a top, a front wall
 * and a shadow. drawGround() first notes which cells are blocked, then decides for each pixel what
 * it shows by blending those notes and roughening the edge with noise. The painting is done at
 * half size and stretched to full size at the end.
 */
#include "platform/ground.h"

#include "platform/shapes.h"

using shapes::clamp01, shapes::Ink;

namespace {
struct Colours {
  Colour ground, worn, top, wall;
};
constexpr Colours looks[] = {
    // by GroundLook
    {rgb(0x59684a), rgb(0x6f6a4c), rgb(0x36492f), rgb(0x2a2b22)}, {rgb(0x7a6c50), rgb(0x8b7c5a), rgb(0x5c4c38), rgb(0x372d23)},
    {rgb(0x5a5c62), rgb(0x6a6964), rgb(0x3d4048), rgb(0x24262c)}, {rgb(0x8a7d5c), rgb(0x9a8a62), rgb(0x6d5b41), rgb(0x41362a)},
    {rgb(0x8d979e), rgb(0x9fa5a6), rgb(0x5f7078), rgb(0x3b464d)}, {rgb(0x55484a), rgb(0x66514a), rgb(0x37292c), rgb(0x1f1719)},
};

// The same x and y give the same value from 0 to 1, so the ground looks alike each time it is
// drawn. Unsigned numbers let the products wrap around.
float hash(int x, int y) {
  unsigned h = unsigned(x) * 374761393u + unsigned(y) * 668265263u;
  h = (h ^ (h >> 13)) * 1274126177u;
  return float((h ^ (h >> 16)) & 0xffff) / 65535;
}
float smooth(float t) { return t * t * (3 - 2 * t); }
/// Between the values of the four corners.
template <class At> float blend(float x, float y, At at) {
  // floor() and not a plain cast, as coordinates can be negative: -0.3 lies between -1 and 0, with
  // x - left = 0.7.
  const float left = std::floor(x), top = std::floor(y), u = smooth(x - left), v = smooth(y - top);
  const int i = int(left), j = int(top);
  const float upper = at(i, j) + (at(i + 1, j) - at(i, j)) * u, lower = at(i, j + 1) + (at(i + 1, j + 1) - at(i, j + 1)) * u;
  return upper + (lower - upper) * v;
}
float noise(float x, float y) { return blend(x, y, hash); }
}  // namespace

SDL_Surface* drawGround(const Ground& g) {
  const Colours& colours = looks[size_t(g.look)];
  const float cellWidth = float(g.cellWidth), cellHeight = float(g.cellHeight), height = cellHeight * 0.7f;
  std::vector<float> solid;  // with a border, as outlines reach into the cells beside
  // Two cells are enough: at the lower edge, looking down by 0.7 of a cell reaches rows + 0.2
  // after the shift by half a cell, so blend() reads row rows + 1.
  const int border = 2, stride = g.columns + 2 * border;
  for (int y = -border; y < g.rows + border; ++y)
    for (int x = -border; x < g.columns + border; ++x) solid.push_back(g.isFree(g.left + x, g.top + y) ? 0.f : 1.f);
  const auto corner = [&](int x, int y) { return solid[size_t((y + border) * stride + x + border)]; };

  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> half(
      shapes::paint(g.columns * g.cellWidth / 2, g.rows * g.cellHeight / 2,
                    [&](float x, float y) {
                      // Noise uses world coordinates, so that pieces drawn separately match at
                      // their seams; the cells are looked up by px and py within this piece.
                      const float px = x * 2, py = y * 2, worldX = px + float(g.left) * cellWidth, worldY = py + float(g.top) * cellHeight;
                      const float rough = noise(worldX / 34, worldY / 26), fine = noise(worldX / 9, worldY / 7),
                                  wide = noise(worldX / 260, worldY / 200);
                      const auto isSolid = [&](float down) {  // above 0 inside of what stands in the way
                        // Subtracting 0.5 puts a cell's value at its middle. The outline runs
                        // where the blend equals 0.62 - 0.24 * rough, so it wanders between 0.38
                        // and 0.62.
                        return blend(px / cellWidth - 0.5f, (py + down) / cellHeight - 0.5f, corner) - 0.62f + 0.24f * rough;
                      };
                      // A top is the blocked shape moved up by height: with cells 40 high, height
                      // is 28, and a pixel at 100 shows a top if the place at 128 is blocked. What
                      // the top leaves of the shape itself is the wall.
                      const float top = isSolid(height), foot = isSolid(0);
                      if (top > 0) {
                        const float rim = clamp01(1 - top / 0.16f);
                        return Ink(colours.top).lit(0.84f + 0.22f * rough + 0.12f * fine + 0.2f * rim);
                      }
                      if (foot > 0) return Ink(colours.wall).lit(1.25f - 0.6f * clamp01(foot / 0.5f) + 0.15f * fine);
                      // Looking upwards makes the shadow fall below a block. It is 0 up to a value
                      // of -0.1 and full from 0.15.
                      const float shadow = clamp01(isSolid(-height * 0.6f) / 0.25f + 0.4f);
                      const Ink ground = Ink(colours.ground).mix(colours.worn, clamp01(wide * 1.8f - 0.5f));
                      return ground.lit((0.94f + 0.08f * rough + 0.05f * fine) * (1 - 0.32f * shadow));
                    }),
      SDL_FreeSurface);
  SDL_Surface* const whole = shapes::blank(half->w * 2, half->h * 2);
  SDL_SoftStretchLinear(half.get(), nullptr, whole, nullptr);
  return whole;
}
