#pragma once
#include "platform/art/shapes.h"

/// What things are painted with: each is 2 wide and high, its middle at 0.
namespace Skin::things {
using namespace shapes;
constexpr Colour wood = rgb(0x9a5528), darkWood = rgb(0x6b3517), brass = rgb(0xe9b84e), dark = rgb(0x1a100a), bone = rgb(0xe9dfc4),
                 leather = rgb(0x8f4f28), iron = rgb(0xaab4bc), jade = rgb(0x2fae88), ruby = rgb(0xd83a34), ivory = rgb(0xfff6dc);

struct Look {
  int which = 0;
  Colour colour{};
  int grade = 1;  // 1 to 10
};
struct Thing {
  std::string_view name;
  void (*draw)(Layers& on, const Look& look);
  int which = 0;
};
std::span<const Thing> goods();
std::span<const Thing> gear();

inline float block(Point p, Point middle, float w, float h, float radius = 0.05f) {
  return box({p.x - middle.x, p.y - middle.y}, w, h, radius);
}
inline float path(Point p, std::initializer_list<Point> way) {
  float d = 9;
  for (auto at = way.begin(); at + 1 != way.end(); ++at) d = std::min(d, line(p, *at, at[1]));
  return d;
}
/// A colour on something round, `across` from -1 at its upper end to 1 at its lower one.
inline Colour rounded(Colour c, float across, Colour lamp = ivory) {
  const float light = clamp01(1 - std::abs(across + 0.35f) * 1.9f), shade = clamp01((across + 0.1f) * 0.85f);
  return c.mix(lamp, 0.38 * light).mix(dark, 0.55 * shade);
}
}  // namespace Skin::things
