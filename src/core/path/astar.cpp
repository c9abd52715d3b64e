#include "core/path/astar.h"

#include <cmath>

#include "core/path/math.h"

static const Service<AStar> service{Life::Game, 12};

constexpr int Straight = 70, Diagonal = 99;  // lengths of a step

static int lengthOf(int dx, int dy) {
  dx = std::abs(dx);
  dy = std::abs(dy);
  return Straight * std::max(dx, dy) + (Diagonal - Straight) * std::min(dx, dy);
}
static int sign(int n) { return (n > 0) - (n < 0); }

/// An entry of the heap `open`: the least length of a way through a cell, and the cell's index. Both are in one number, so that the heap
/// sorts them by the length.
static std::uint64_t entryOf(int length, int index) { return std::uint64_t(length) << 32 | std::uint32_t(index); }
static int lengthIn(std::uint64_t entry) { return int(entry >> 32); }
static int indexIn(std::uint64_t entry) { return int(entry & 0xffffffff); }

int AStar::estimate(Cell c) const {
  return lengthOf(std::clamp(c.x, goalX.low, goalX.high) - c.x, std::clamp(c.y, goalY.low, goalY.high) - c.y);
}
void AStar::reach(Cell c, int cost, int from) {
  auto& node = nodes[size_t(indexOf(c))];
  if (node.search == searches && node.cost <= cost) return;
  node = {searches, cost, from};
  open.push_back(entryOf(cost + estimate(c), indexOf(c)));
  std::ranges::push_heap(open, std::greater());
}

/// How many steps it is straight on to the next wall, or to the next cell where the way may turn.
int AStar::stepsToStop(Cell from, int dx, int dy) const {
  if (dx > 0) return map->rows.stopAfter(from.y, from.x) - from.x;
  if (dx < 0) return from.x - map->rows.stopBefore(from.y, from.x);
  if (dy > 0) return map->columns.stopAfter(from.x, from.y) - from.y;
  return from.y - map->columns.stopBefore(from.x, from.y);
}
/// Goes straight on to the next cell where the way may turn or end, unless a wall comes before that. `cost` is the length of the way up to
/// `from`.
void AStar::goStraight(Cell from, int dx, int dy, int cost, int parent) {
  const auto ahead = [&](int steps) { return Cell{from.x + steps * dx, from.y + steps * dy}; };
  const int toStop = stepsToStop(from, dx, dy);
  const int toGoal = estimate(from) / Straight;  // in steps, if the goal lies straight ahead
  const bool comesToGoal = toGoal < toStop && isGoal(ahead(toGoal));
  const int steps = comesToGoal ? toGoal : toStop;
  const Cell end = ahead(steps);
  const bool isWall = !map->rows.isFree(end.y, end.x);
  if (!isWall) reach(end, cost + Straight * steps, parent);
}
void AStar::goDiagonally(Cell from, int dx, int dy, int cost) {
  const int parent = indexOf(from);
  const auto& rows = map->rows;
  const auto canStep = [&](Cell c) {  // both cells beside the step must be free, too
    return rows.isFree(c.y, c.x + dx) && rows.isFree(c.y + dy, c.x) && rows.isFree(c.y + dy, c.x + dx);
  };
  for (Cell c = from; canStep(c);) {
    c = {c.x + dx, c.y + dy};
    cost += Diagonal;
    if (isGoal(c)) return reach(c, cost, parent);
    goStraight(c, dx, 0, cost, parent);
    goStraight(c, 0, dy, cost, parent);
  }
}

/// Goes on from a cell, by the rule of jump point search: only to those neighbours whose shortest way may lead through this cell. All
/// others have another way that is as short.
void AStar::expand(Cell c) {
  const Node node = nodes[size_t(indexOf(c))];
  const auto go = [&](Cell step) {
    const bool isStraight = !step.x || !step.y;
    if (isStraight)
      goStraight(c, step.x, step.y, node.cost, indexOf(c));
    else
      goDiagonally(c, step.x, step.y, node.cost);
  };
  const bool isStart = node.from < 0;
  if (isStart) {
    for (int dx : {-1, 0, 1})
      for (int dy : {-1, 0, 1})
        if (dx || dy) go({dx, dy});
    return;
  }
  // The way has come to c straight along a row or a column. Before that, it may have gone diagonally, which adds the same to wayX and wayY.
  const int wayX = c.x - cellOf(node.from).x;
  const int wayY = c.y - cellOf(node.from).y;
  const bool alongRow = std::abs(wayX) > std::abs(wayY);
  const Cell ahead = alongRow ? Cell{sign(wayX), 0} : Cell{0, sign(wayY)};
  go(ahead);
  // The way turns here only where an obstacle beside it has just ended. Elsewhere, it could have turned earlier, on a way that is as short.
  for (int n : {-1, 1}) {
    const Cell side = alongRow ? Cell{0, n} : Cell{n, 0};
    const Cell beside{c.x + side.x, c.y + side.y};
    const bool isBesideFree = map->rows.isFree(beside.y, beside.x);
    const bool wasBesideFree = map->rows.isFree(beside.y - ahead.y, beside.x - ahead.x);  // one cell earlier on the way
    if (!isBesideFree || wasBesideFree) continue;
    go(side);
    go({ahead.x + side.x, ahead.y + side.y});
  }
}

