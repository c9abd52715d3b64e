#include "platform/draw/finery.h"

#include "platform/art/sculpture.h"

namespace finery {
using namespace sampling;
using sculpture::chance;

namespace {
bool isSkin(const Light& c) {
  const float warm = c.r - c.b;
  return c.a > 0.7f && warm > 0.19f * c.r && (c.r < 0.6f * c.a || warm > 0.29f * c.r);  // neither bright horns nor grey steel
}
}  // namespace

void growFur(std::vector<Light>& picture, int width, int height, Colour pelt) {
  const int thin = std::max(2, height / 28);  // pixels: thinner parts, such as a weapon's haft, get no fur
  const float size = float(height) / 34;
  const Light colour{float(pelt.r) / 255, float(pelt.g) / 255, float(pelt.b) / 255, 1};
  std::vector<char> skin(picture.size());
  std::vector<float> fur(picture.size());  // how light the fur is; 0: there is none
  std::ranges::transform(picture, skin.begin(), isSkin);
  const int down = thin * width;
  const auto isSkinAt = [&](int n) { return int(skin[size_t(n)]); };
  // Gives the skin the colour of the fur.
  for (int y = thin; y < height - thin; ++y)
    for (int x = thin; x < width - thin; ++x) {
      const int n = y * width + x;
      const bool isThin = isSkinAt(n - thin) + isSkinAt(n + thin) + isSkinAt(n - down) + isSkinAt(n + down) < 2;
      if (!isSkinAt(n) || isThin) continue;
      Light& c = picture[size_t(n)];
      fur[size_t(n)] = 0.04f + 0.45f * c.r + 0.6f * c.g;
      c = colour * fur[size_t(n)];
      c.a = 1;
    }
  // Draws hair by hair, down and away from the body. Upper hairs lie over lower ones.
  for (int y = height - 1; y >= 0; --y)
    for (int x = 0; x < width; ++x) {
      const int n = y * width + x;
      const auto seed = unsigned(n);
      if (fur[seed] <= 0) continue;
      const float luck = chance(seed * 3 + 1);
      if (!sculpture::growsHair(luck)) continue;
      float dx = 0.8f * float(isSkinAt(n - thin) - isSkinAt(n + thin)) + 0.35f * chance(seed * 5 + 2),
            dy = 0.6f + 0.8f * float(isSkinAt(n - down) - isSkinAt(n + down));
      const float norm = std::max(0.1f, length(dx, dy)), far = size * (0.7f + 0.5f * luck), tone = 1 + 0.25f * chance(seed * 7 + 5);
      dx /= norm;
      dy /= norm;
      for (int k = 0; k <= int(far); ++k) {
        const int column = int(float(x) + dx * float(k)), line = int(float(y) + dy * float(k));
        if (column < 0 || line < 0 || column >= width || line >= height) break;
        const size_t covered = size_t(line * width + column);
        if (picture[covered].a > 0.7f && fur[covered] <= 0) break;  // hair doesn't cover what the figure holds
        picture[covered] = colour * std::min(1.f, fur[seed] * tone * (0.8f + 0.6f * float(k) / far));
        picture[covered].a = 1;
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
  constexpr int deep = 6;       // how many rows of hair are looked at
  constexpr float sunk = 4.2f;  // how far below the upper edge the crown sits
  int top = -1, across = 0, count = 0;
  for (int y = 0; y < head.height && (top < 0 || y < top + deep); ++y)
    for (int x = 0; x < head.width; ++x) {
      if (head.at(x, y).a < 0.7f) continue;
      if (top < 0) top = y;
      across += x;
      ++count;
    }
  return {count ? float(across) / float(count) + 0.5f : float(head.width) / 2, float(std::max(0, top)) + sunk};
}
}  // namespace finery
