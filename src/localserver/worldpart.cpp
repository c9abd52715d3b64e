/*
 * Answers questions about places and beings on the player's map from the session's WorldState. The
 * player is kept in state.me, apart from state.beings, so searches must look at both. The ground
 * is looked up by state.map on each call, so answers follow a change of map.
 */
#include "localserver/worldpart.h"

#include "base/chance.h"
#include "core/path/astar.h"
#include "core/path/resmanager.h"
#include "localserver/worldstate.h"

static const Kept<Whereabouts> remembered{"Stay"};
WorldPart::WorldPart(Session& session)
    : session(session), state(session.character.temporary<WorldState>()), whereabouts(session.character.part<Whereabouts>()) {}
static const MapConfigData& groundOf(i64 map) { return the<ResManager>().getMapConfigData(getScene(map)->mapdoc); }

double WorldPart::soon(double least, double most) const { return state.now + between(least, most); }
Being* WorldPart::find(i64 id) const {
  if (id == state.me.info.role_id) return &state.me;
  // Corpses are still found until they are gone. The pointer leads into state.beings and may
  // dangle once that vector grows.
  const auto b = std::ranges::find_if(state.beings, [&](auto& being) { return being.info.role_id == id && !being.gone; });
  return b == state.beings.end() ? nullptr : &*b;
}
bool WorldPart::isFree(MapCell c) const { return groundOf(state.map).isTileCanWalk(c.x, c.y); }
bool WorldPart::isTaken(MapCell c) const {
  return state.me.cell() == c || std::ranges::any_of(state.beings, [&](auto& b) { return !b.gone && b.cell() == c; });
}
bool WorldPart::canWalk(MapCell from, MapCell to) const {
  const auto& ground = groundOf(state.map);
  // Without the first test, two cells of group 0 would count as connected.
  return ground.getGridGroup(to) && ground.getGridGroup(from) == ground.getGridGroup(to);
}
MapCell WorldPart::nextCorner(MapCell from, MapCell to) const {
  AStar ways;
  constexpr i64 upToTheTarget = 0;
  constexpr bool onlyTurns = true;
  const auto turns = ways.pathFind(groundOf(state.map), from, to, upToTheTarget, onlyTurns);
  // With fewer than two points this yields `to`, which doesn't prove that a way exists.
  return turns.size() > 1 ? turns[1] : to;
}
/// A free cell around c, from which one can walk to c.
MapCell WorldPart::freeNear(MapCell c, i64 within) const {
  const auto& ground = groundOf(state.map);
  const int group = ground.getGridGroup(c);  // 0 if nobody can stand on c; any free cell will do then
  for (int tries = 0; tries < 400; ++tries) {
    // With within = 2, tries 0 to 7 reach 2 cells, and the last, 399, reaches 51.
    const i64 reach = within + tries / 8;  // farther and farther where there is little room
    const MapCell at{c.x + below(2 * reach + 1) - reach, c.y + below(2 * reach + 1) - reach};
    if (isFree(at) && !isTaken(at) && (!group || ground.getGridGroup(at) == group)) return at;
  }
  // After 400 failures c itself is returned, even if blocked or taken.
  return c;
}
bool WorldPart::hasStatus(i64 role_id, i64 status) const {
  // `until` isn't checked: a state counts as long as its entry remains.
  return std::ranges::any_of(state.lasting, [&](auto& l) { return l.role_id == role_id && l.status == status; });
}
