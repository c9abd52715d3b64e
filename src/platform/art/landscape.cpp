#include "platform/art/shapes.h"
#include "platform/art/skin.h"

/// Ink landscapes: steep mountains in the mist, a moon and a pagoda.
namespace Skin {
using namespace shapes;
namespace {
/// Things that float in the air of a landscape.
enum class Air : std::uint8_t { Cranes, Embers, Lanterns, Stars };
struct Mood {
  std::string_view words{};  // a title with one of these letters has this mood
  Ink sky, mist, rock, light;
  Air air = Air::Cranes;
};
/// The first mood is for all other titles.
const Mood moods[] = {{"", rgb(0x16242e), rgb(0x54707a), rgb(0x0b1419), rgb(0xf4e2b0)},
                      {"锻铸强化首领悬赏炼火狩猎屠龙副本塔挑", rgb(0x32150f), rgb(0x8e4a30), rgb(0x160a08), rgb(0xffb050), Air::Embers},
                      {"商城宝充值会员礼福利活动拍卖购买奖", rgb(0x2c1d16), rgb(0x8c6c3c), rgb(0x170f0a), rgb(0xffdc94), Air::Lanterns},
                      {"宠英雄坐骑翅兽背包图鉴", rgb(0x0f2a25), rgb(0x468070), rgb(0x081512), rgb(0xe0f6c8)},
                      {"神魂符文命传说轮回魔技能境界幻经", rgb(0x1d1636), rgb(0x62569a), rgb(0x0e0a1c), rgb(0xe6d0ff), Air::Stars}};

class Chance {
 public:
  explicit Chance(unsigned seed) : seed(seed * 2654435761u + 1) {}
  float operator()(float from, float to) {
    seed = seed * 1664525u + 1013904223u;
    return from + (to - from) * float(seed >> 8) / float(1 << 24);
  }

