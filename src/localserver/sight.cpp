#include "localserver/sight.h"

#include "localserver/worldstate.h"

namespace {
struct Figure {
  const Being& who;
  MapCell at;
  bool isLarge() const { return who.rank > 0; }  // elites and bosses, over others' heads
};
/// Nobody stands in the picture of who is large, nor before him.
bool hides(const Figure& front, const Figure& back) {
  const i64 height = 1 + std::max<i64>(1, front.who.rank);  // in rows
  const i64 below = front.at.y - back.at.y, aside = std::abs(front.at.x - back.at.x);
  if (front.isLarge() || back.isLarge()) return aside <= 1 && below >= 0 && below <= height;
  const bool coversFeet = aside == 1 && front.who.isSummoned() && below <= 1;  // a beast is broad
  return below >= 0 && (coversFeet || (aside == 0 && below <= height));
}
}  // namespace

/// First come those who make way for nobody, then the player's hero, his pets, a beast, which is large, and all others.
int Sight::placeOf(const Being& b) {
  const bool stays = b.info.kind == ACTOR_NPC || b.rank;
  return stays ? 0 : b.info.kind == ACTOR_HERO ? 1 : b.companion ? 2 : b.isSummoned() ? 3 : 4;
}
bool Sight::clash(const Being& b, MapCell at, const Being& other) {
  const Figure one{b, at}, two{other, other.cell()};
  return hides(one, two) || hides(two, one);
}
/// The player's name, which is broad, lies over whoever is close above him.
bool Sight::isBehindName(const Being& b, MapCell at) const {
  const i64 above = state.me.info.pos_y - at.y;
  return (above == 1 || above == 2) && std::abs(state.me.info.pos_x - at.x) <= (b.isSummoned() ? 2 : 1);
}
bool Sight::isCrowded(const Being& b, MapCell at) const {
  constexpr i64 around = 2;
  const auto crowds = [&](const Being& other) {
    if (!b.goesAlong() && other.info.kind == ACTOR_NPC && cellsBetween(at, other.cell()) <= around) return true;  // he is sought
    return placeOf(other) <= placeOf(b) && clash(b, at, other);
  };
  return clash(b, at, state.me) || isBehindName(b, at) || std::ranges::any_of(state.beings, [&](auto& other) {
           const bool isPack = other.isMonster() && !other.rank;
           return &other != &b && !isPack && !other.gone && !other.isDead() && crowds(other);
         });
}
