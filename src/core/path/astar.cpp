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

/// An entry of the heap `open`: how long a way through a cell is at least, and the cell's index. In one number, it sorts by the length.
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

/// Goes straight on to the next cell where the way may turn or end, unless it is blocked before that. `cost` is the length of the way up to
/// `from`.
void AStar::goStraight(Cell from, int dx, int dy, int cost, int parent) {
  const bool alongRow = dx != 0;
  const int step = dx + dy;  // 1 or -1
  const auto& lines = alongRow ? map->rows : map->columns;
  const int line = alongRow ? from.y : from.x, at = alongRow ? from.x : from.y;
  const Range goalAlong = alongRow ? goalX : goalY, goalAcross = alongRow ? goalY : goalX;
  const int stop = step > 0 ? lines.forward(line, at) : lines.backward(line, at);
  const bool isBlocked = !lines.isFree(line, stop);
  const int lastFree = isBlocked ? stop - step : stop;
  const int entry = step > 0 ? std::max(goalAlong.low, at + 1) : std::min(goalAlong.high, at - 1);  // where the goal would begin
  const bool isFreeToEntry = step > 0 ? entry <= lastFree : entry >= lastFree;
  const bool meetsGoal = goalAcross.contains(line) && goalAlong.contains(entry) && isFreeToEntry;
  if (isBlocked && !meetsGoal) return;
  const int end = meetsGoal ? entry : stop;
  reach(alongRow ? Cell{end, line} : Cell{line, end}, cost + Straight * std::abs(end - at), parent);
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

/// Goes on only to those neighbours whose shortest way may lead through this cell. All others have another way that is as short.
void AStar::expand(Cell c) {
  const auto [stamp, cost, from] = nodes[size_t(indexOf(c))];
  const auto go = [&](int dx, int dy) {
    const bool isStraight = !dx || !dy;
    if (isStraight)
      goStraight(c, dx, dy, cost, indexOf(c));
    else
      goDiagonally(c, dx, dy, cost);
  };
  if (from < 0) {  // from the start, in all directions
    for (int dx : {-1, 0, 1})
      for (int dy : {-1, 0, 1})
        if (dx || dy) go(dx, dy);
    return;
  }
  // The way to c went diagonally first, if at all, and then straight on along its longer side.
  const int wayX = c.x - cellOf(from).x, wayY = c.y - cellOf(from).y;
  const bool alongRow = std::abs(wayX) > std::abs(wayY);
  const int dx = alongRow ? sign(wayX) : 0, dy = alongRow ? 0 : sign(wayY);
  go(dx, dy);
  for (int side : {-1, 1}) {
    const int sx = alongRow ? 0 : side, sy = alongRow ? side : 0;
    // On this side, the cell beside c is free, but the one beside the cell before c is blocked.
    const bool isCorner = map->rows.isFree(c.y + sy, c.x + sx) && !map->rows.isFree(c.y + sy - dy, c.x + sx - dx);
    if (!isCorner) continue;  // a way that turned earlier is as short
    go(sx, sy);
    go(dx + sx, dy + sy);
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

/// Collects the cells from the end back to the start. In this order, each part of the way goes straight first and then diagonally.
void AStar::collect(int last, bool isOptimize) {
  path.clear();
  Cell step{0, 0};
  const auto add = [&](Cell c) {
    if (!path.empty()) {
      const Cell way{c.x - int(path.back().x), c.y - int(path.back().y)};
      const bool goesStraightOn = way.x == step.x && way.y == step.y;
      if (isOptimize && goesStraightOn) path.pop_back();
      step = way;
    }
    path.push_back({c.x, c.y});
  };
  add(cellOf(last));
  Cell at = cellOf(last);
  for (int from = nodes[size_t(last)].from; from >= 0; from = nodes[size_t(from)].from) {
    const Cell end = cellOf(from);
    while (at.x != end.x || at.y != end.y) {
      const int dx = end.x - at.x, dy = end.y - at.y;
      if (std::abs(dx) >= std::abs(dy)) at.x += sign(dx);
      if (std::abs(dy) >= std::abs(dx)) at.y += sign(dy);
      add(at);
    }
  }
  std::ranges::reverse(path);
}
std::span<const MapCell> AStar::pathFind(const MapConfigData& data, MapCell start, MapCell target, i64 range, bool isOptimize) {
  map = &data;
  width = int(data.mapWidth);
  const auto reachable = [&] {
    const int group = data.getGridGroup(start);
    for (int y = goalY.low; y <= goalY.high; ++y)
      for (int x = goalX.low; x <= goalX.high; ++x) {
        const int there = data.getGridGroup({x, y});
        if (there && (there == group || !group)) return true;  // a start that isn't free has no group
      }
    return false;
  };
  goalX = {int(std::max(target.x - range, i64(0))), int(std::min(target.x + range, data.mapWidth - 1))};
  goalY = {int(std::max(target.y - range, i64(0))), int(std::min(target.y + range, data.mapHeight - 1))};
  if (!data.isInside(start) || !reachable()) return {};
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
AStar::Walk AStar::firstPoint(const MapConfigData& map, MapPoint start, MapPoint end, double stepDis) {
  const double length = Math::distance(start, end);
  for (double way = 0; way < length; way += stepDis)
    if (const MapPoint next = Math::getDistantPoint2(start, end, way); map.isPixelAttainable(next)) return {.clear = true, .end = next};
  return {.clear = map.isPixelAttainable(end), .end = end};
}
