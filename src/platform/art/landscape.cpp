#include "platform/art/shapes.h"
#include "platform/art/skin.h"

/// Ink landscapes: steep mountains in the mist, a moon and a pagoda.
namespace Skin {
using namespace shapes;
namespace {
struct Mood {
  std::string_view words;  // of titles
  Ink sky, mist, rock, light;
};
/// The first is that of all others.
const Mood moods[] = {{"", rgb(0x17222a), rgb(0x52676c), rgb(0x0c1317), rgb(0xf0dfae)},
                      {"锻铸强化首领BOSS悬赏炼火战狩猎屠龙副本塔挑", rgb(0x2b1712), rgb(0x7d4a34), rgb(0x130b09), rgb(0xffb866)},
                      {"商城宝充值VIP会员礼福利活动拍卖购买奖", rgb(0x241d12), rgb(0x7c683c), rgb(0x130f09), rgb(0xffe0a0)},
                      {"宠英雄坐骑翅兽背包图鉴", rgb(0x10241f), rgb(0x44705f), rgb(0x0a1411), rgb(0xdcf2c8)},
                      {"神魂符文命传说轮回魔技能境界幻", rgb(0x1c172b), rgb(0x5c527e), rgb(0x0f0c18), rgb(0xe2ccff)}};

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
/// Where each range of mountains begins, from far to near.
using Ridge = std::vector<float>;
Ridge ridge(Chance& chance, int width, int height, float base, float rise, float broad) {
  Ridge tops(size_t(width), float(height) * base);
  const float unit = float(height);
  for (float at = -0.2f * unit; at < float(width) + 0.2f * unit; at += unit * broad * chance(0.7f, 1.6f)) {
    const float high = unit * rise * chance(0.35f, 1), half = unit * broad * chance(0.45f, 0.9f), lean = chance(-0.25f, 0.25f);
    for (int x = std::max(0, int(at - 3 * half)); x < std::min(width, int(at + 3 * half)); ++x) {
      const float t = (float(x) - at) / half, side = std::abs(t + lean * (1 - std::min(1.f, std::abs(t))));
      const float top = float(height) * base - high * std::exp(-std::pow(side, 2.4f) * 0.9f);
      tops[size_t(x)] = std::min(tops[size_t(x)], top);
    }
  }
  const float a = chance(0, 6), b = chance(0, 6);
  for (int x = 0; x < width; ++x) {
    const float t = float(x) / unit;
    tops[size_t(x)] += unit * (0.010f * std::sin(t * 31 + a) + 0.006f * std::sin(t * 83 + b) + 0.003f * std::sin(t * 190));
  }
  return tops;
}
/// Five roofs above each other, 1 high, its foot at 0.
float pagoda(Point p) {
  float d = 9;
  for (int k = 0; k < 5; ++k) {
    const float floor = -0.17f * float(k), wide = 0.17f - 0.022f * float(k);
    const float eaves = floor - 0.11f - 0.5f * p.x * p.x;  // they rise towards their ends
    d = std::min({d, std::max(std::abs(p.x) - wide * 0.62f, std::max(p.y - floor, floor - 0.13f - p.y)),
                  std::max(std::abs(p.x) - wide - (p.y - eaves) * 0.6f, std::abs(p.y - eaves) - 0.022f)});
  }
  return std::min(d, std::max(std::abs(p.x) - 0.012f, std::max(p.y + 0.8f, -1 - p.y)));
}
struct Landscape {
  Landscape(unsigned seed, int width, int height) : w(float(width)), h(float(height)) {
    Chance chance(seed);
    moon = {w * chance(0.16f, 0.84f), h * chance(0.17f, 0.26f)};
    constexpr float bases[] = {0.62f, 0.74f, 0.88f, 1.06f}, rises[] = {0.42f, 0.4f, 0.34f, 0.26f}, breadths[] = {0.2f, 0.26f, 0.34f, 0.5f};
    for (size_t k = 0; k < 4; ++k) ranges.push_back(ridge(chance, width, height, bases[k], rises[k], breadths[k]));
    const float x = moon.x > w / 2 ? w * chance(0.12f, 0.35f) : w * chance(0.65f, 0.88f);
    foot = {x, ranges[2][size_t(x)] + 0.015f * h};
  }
  Ink at(const Mood& mood, float x, float y, float shine) const {
    const float radius = h * 0.085f, far = std::hypot(x - moon.x, y - moon.y), down = y / h;
    Ink c = mood.sky.mix(mood.mist, clamp01(down * 1.25f) * 0.7f);
    c = c.mix(mood.light, 0.5f * std::exp(-std::max(0.f, far - radius) / (h * 0.17f)));
    c = c.mix(mood.light, shine * clamp01((radius - far) * 0.25f));
    for (size_t k = 0; k < ranges.size(); ++k) {
      const float depth = y - ranges[k][std::min(ranges[k].size() - 1, size_t(x))];
      if (k == 2) {
        const float tower = pagoda({(x - foot.x) / (h * 0.2f), (y - foot.y) / (h * 0.2f)}) * h * 0.2f;
        c = c.mix(mood.rock.mix(mood.mist, 0.22f), clamp01(0.5f - tower));
      }
      if (depth < -1) continue;
      const Ink rock = mood.mist.mix(mood.rock, 0.34f + 0.2f * float(k));
      const float fog = clamp01(depth / (h * (0.34f - 0.03f * float(k))));  // thicker at its foot
      c = c.mix(rock.mix(mood.mist.mix(mood.light, 0.08f), 0.62f * fog * fog * (1 - 0.2f * float(k))), clamp01(depth + 0.5f));
    }
    return c;
  }
  float w, h;
  Point moon{}, foot{};
  std::vector<Ridge> ranges;
};
}  // namespace

size_t moodOf(std::string_view title) {
  constexpr size_t letter = 3;  // bytes of a Chinese one, which begin with 0xE.
  for (size_t i = 0; i + letter <= title.size(); ++i)
    for (size_t mood = 1; (title[i] & 0xf0) == 0xe0 && mood < std::size(moods); ++mood)
      if (moods[mood].words.find(title.substr(i, letter)) != std::string_view::npos) return mood;
  return 0;
}
SDL_Surface* drawScenery(unsigned seed, int width, int height) {
  static const Mood hours[] = {{"", rgb(0x3f6078), rgb(0xdccba8), rgb(0x16282f), rgb(0xfff2d0)},   // morning
                               {"", rgb(0x3b3050), rgb(0xdc9468), rgb(0x21182a), rgb(0xffdc98)},   // evening
                               {"", rgb(0x14283c), rgb(0x7fa0aa), rgb(0x0b151c), rgb(0xf4ecd0)}};  // night
  const Landscape land(seed, width, height);
  return paint(width, height, [&](float x, float y) { return land.at(hours[seed % std::size(hours)], x, y, 0.9f); });
}
/// Painted small and soft, so that all that stands before it is read first.
SDL_Surface* drawGround(size_t mood, int width, int height) {
  constexpr int coarse = 2;
  const int w = width / coarse + 2, h = height / coarse + 2;
  const Landscape land(unsigned(mood * 7 + 3), w, h);
  std::vector<Ink> small(size_t(w * h));
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) small[size_t(y * w + x)] = land.at(moods[mood], float(x), float(y), 0.5f);
  return paint(width, height, [&](float x, float y) {
    const float u = x / coarse, v = y / coarse;
    const size_t i = size_t(int(v) * w + int(u));
    const float right = u - std::floor(u), below = v - std::floor(v);
    const Ink c = small[i].mix(small[i + 1], right).mix(small[i + size_t(w)].mix(small[i + size_t(w) + 1], right), below);
    return c.lit(0.72f - 0.3f * y / float(height));
  });
}

