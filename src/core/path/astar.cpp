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

int AStar::estimate(Cell c) const {
  return lengthOf(std::clamp(c.x, goalX.low, goalX.high) - c.x, std::clamp(c.y, goalY.low, goalY.high) - c.y);
}
void AStar::reach(Cell c, int cost, int from) {
  auto& node = nodes[size_t(indexOf(c))];
  if (node.search == searches && node.cost <= cost) return;
  node = {searches, cost, from};
  open.push_back(std::uint64_t(cost + estimate(c)) << 32 | std::uint32_t(indexOf(c)));
  std::ranges::push_heap(open, std::greater());
}

/// Goes straight on to the next cell where the way may turn or end, unless it is blocked before that. `cost` is the length of the way up to
/// `from`.
void AStar::goStraight(Cell from, int dx, int dy, int cost, int parent) {
  const auto& lines = dx ? map->rows : map->columns;
  const int line = dx ? from.y : from.x, at = dx ? from.x : from.y;
  const Range goal = dx ? goalX : goalY;
  const bool ahead = dx + dy > 0;
  int stop = ahead ? lines.forward(line, at) : lines.backward(line, at);
  const bool blocked = !lines.isFree(line, stop);
  const int last = stop - blocked * (dx + dy);
  const int entry = ahead ? std::max(goal.low, at + 1) : std::min(goal.high, at - 1);
  if ((dx ? goalY : goalX).contains(line) && goal.contains(entry) && (ahead ? entry <= last : entry >= last))
    stop = entry;
  else if (blocked)
    return;
  reach(dx ? Cell{stop, line} : Cell{line, stop}, cost + Straight * std::abs(stop - at), parent);
}
void AStar::goDiagonally(Cell from, int dx, int dy, int cost) {
  const int parent = indexOf(from);
  for (Cell c = from; map->rows.isFree(c.y, c.x + dx) && map->rows.isFree(c.y + dy, c.x) && map->rows.isFree(c.y + dy, c.x + dx);) {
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
  if (from < 0) {
    for (int dx : {-1, 0, 1})
      for (int dy : {-1, 0, 1})
        if (dx || dy) go(dx, dy);
    return;
  }
  const int wayX = c.x - cellOf(from).x, wayY = c.y - cellOf(from).y;  // the way to c ended with a straight part
  const bool flat = std::abs(wayX) > std::abs(wayY);
  const int dx = flat ? sign(wayX) : 0, dy = flat ? 0 : sign(wayY);
  go(dx, dy);
  for (int side : {-1, 1}) {
    const int sx = flat ? 0 : side, sy = flat ? side : 0;
    if (map->rows.isFree(c.y + sy - dy, c.x + sx - dx) || !map->rows.isFree(c.y + sy, c.x + sx)) continue;
    go(sx, sy);
    go(dx + sx, dy + sy);
  }
}

/// The cell where the way ends, -1 without a way.
int AStar::search(Cell start) {
  ++searches;
  open.clear();
  reach(start, 0, -1);
  while (!open.empty()) {
    std::ranges::pop_heap(open, std::greater());
    const std::uint64_t best = open.back();
    open.pop_back();
    const int index = int(best & 0xffffffff);
    const Cell c = cellOf(index);
    if (isGoal(c)) return index;
    if (int(best >> 32) == nodes[size_t(index)].cost + estimate(c)) expand(c);  // otherwise a shorter way has been found since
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
      if (isOptimize && way.x == step.x && way.y == step.y) path.pop_back();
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
      for (int x = goalX.low; x <= goalX.high; ++x)
        if (const int there = data.getGridGroup({x, y}); there && (there == group || !group)) return true;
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
    if (!map.isPixelAttainable(next)) return {false, last};
    last = next;
  }
  return {true, last};
}
AStar::Walk AStar::firstPoint(const MapConfigData& map, MapPoint start, MapPoint end, double stepDis) {
  const double length = Math::distance(start, end);
  for (double way = 0; way < length; way += stepDis)
    if (const MapPoint next = Math::getDistantPoint2(start, end, way); map.isPixelAttainable(next)) return {true, next};
  return {map.isPixelAttainable(end), end};
}
