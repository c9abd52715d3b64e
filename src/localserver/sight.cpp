#include "localserver/sight.h"

#include "localserver/worldstate.h"

bool Sight::isSeen(MapCell cell) const {
  const auto me = state.me.cell();
  return std::abs(cell.x - me.x) <= farX && std::abs(cell.y - me.y) <= farY;
}
/// Everybody makes way for townspeople, elites and bosses.
int Sight::yieldRank(const Being& b) {
  if (b.info.kind == ACTOR_NPC || b.rank) return 0;
  if (b.info.kind == ACTOR_HERO) return 1;
  if (b.follower) return 2;
  return b.isSummoned() ? 3 : 4;
}
/// Whether the being's picture is broad: a summoned beast, or somebody who rides.
bool Sight::isBroad(const Being& b) const { return b.isSummoned() || (state.rides && (&b == &state.me || b.info.kind == ACTOR_HERO)); }
bool Sight::wouldOverlap(const Being& b, MapCell at, const Being& other) const {
  const i64 aside = std::abs(at.x - other.info.pos_x);
  const i64 rows = std::abs(at.y - other.info.pos_y);
  if (b.rank || other.rank) return aside <= 1 && rows <= 3;  // the pictures of elites and bosses are larger
  return rows <= 2 && aside <= (isBroad(b) || isBroad(other) ? 1 : 0);
}
/// Whether the player's name would cover the being. The name is broad, and lies over whoever stands close above the player.
bool Sight::isBehindName(const Being& b, MapCell at) const {
  const i64 above = state.me.info.pos_y - at.y;
  return above >= 1 && above <= 3 && std::abs(state.me.info.pos_x - at.x) <= (isBroad(b) ? 2 : 1);
}
/// Whether the name at the feet of a companion would cover the name over a townsman's head.
static bool coversName(const Being& b, MapCell at, const Being& townsman) {
  const i64 rowsBelow = townsman.info.pos_y - at.y;  // how far below the companion the townsman stands
  const bool doNamesMeet = rowsBelow >= 1 && rowsBelow <= 4 && std::abs(townsman.info.pos_x - at.x) <= 1;
  return b.goesAlong() && townsman.info.kind == ACTOR_NPC && doNamesMeet;
}
/// Whether a companion would stand just below the player, and seem to carry them.
bool Sight::isAtPlayersFeet(const Being& b, MapCell at) const {
  const i64 below = at.y - state.me.info.pos_y;
  return b.goesAlong() && below >= 1 && below <= 3 && std::abs(state.me.info.pos_x - at.x) <= (isBroad(b) ? 1 : 0);
}
bool Sight::isAmongTownspeople(MapCell at) const {
  return std::ranges::any_of(state.beings, [at](auto& b) { return b.info.kind == ACTOR_NPC && cellsBetween(at, b.cell()) <= 1; });
}
bool Sight::isOpen(MapCell at) const {
  constexpr i64 aside = 2, inFront = 5;  // cells where something tall would cover the place
  for (i64 x = at.x - aside; x <= at.x + aside; ++x)
    for (i64 y = at.y; y <= at.y + inFront; ++y)
      if (!isFree({x, y})) return false;
  return true;
}
bool Sight::isInColumnWithFoe(MapCell at, const Being* who) const {
  constexpr i64 rows = 2;
  return std::ranges::any_of(state.beings, [&](auto& b) {
    const bool isOtherFoe = &b != who && b.isFoe() && b.stands();
    return isOtherFoe && b.info.pos_x == at.x && std::abs(b.info.pos_y - at.y) <= rows;
  });
}
/// Whether b makes way for the other being if one of them would hide the other.
static bool makesWayFor(const Being& b, const Being& other) {
  const bool isOrdinaryMonster = other.isMonster() && !other.rank;
  if (b.goesAlong() && other.isFoe()) return true;  // companions must not hide foes
  return !isOrdinaryMonster && Sight::yieldRank(b) >= Sight::yieldRank(other);
}
bool Sight::isCrowded(const Being& b, MapCell at) const {
  if (wouldOverlap(b, at, state.me) || isBehindName(b, at) || isAtPlayersFeet(b, at)) return true;
  constexpr i64 aroundTownspeople = 2;  // cells that only companions may enter, so that players find the townspeople
  return std::ranges::any_of(state.beings, [&](const Being& other) {
    if (&other == &b || !other.stands()) return false;
    const bool isTownsperson = other.info.kind == ACTOR_NPC;
    if (isTownsperson && !b.goesAlong() && cellsBetween(at, other.cell()) <= aroundTownspeople) return true;
    return coversName(b, at, other) || (makesWayFor(b, other) && wouldOverlap(b, at, other));
  });
}
