#include "platform/draw/finery.h"

#include "platform/art/sculpture.h"

namespace finery {
using namespace sampling;
using sculpture::chance;

namespace {
bool isSkin(const Light& c) {
  const float warm = c.r - c.b;
  const bool isGreySteel = warm <= 0.19f * c.r;
  const bool isBrightHorn = c.r >= 0.6f * c.a && warm <= 0.29f * c.r;
  return c.a > 0.7f && !isGreySteel && !isBrightHorn;
}
/// A figure whose skin gets fur.
class Coat {
 public:
  Coat(std::vector<Light>& picture, int width, int height, Colour pelt)
      : picture(picture),
        width(width),
        height(height),
        colour{float(pelt.r) / 255, float(pelt.g) / 255, float(pelt.b) / 255, 1},
        skin(picture.size()),
        furBrightness(picture.size()) {
    std::ranges::transform(picture, skin.begin(), isSkin);
  }
  /// Gives the skin the colour of the fur.
  void dye() {
    for (int y = reach; y < height - reach; ++y)  // not at the edges, as skinAround() would look beyond them
      for (int x = reach; x < width - reach; ++x) {
        const int n = y * width + x;
        if (!isSkinAt(n)) continue;
        const SkinAround around = skinAround(n);
        const bool isThin = around.left + around.right + around.above + around.below < 2;  // such as a weapon's haft, which gets no fur
        if (isThin) continue;
        Light& c = picture[size_t(n)];
        const float brightness = 0.04f + 0.45f * c.r + 0.6f * c.g;
        furBrightness[size_t(n)] = brightness;
        c = colour * brightness;
        c.a = 1;
      }
  }
  /// Draws the hair that grows from a pixel, down and away from the body.
  void growHair(int x, int y) {
    const int n = y * width + x;
    const float brightness = furBrightness[size_t(n)];
    const bool hasFur = brightness > 0;
    if (!hasFur) return;
    const auto seed = unsigned(n);
    const float luck = chance(seed * 3 + 1);
    if (!sculpture::growsHair(luck)) return;
    const SkinAround around = skinAround(n);
    const float dx = 0.8f * float(around.left - around.right) + 0.35f * chance(seed * 5 + 2);
    const float dy = 0.6f + 0.8f * float(around.above - around.below);
    const float norm = std::max(0.1f, length(dx, dy));
    const float stepX = dx / norm;
    const float stepY = dy / norm;
    const float hairLength = float(height) / 34 * (0.7f + 0.5f * luck);
    const float tone = 1 + 0.25f * chance(seed * 7 + 5);
    for (int k = 0; k <= int(hairLength); ++k) {
      const int column = int(float(x) + stepX * float(k));
      const int line = int(float(y) + stepY * float(k));
      if (column < 0 || line < 0 || column >= width || line >= height) return;
      const size_t covered = size_t(line * width + column);
      if (picture[covered].a > 0.7f && furBrightness[covered] <= 0) return;  // hair doesn't cover what the figure holds
      picture[covered] = colour * std::min(1.f, brightness * tone * (0.8f + 0.6f * float(k) / hairLength));
      picture[covered].a = 1;
    }
  }

 private:
  int isSkinAt(int n) const { return skin[size_t(n)]; }
  /// Whether there is skin to each side of a pixel, `reach` pixels away from it: 1 or 0.
  struct SkinAround {
    int left, right, above, below;
  };
  SkinAround skinAround(int n) const {
    const int lines = reach * width;
    return {isSkinAt(n - reach), isSkinAt(n + reach), isSkinAt(n - lines), isSkinAt(n + lines)};
  }
  std::vector<Light>& picture;
  const int width, height;
  const int reach = std::max(2, height / 28);  // pixels
  const Light colour;
  std::vector<char> skin;
  std::vector<float> furBrightness;  // for each pixel; 0: there is no fur
};
}  // namespace

void growFur(std::vector<Light>& picture, int width, int height, Colour pelt) {
  Coat coat(picture, width, height, pelt);
  coat.dye();
  // Upper hairs lie over lower ones.
  for (int y = height - 1; y >= 0; --y)
    for (int x = 0; x < width; ++x) coat.growHair(x, y);
}

std::shared_ptr<SDL_Surface> crown(Colour coral) {
  constexpr Colour gold = rgb(0xa87820);
  constexpr Colour pearl = rgb(0xd8d0bc);
  SDL_Surface* const all = paint(crownWide, crownTall, [&](float x, float y) {
    Layers on({x - crownWide / 2.f, y - crownTall}, 1);
    for (const float branch : {-2.f, 2.f, -1.f, 1.f, 0.f}) {
      const float angle = branch * 0.42f;
      const float size = 9.5f - 1.3f * std::abs(branch);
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