/// The plates on a window's upper corners stay free.
float besideCorners(float x, float y, float width, float scale) {
  constexpr float plate = 16;
  return clamp01((std::max(std::min(x, width - x), y) / scale - plate) / 6);
}
SDL_Surface* drawLamp(int width, int height, float scale) {
  return paint(width, height, [&](float x, float y) {
    const float across = (x / float(width) - 0.5f) * 2, down = y / float(height);
    return Ink(Colour{}).with(0.6f * (1 - down) * (1 - down) * (1 - 0.85f * across * across) * besideCorners(x, y, float(width), scale));
  });
}

/// What stands behind a figure: a disc of light in a ring with the eight signs of heaven and earth, and a glow at its feet.
SDL_Surface* drawStage(int side) {
  constexpr float pi = 3.14159265f;
  const float half = float(side) / 2;
  return paint(side, side, [&](float x, float y) {
    const Point p{(x - half) / half, (y - half) / half};
    const float r = std::hypot(p.x, p.y), pixel = 1 / half;
    const auto line = [&](float at, float thick) { return clamp01((thick - std::abs(r - at)) / pixel + 0.5f); };
    float lines = std::max({line(0.97f, 0.006f), line(0.80f, 0.008f), 0.6f * line(0.77f, 0.003f)});
    constexpr int signs[] = {7, 6, 5, 4, 0, 1, 2, 3};  // three lines each, whole or broken
    const float turn = std::atan2(p.x, -p.y) / (pi / 4), number = std::round(turn), along = (turn - number) * pi / 4 * r;
    for (int k = 0; k < 3; ++k) {
      const bool whole = signs[(int(number) + 8) % 8] >> k & 1;
      const float bar = std::abs(r - 0.845f - 0.04f * float(k)) - 0.011f, wide = std::abs(along) - 0.1f,
                  gap = whole ? -1.f : 0.018f - std::abs(along);
      lines = std::max(lines, clamp01(0.5f - std::max({bar, wide, gap}) / pixel));
    }
    const float fade = clamp01(1.2f - (p.y + 1) * 0.62f);  // it sinks into the mist
    const float glow = 0.3f * std::exp(-r * r * 2.6f);
    Ink c = Ink(rgb(0xffe2a4)).with(glow * clamp01((1 - r) * 5));
    const float pool = std::hypot(p.x / 0.72f, (p.y - 0.84f) / 0.13f);
    c = c.under(Ink(rgb(0xffd890)).with(0.34f * std::exp(-pool * pool * 1.6f)));
    return c.under(Ink(rgb(0xe8c070)).with(0.5f * lines * fade));
  });
}
}  // namespace Skin