 private:
  unsigned seed;
};
/// The upper edge of a range of mountains, for each column of the picture.
using Ridge = std::vector<float>;
/// base: how far down in the picture the mountains stand; rise and broad: how high and how broad they are. All three are parts of the
/// picture's height.
Ridge ridge(Chance& chance, int width, int height, float base, float rise, float broad) {
  const float unit = float(height);
  Ridge tops(size_t(width), unit * base);
  // Puts mountain after mountain, and then roughens their outline.
  for (float at = -0.2f * unit; at < float(width) + 0.2f * unit; at += unit * broad * chance(0.7f, 1.6f)) {
    const float high = unit * rise * chance(0.35f, 1);
    const float half = unit * broad * chance(0.45f, 0.9f);
    const float lean = chance(-0.25f, 0.25f);
    for (int x = std::max(0, int(at - 3 * half)); x < std::min(width, int(at + 3 * half)); ++x) {
      const float t = (float(x) - at) / half;
      const float side = std::abs(t + lean * (1 - std::min(1.f, std::abs(t))));
      const float top = unit * base - high * std::exp(-std::pow(side, 2.4f) * 0.9f);
      tops[size_t(x)] = std::min(tops[size_t(x)], top);
    }
  }
  const float a = chance(0, 6);
  const float b = chance(0, 6);
  for (int x = 0; x < width; ++x) {
    const float t = float(x) / unit;
    tops[size_t(x)] += unit * (0.010f * std::sin(t * 31 + a) + 0.006f * std::sin(t * 83 + b) + 0.003f * std::sin(t * 190));
  }
  return tops;
}
/// A tower with five roofs above each other. It is 1 high, and its foot is at 0.
float pagoda(Point p) {
  float d = beyondAll;
  for (int k = 0; k < 5; ++k) {
    const float floor = -0.17f * float(k);
    const float wide = 0.17f - 0.022f * float(k);
    const float eaves = floor - 0.11f - 0.5f * p.x * p.x;  // the eaves rise towards their ends
    d = std::min({d, std::max(std::abs(p.x) - wide * 0.62f, std::max(p.y - floor, floor - 0.13f - p.y)),
                  std::max(std::abs(p.x) - wide - (p.y - eaves) * 0.6f, std::abs(p.y - eaves) - 0.022f)});
  }
  return std::min(d, std::max(std::abs(p.x) - 0.012f, std::max(p.y + 0.8f, -1 - p.y)));
}
struct Landscape {
  Landscape(unsigned seed, int width, int height) : w(float(width)), h(float(height)) {
    Chance chance(seed);
    moon = {w * chance(0.16f, 0.84f), h * chance(0.17f, 0.26f)};
    constexpr float bases[] = {0.62f, 0.74f, 0.88f, 1.06f};
    constexpr float rises[] = {0.42f, 0.4f, 0.34f, 0.26f};
    constexpr float breadths[] = {0.2f, 0.26f, 0.34f, 0.5f};
    for (size_t k = 0; k < 4; ++k) ranges.push_back(ridge(chance, width, height, bases[k], rises[k], breadths[k]));
    const float x = moon.x > w / 2 ? w * chance(0.12f, 0.35f) : w * chance(0.65f, 0.88f);
    foot = {x, ranges[underTower][size_t(x)] + 0.015f * h};
  }
  Ink skyAt(const Mood& mood, float x, float y, float shine) const {
    const float radius = h * 0.085f;
    const float far = std::hypot(x - moon.x, y - moon.y);
    const float down = y / h;
    const Ink c =
        mood.sky.mix(mood.mist, clamp01(down * 1.25f) * 0.7f).mix(mood.light, 0.5f * std::exp(-std::max(0.f, far - radius) / (h * 0.17f)));
    return c.mix(mood.light, shine * clamp01((radius - far) * 0.25f));
  }
  /// How much of a pixel the tower covers.
  float towerAt(float x, float y) const {
    const float tall = h * 0.2f;
    const Point p{(x - foot.x) / tall, (y - foot.y) / tall};
    const bool isNear = std::abs(p.x) < 0.3f && p.y > -1.1f && p.y < 0.1f;
    return isNear ? clamp01(0.5f - pagoda(p) * tall) : 0;
  }
  Ink at(const Mood& mood, float x, float y, float shine) const {
    const auto depthIn = [&](size_t k) { return y - ranges[k][std::min(ranges[k].size() - 1, size_t(x))]; };
    const auto hides = [&](size_t k) { return depthIn(k) >= 0.5f; };
    size_t first = ranges.size() - 1;  // the nearest range that covers this pixel, and hides those behind it
    while (first > 0 && !hides(first)) --first;
    Ink c = hides(first) ? Ink() : skyAt(mood, x, y, shine);
    for (size_t k = first; k < ranges.size(); ++k) {
      const float depth = depthIn(k);
      if (k == underTower) c = c.mix(mood.rock.mix(mood.mist, 0.22f), towerAt(x, y));
      if (depth < -1) continue;
      const Ink rock = mood.mist.mix(mood.rock, 0.34f + 0.2f * float(k));
      const float fog = clamp01(depth / (h * (0.34f - 0.03f * float(k))));  // fog is thicker at the foot of a range
      c = c.mix(rock.mix(mood.mist.mix(mood.light, 0.08f), 0.62f * fog * fog * (1 - 0.2f * float(k))), clamp01(depth + 0.5f));
    }
    return c;
  }
  /// Like at(), but with a lake at the foot of the mountains, which mirrors them; the moon glitters on it.
  Ink withLake(const Mood& mood, float x, float y, float shine) const {
    const float shore = 0.8f * h + 0.006f * h * std::sin(x / h * 9);
    const float below = y - shore;
    if (below < 0) return at(mood, x, y, shine);
    const float depth = below / (h - shore);
    const float wave = std::sin(below * (0.9f - 0.5f * depth) + 2 * std::sin(x / h * 13));
    const Ink c = at(mood, std::clamp(x + 3 * wave * depth, 0.f, w - 1), shore - 1.2f * below, shine).mix(mood.sky, 0.3f).lit(0.8f);
    const float fromMoonlight = (x - moon.x) / (h * (0.03f + 0.13f * depth));  // how far from the moon's light on the water, in its widths
    const float glitter = std::exp(-fromMoonlight * fromMoonlight) * clamp01(wave * 1.6f - 0.5f) + 0.07f * clamp01(wave - 0.4f);
    return c.mix(mood.light, 0.6f * glitter * (0.5f + shine)).mix(mood.light, 0.2f * clamp01(1 - below));
  }
  static constexpr size_t underTower = 2;  // the range on which the tower stands
  float w, h;
  Point moon{}, foot{};       // foot: where the tower stands
  std::vector<Ridge> ranges;  // of mountains, the farthest first
};

/// A finished landscape, over which small things are painted.
struct Sky {
  int w, h;
  std::vector<Ink> inks;
  template <class Distance> void put(Point at, float reach, Ink colour, Distance strength) {
    for (int y = std::max(0, int(at.y - reach)); y < std::min(h, int(at.y + reach) + 1); ++y)
      for (int x = std::max(0, int(at.x - reach)); x < std::min(w, int(at.x + reach) + 1); ++x) {
        Ink& ink = inks[size_t(y * w + x)];
        ink = ink.mix(colour, clamp01(strength(Point{float(x) - at.x, float(y) - at.y})));
      }
  }
  void dot(Point at, float r, Ink colour, float strength) {
    put(at, 3 * r, colour, [&](Point p) { return strength * std::exp(-(p.x * p.x + p.y * p.y) / (r * r)); });
  }
};
void paintAir(Sky& sky, const Mood& mood, const Landscape& land) {
  const float w = land.w;
  const float h = land.h;
  Chance chance(77);
  if (mood.air == Air::Cranes)
    for (int k = 0; k < 5; ++k) {  // in a row; the first one is dark, as it flies before the moon
      const Point at{land.moon.x + (land.moon.x < w / 2 ? 1.f : -1.f) * h * (0.02f + 0.1f * float(k)),
                     land.moon.y + h * (0.02f + 0.024f * float(k % 3))};
      const float size = h * 0.018f;
      const float lift = chance(0.2f, 0.7f);
      sky.put(at, 2 * size, k ? mood.light : mood.sky, [&](Point p) {
        const Point q{std::abs(p.x) / size, p.y / size};
        return 0.5f * clamp01(1 - (std::min(line(q, {0, 0}, {0.7f, -lift}), line(q, {0.7f, -lift}, {1.5f, -lift * 0.4f})) - 0.1f) * size);
      });
    }
  if (mood.air == Air::Embers)
    for (int k = 0; k < 110; ++k) {
      const float up = chance(0, 1);
      sky.dot({chance(0, w), h * (1 - 0.9f * up * up)}, h * chance(0.0018f, 0.005f), mood.light, chance(0.3f, 1) * (1 - 0.7f * up));
    }
  if (mood.air == Air::Stars)
    for (int k = 0; k < 150; ++k) {
      const float down = chance(0, 1);
      sky.dot({chance(0, w), h * 0.6f * down * down}, h * chance(0.0012f, 0.0034f), mood.light, chance(0.2f, 0.9f));
    }
  if (mood.air == Air::Lanterns)
    for (int k = 0; k < 13; ++k) {
      const float near = chance(0.3f, 1);
      const float size = h * 0.02f * near;
      const Point at{chance(0.04f, 0.96f) * w, h * chance(0.1f, 0.72f)};
      sky.dot(at, 3 * size, rgb(0xff9a40), 0.45f * near);
      sky.put(at, 2 * size, rgb(0xffc46a),
              [&](Point p) { return near * clamp01(0.5f - box(p, size * (0.72f - 0.12f * p.y / size), size, size * 0.4f)); });
    }
}
}  // namespace

size_t moodOf(std::string_view title) {
  constexpr size_t letter = 3;  // bytes of a Chinese letter
  for (size_t i = 0; i + letter <= title.size(); ++i) {
    const bool beginsLetter = (title[i] & 0xf0) == 0xe0;
    if (!beginsLetter) continue;
    for (size_t mood = 1; mood < std::size(moods); ++mood)
      if (moods[mood].words.find(title.substr(i, letter)) != std::string_view::npos) return mood;
  }
  return 0;
}
SDL_Surface* drawScenery(unsigned seed, int width, int height) {
  static const Mood hours[] = {{.sky = rgb(0x3f6078), .mist = rgb(0xdccba8), .rock = rgb(0x16282f), .light = rgb(0xfff2d0)},   // morning
                               {.sky = rgb(0x3b3050), .mist = rgb(0xdc9468), .rock = rgb(0x21182a), .light = rgb(0xffdc98)},   // evening
                               {.sky = rgb(0x14283c), .mist = rgb(0x7fa0aa), .rock = rgb(0x0b151c), .light = rgb(0xf4ecd0)}};  // night
  constexpr float brightMoon = 0.9f;
  const Landscape land(seed, width, height);
  const Mood& hour = hours[seed % std::size(hours)];
  Sky sky{width, height, std::vector<Ink>(size_t(width * height))};
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) sky.inks[size_t(y * width + x)] = land.withLake(hour, float(x), float(y), brightMoon);
  paintAir(sky, hour, land);
  return paint(width, height, [&](float x, float y) { return sky.inks[size_t(int(y) * width + int(x))]; });
}
/// Draws the landscape behind a window, small and soft, so that the eye goes to what stands before it.
SDL_Surface* drawLandscape(size_t mood, int width, int height) {
  constexpr int coarse = 2;
  constexpr float paleMoon = 0.5f;
  const int w = width / coarse + 2;
  const int h = height / coarse + 2;
  const Landscape land(unsigned(mood * 7 + 3), w, h);
  Sky sky{w, h, std::vector<Ink>(size_t(w * h))};
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) sky.inks[size_t(y * w + x)] = land.withLake(moods[mood], float(x), float(y), paleMoon);
  paintAir(sky, moods[mood], land);
  return paint(width, height, [&](float x, float y) {
    const float u = x / coarse;
    const float v = y / coarse;
    const Ink* const at = &sky.inks[size_t(int(v) * w + int(u))];
    const float right = u - std::floor(u);
    const float below = v - std::floor(v);
    return at[0].mix(at[1], right).mix(at[w].mix(at[w + 1], right), below).lit(0.78f);
  });
}
}  // namespace Skin