/// The cell where the way ends, -1 without a way.
int AStar::search(Cell start) {
  ++searches;
  open.clear();
  constexpr int noCost = 0, nowhere = -1;
  reach(start, noCost, nowhere);  // the way comes from nowhere and has cost nothing yet
  while (!open.empty()) {
    std::ranges::pop_heap(open, std::greater());
    const std::uint64_t best = open.back();
    open.pop_back();
    const int index = indexIn(best);
    const Cell c = cellOf(index);
    if (isGoal(c)) return index;
    if (lengthIn(best) == nodes[size_t(index)].cost + estimate(c)) expand(c);  // otherwise a shorter way has been found since
  }
  return -1;
}

/// Leaves only the cells where the path turns, and both of its ends. They move to the front in place, which needs no further memory.
static void keepTurns(std::vector<MapCell>& path) {
  const auto stepTo = [&](size_t n) { return MapCell{path[n].x - path[n - 1].x, path[n].y - path[n - 1].y}; };
  size_t kept = 0;
  for (size_t n = 0; n < path.size(); ++n) {
    const bool isEnd = n == 0 || n + 1 == path.size();
    if (isEnd || stepTo(n) != stepTo(n + 1)) path[kept++] = path[n];
  }
  path.resize(kept);
}
/// Collects the cells of the way that search() has found, from the end back to the start. The search went diagonally first and then
/// straight from one node to the next, so the way back goes straight first and then diagonally.
void AStar::collect(int last, bool isOptimize) {
  Cell at = cellOf(last);
  path.clear();
  path.push_back({at.x, at.y});
  for (int from = nodes[size_t(last)].from; from >= 0; from = nodes[size_t(from)].from) {
    const Cell end = cellOf(from);
    while (at.x != end.x || at.y != end.y) {
      const int dx = end.x - at.x;
      const int dy = end.y - at.y;
      if (std::abs(dx) >= std::abs(dy)) at.x += sign(dx);
      if (std::abs(dy) >= std::abs(dx)) at.y += sign(dy);
      path.push_back({at.x, at.y});
    }
  }
  std::ranges::reverse(path);
  if (isOptimize) keepTurns(path);
}
bool AStar::canReachGoal(MapCell start) const {
  const int group = map->getGridGroup(start);
  for (int y = goalY.low; y <= goalY.high; ++y)
    for (int x = goalX.low; x <= goalX.high; ++x) {
      const int there = map->getGridGroup({x, y});
      if (there && (there == group || !group)) return true;  // a start that isn't free has no group
    }
  return false;
}
std::span<const MapCell> AStar::pathFind(const MapConfigData& data, MapCell start, MapCell target, i64 range, bool isOptimize) {
  map = &data;
  width = int(data.mapWidth);
  goalX = {int(std::max(target.x - range, i64(0))), int(std::min(target.x + range, data.mapWidth - 1))};
  goalY = {int(std::max(target.y - range, i64(0))), int(std::min(target.y + range, data.mapHeight - 1))};
  if (!data.isInside(start) || !canReachGoal(start)) return {};
  nodes.resize(std::max(nodes.size(), size_t(data.mapWidth * data.mapHeight)));
  const int last = search({int(start.x), int(start.y)});
  if (last < 0) return {};
  collect(last, isOptimize);
  return path;
}

AStar::Walk AStar::pathFindDirection(const MapConfigData& map, MapPoint start, MapPoint end, double endRange, double stepDis) {
  const double length = std::max(Math::distance(start, end) - endRange, 0.0);
  const MapPoint goal = endRange > 0 ? Math::getDistantPoint2(start, end, length) : end;
  MapPoint last = start;
  for (double way = stepDis; way < length + stepDis; way += stepDis) {
    const MapPoint next = way < length ? Math::getDistantPoint2(start, end, way) : goal;
    if (!map.isPixelAttainable(next)) return {.clear = false, .end = last};
    last = next;
  }
  return {.clear = true, .end = last};
}
/// Looks for the first free place on the way. `clear` is true if there is one.
AStar::Walk AStar::firstPoint(const MapConfigData& map, MapPoint start, MapPoint end, double stepDis) {
  const double length = Math::distance(start, end);
  for (double way = 0; way < length; way += stepDis)
    if (const MapPoint next = Math::getDistantPoint2(start, end, way); map.isPixelAttainable(next)) return {.clear = true, .end = next};
  return {.clear = map.isPixelAttainable(end), .end = end};
}
