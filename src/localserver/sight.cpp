#include "localserver/sight.h"

#include "localserver/worldstate.h"

namespace {
struct Figure {
  const Being& who;
  MapCell at;
  bool isTall() const { return who.rank > 0; }  // elites and bosses, over others' heads
  bool isBroad() const { return isTall() || who.isSummoned(); }
};
bool hides(const Figure& front, const Figure& back, i64 room) {
  constexpr i64 height = 2;  // of who is tall, in rows
  const i64 below = front.at.y - back.at.y, aside = std::abs(front.at.x - back.at.x);
  if (below < 0 || aside > (front.isBroad() ? 1 : 0)) return false;
  return below <= (front.isTall() ? height : aside ? 1 : room);
}
}  // namespace

/// First come those who make way for nobody, then the player's hero, his pets, a beast, which is large, and all others.
int Sight::placeOf(const Being& b) {
  const bool stays = b.info.kind == ACTOR_NPC || b.rank;
  return stays ? 0 : b.info.kind == ACTOR_HERO ? 1 : b.companion ? 2 : b.isSummoned() ? 3 : 4;
}
bool Sight::clash(const Being& b, MapCell at, const Being& other, Room room) {
  const Figure one{b, at}, two{other, other.cell()};
  return hides(one, two, room) || hides(two, one, room);
}
/// The player's name, which is broad, lies over whoever is close above him.
bool Sight::isBehindName(MapCell at) const {
  const i64 above = state.me.info.pos_y - at.y;
  return (above == 1 || above == 2) && std::abs(state.me.info.pos_x - at.x) <= 1;
}
bool Sight::isCrowded(const Being& b, MapCell at, Room room) const {
  return clash(b, at, state.me, room) || (room == AtRest && isBehindName(at)) || std::ranges::any_of(state.beings, [&](auto& other) {
           const bool isPack = other.isMonster() && !other.rank;
           return &other != &b && !isPack && !other.gone && !other.isDead() && placeOf(other) <= placeOf(b) && clash(b, at, other, room);
         });
}
