#pragma once
#include "base/base.h"
#include "base/geometry.h"

/// A cell of a map as tables, messages and walk documents count them: columns from the left, rows from the top.
struct MapCell {
  i64 x = 0, y = 0;
  bool operator==(const MapCell&) const = default;
};

/// Measures of the game world in pixels.
namespace BattleConsts {
constexpr double GRID_LENGTH_W = 48, GRID_LENGTH_H = 32;  // the size of a cell
constexpr double SERACH_TARGET_PIXELS = 960;              // how far away auto-battle looks for loot
constexpr double ROLE_JUMP_LENGTH = 336;                  // the length of the longest jump
constexpr double ROLE_CHECK_STEP_LENGTH = 16;             // the distance between the points at which a line is checked
}  // namespace BattleConsts

/// The eight directions clockwise, with the numbers that messages use.
enum Direction : int {
  DIRECTION_DOWN,
  DIRECTION_LEFT_DOWN,
  DIRECTION_LEFT,
  DIRECTION_LEFT_UP,
  DIRECTION_UP,
  DIRECTION_RIGHT_UP,
  DIRECTION_RIGHT,
  DIRECTION_RIGHT_DOWN,
  DIRECTION_NIL
};

/// The cell that is `steps` cells from c in a direction. For DIRECTION_NIL, that is c itself.
constexpr MapCell cellBeside(MapCell c, Direction d, i64 steps = 1) {
  constexpr int dx[] = {0, -1, -1, -1, 0, 1, 1, 1, 0};
  constexpr int dy[] = {1, 1, 0, -1, -1, -1, 0, 1, 0};
  return {c.x + dx[d] * steps, c.y + dy[d] * steps};
}
/// The direction from one cell to another; DIRECTION_NIL if they are the same.
constexpr Direction directionTo(MapCell from, MapCell to) {
  const auto sign = [](i64 n) { return n > 0 ? 1 : n < 0 ? -1 : 0; };
  for (int d = DIRECTION_DOWN; d < DIRECTION_NIL; ++d)
    if (cellBeside({}, Direction(d)) == MapCell{sign(to.x - from.x), sign(to.y - from.y)}) return Direction(d);
  return DIRECTION_NIL;
}
constexpr i64 cellsBetween(MapCell a, MapCell b) {  // how many steps apart they are: diagonal ones count as one
  const i64 x = a.x > b.x ? a.x - b.x : b.x - a.x;
  const i64 y = a.y > b.y ? a.y - b.y : b.y - a.y;
  return x > y ? x : y;
}
