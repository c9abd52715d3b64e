#include "platform/draw/finery.h"

#include "platform/art/sculpture.h"

namespace finery {
using namespace sampling;
using sculpture::chance;

namespace {
bool isSkin(const Light& c) {
  const float warm = c.r - c.b;
  return c.a > 0.7f && warm > 0.19f * c.r && (c.r < 0.6f * c.a || warm > 0.29f * c.r);  // horns are bright, steel is grey
}
}  // namespace

void growFur(std::vector<Light>& picture, int width, int height, Colour pelt) {
  constexpr int everyOne = 5;
  const int thin = std::max(2, height / 28);  // a haft is thinner
  const float size = float(height) / 34;
  std::vector<Light> bald = picture;
  const auto at = [&](int x, int y) { return x < 0 || y < 0 || x >= width || y >= height ? Light{} : bald[size_t(y * width + x)]; };
  std::vector<char> furry(picture.size());
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      if (!isSkin(at(x, y))) continue;
      const int around = isSkin(at(x - thin, y)) + isSkin(at(x + thin, y)) + isSkin(at(x, y - thin)) + isSkin(at(x, y + thin));
      furry[size_t(y * width + x)] = around >= 2;
    }
  for (size_t n = 0; n < picture.size(); ++n)
    if (furry[n]) {
      Light& c = picture[n];
      const float light = (0.04f + 0.45f * c.r + 0.6f * c.g) / 255;
      c = {light * float(pelt.r), light * float(pelt.g), light * float(pelt.b), c.a};
    }
  bald = picture;
  for (int y = height - 1; y >= 0; --y)
    for (int x = 0; x < width; ++x) {
      const unsigned seed = unsigned(y * width + x);
      const float luck = chance(seed * 3 + 1);
      if (!furry[seed] || int((luck + 1) * 1000) % everyOne) continue;
      const float dx = 0.8f * (at(x - thin, y).a - at(x + thin, y).a) + 0.35f * chance(seed * 5 + 2),
                  dy = 0.6f + 0.8f * (at(x, y - thin).a - at(x, y + thin).a), steep = std::max(0.1f, length(dx, dy));
      const Light hair = bald[seed] * (1 / bald[seed].a);
      const float far = size * (0.7f + 0.5f * luck), tone = 1 + 0.25f * chance(seed * 7 + 5);
      for (int k = 0; k <= int(far); ++k) {
        const int column = int(float(x) + dx / steep * float(k)), line = int(float(y) + dy / steep * float(k));
        if (column < 0 || line < 0 || column >= width || line >= height) break;
        const size_t there = size_t(line * width + column);
        if (picture[there].a > 0.7f && !furry[there]) break;
        const float light = tone * (0.8f + 0.6f * float(k) / far);
        picture[there] = {std::min(1.f, hair.r * light), std::min(1.f, hair.g * light), std::min(1.f, hair.b * light), 1};
      }
    }
}

std::shared_ptr<SDL_Surface> crown(Colour coral) {
  constexpr Colour gold = rgb(0xa87820), pearl = rgb(0xd8d0bc);
  SDL_Surface* const all = paint(crownWide, crownTall, [&](float x, float y) {
    Layers on({x - crownWide / 2.f, y - crownTall}, 1);
    for (const float branch : {-2.f, 2.f, -1.f, 1.f, 0.f}) {
      const float angle = branch * 0.42f, size = 9.5f - 1.3f * std::abs(branch);
      const auto along = [&](float far, float turned) {
        return Point{branch + far * size * std::sin(angle + turned), -2 - far * size * std::cos(angle + turned)};
      };
      on.plain(limb(on.p, along(0, 0), along(1, 0), 0.6f), coral.mix(rgb(0x501018), 0.25 * std::abs(branch)));
      on.plain(limb(on.p, along(0.5f, 0), along(0.9f, branch < 0 ? 0.4f : -0.4f), 0.45f), coral);
    }
    on.plain(limb(on.p, {-3.4f, -2.3f}, {3.4f, -2.3f}, 0.9f), gold);
    on.plain(disc(on.p, {0, -2.8f}, 1), pearl);
    return on.ink;
  });
  return {all, SDL_FreeSurface};
}
Point topOf(const Source& head) {
  constexpr int deep = 6;
  constexpr float sunk = 4.2f;
  int top = -1, across = 0, count = 0;
  for (int y = 0; y < head.height && (top < 0 || y < top + deep); ++y)
    for (int x = 0; x < head.width; ++x) {
      if (head.at(x, y).a < 0.7f) continue;
      if (top < 0) top = y;
      across += x, ++count;
    }
  return {count ? float(across) / float(count) + 0.5f : float(head.width) / 2, float(std::max(0, top)) + sunk};
}
}  // namespace finery
