#pragma once
#include "platform/art/shapes.h"

/// Colours and shapes to paint things with. Each thing is 2 wide and high, with its middle at 0.
namespace Skin::things {
using namespace shapes;
constexpr Colour wood = rgb(0x9a5528), darkWood = rgb(0x6b3517), brass = rgb(0xe9b84e), dark = rgb(0x1a100a), bone = rgb(0xe9dfc4),
                 leather = rgb(0x8f4f28), iron = rgb(0xaab4bc), jade = rgb(0x2fae88), ruby = rgb(0xd83a34), ivory = rgb(0xfff6dc),
                 lacquer = rgb(0xa82a20), porcelain = rgb(0xe6ecec), paper = rgb(0xecd9a8), leaf = rgb(0x3f8a42), rice = rgb(0xfaf4e6);

struct Look {
  int which = 0;  // which variant of a thing, where one function draws several
  Colour colour{};
  int grade = 1;  // 1 to 10
};
struct Thing {
  std::string_view name;
  void (*draw)(Layers& on, const Look& look);
  int which = 0;
};
std::span<const Thing> goods();
std::span<const Thing> tools();
std::span<const Thing> gear();
std::span<const Thing> skills();

inline float block(Point p, Point middle, float w, float h, float radius = 0.05f) {
  return box({p.x - middle.x, p.y - middle.y}, w, h, radius);
}
/// How far a point is from a line with corners.
inline float path(Point p, std::initializer_list<Point> way) {
  float d = beyondAll;
  for (auto at = way.begin(); at + 1 != way.end(); ++at) d = std::min(d, line(p, at[0], at[1]));
  return d;
}
/// A colour on something round, `across` from -1 at its upper end to 1 at its lower one.
inline Colour rounded(Colour c, float across, Colour lamp = ivory) {
  const float light = clamp01(1 - std::abs(across + 0.35f) * 1.9f);
  const float shade = clamp01((across + 0.1f) * 0.85f);
  return c.mix(lamp, 0.38 * light).mix(dark, 0.55 * shade);
}

/// The point as seen from `middle`, which is then at 0.
inline Point from(Point p, Point middle) { return {p.x - middle.x, p.y - middle.y}; }
/// A ball in a light from the upper left, with a spark on it.
inline void ball(Layers& on, Point at, float r, Colour c) {
  const Point q{(on.p.x - at.x) / r, (on.p.y - at.y) / r};
  const float light = clamp01(1 - std::hypot(q.x + .35f, q.y + .4f) / 1.15f);
  const float shade = clamp01(q.x * .45f + q.y * .75f);
  on.put(disc(on.p, at, r), c.mix(ivory, .6 * light * light).mix(dark, .5 * shade));
  on.plain(oval(on.p, {at.x - .36f * r, at.y - .42f * r}, .2f * r, .12f * r), ivory);
}
/// Light around something, strongest in its middle. It ends before the edge of the picture, which would cut it off.
inline void shine(Layers& on, Point at, float r, Colour c, double strength) {
  const float far = std::hypot(on.p.x - at.x, on.p.y - at.y) / r;
  const float insidePicture = clamp01((1 - std::hypot(on.p.x, on.p.y)) * 6);
  on.ink = on.ink.under(Ink(c).with(float(strength) * std::exp(-far * far * 4.5f) * insidePicture));
}
/// A cut stone. Each of its faces has its own light.
inline void cutStone(Layers& on, Point at, float r, int sides, Colour c) {
  const Point q = from(on.p, at);
  const float sector = 2 * pi / float(sides);
  const float angle = std::atan2(q.y, q.x);
  const float face = std::floor(angle / sector + .5f) * sector;
  const float out = std::hypot(q.x, q.y) * std::cos(angle - face);
  const float lit = .5f + .5f * std::cos(face + 2.2f);
  on.put(out - r, c.mix(dark, .5 - .5 * lit).mix(ivory, .35 * lit * lit));
  on.plain(out - r * .58f, c.mix(ivory, .2 + .25 * clamp01(-(q.x + q.y) / r)));
  on.plain(path(q, {{-.34f * r, -.1f * r}, {-.1f * r, -.36f * r}}) - .06f * r, ivory);
}
inline void sparks(Layers& on, int count) {
  constexpr Point places[] = {{.74f, -.72f}, {-.8f, -.5f}, {.82f, .3f}, {-.7f, .66f}};
  for (int k = 0; k < count; ++k) {
    const Point q = from(on.p, places[k]);
    on.plain(std::sqrt(std::abs(q.x)) + std::sqrt(std::abs(q.y)) - .42f, ivory);
  }
}
}  // namespace Skin::things
