#include "core/path/findpath.h"

#include <cmath>

#include "core/path/astar.h"
#include "core/path/math.h"

static const Service<FindPath> service{Life::Game, 13};

using namespace BattleConsts;
constexpr int upToTarget = 0;     // how far from its target a way may end
constexpr bool onlyTurns = true;  // a way on the grid keeps only the cells where it turns

void FindPath::initMap(const MapConfigData& data) {
  map = &data;
  graph.emplace(data);
}
const MapConfigData& FindPath::current() const {
  if (!map) throw Error("FindPath has no map yet: call initMap() first");
  return *map;
}

FindPath::Way FindPath::areaFindPath(MapPoint start, MapPoint target, bool refuseJump) {
  if (start == target) return {};
  const MapCell from = current().getGridByPixel(start);
  const MapCell to = map->getGridByPixel(target);
  if (from == to) return Way::toTarget({{start}, {target}});
  // a group of 0 means that the cell is blocked
  const int group = map->getGridGroup(from);
  const int targetGroup = map->getGridGroup(to);
  const bool isTargetBlocked = !targetGroup;
  const bool needsJump = group && group != targetGroup;
  if (isTargetBlocked || (needsJump && refuseJump)) return findPathByDirction(start, target);  // as far as possible
  if (needsJump) return findPathInDifGroup(start, target);
  if (auto way = findPathByDirction(start, target); way.found) return way;
  const auto cells = the<AStar>().pathFind(*map, from, to, upToTarget, onlyTurns);
  if (cells.empty()) return {};
  return Way::toTarget(changeToFixelPoint(cells, start, target));
}
FindPath::Way FindPath::findPathByDirction(MapPoint start, MapPoint target) const {
  const auto walk = AStar::pathFindDirection(current(), start, target, upToTarget, ROLE_CHECK_STEP_LENGTH);
  return {.found = walk.clear, .reached = walk.clear, .path = {{start}, {walk.end}}};
}
static Path jumpOver(MapPoint start, MapPoint target) { return {{start}, {.point = target, .isJump = true}}; }
FindPath::Way FindPath::findPathInDifGroup(MapPoint start, MapPoint target) {
  if (Math::distanceWithNoSqrt(start, target) <= ROLE_JUMP_LENGTH * ROLE_JUMP_LENGTH) return Way::toTarget(jumpOver(start, target));
  current();  // throws if there is no map, and so no graph
  if (const auto keyPoints = graph->findKeyPointBySite(start, target); !keyPoints.empty()) return Way::toTarget(walkLegs(keyPoints));
  auto way = areaLineFind(start, target);
  way.found = true;  // even if it ends short of the target
  return way;
}
/// Joins key points, such as the start and the ends of jumps, by the ways on foot between them.
Path FindPath::walkLegs(const Path& keyPoints) {
  Path path{keyPoints.front()};
  for (auto& key : std::span(keyPoints).subspan(1)) {
    const MapPoint at = path.back().point;
    const MapCell from = map->getGridByPixel(at);
    const MapCell to = map->getGridByPixel(key.point);
    const auto leg =
        key.isJump || from == to ? Path{} : changeToFixelPoint(the<AStar>().pathFind(*map, from, to, upToTarget, onlyTurns), at, key.point);
    if (leg.size() > 1)
      path.insert(path.end(), leg.begin() + 1, leg.end());
    else
      path.push_back(key);
  }
  return path;
}
Path FindPath::changeToFixelPoint(std::span<const MapCell> cells, MapPoint start, MapPoint target) const {
  Path path;
  path.reserve(cells.size());
  for (auto& cell : cells) path.push_back({current().getPixelByGrid(cell)});
  if (path.size() > 1) path.front().point = start;
  if (!path.empty() && cells.back() == map->getGridByPixel(target)) path.back().point = target;
  return path;
}

/// Goes straight to the target, and jumps over blocked places. Before one that is too wide for a jump, the path ends, and `found` is false.
FindPath::Way FindPath::areaLineFind(MapPoint start, MapPoint target) const {
  const double distance = Math::distance(start, target);
  if (distance <= ROLE_JUMP_LENGTH) return Way::toTarget(jumpOver(start, target));
  const MapPoint step = Math::getDistantPoint2({}, {target.x - start.x, target.y - start.y}, ROLE_CHECK_STEP_LENGTH);
  const int steps = int(distance / ROLE_CHECK_STEP_LENGTH);
  Way way{.path = {{start}}};
  MapPoint at = start;
  MapPoint lastFree = start;
  bool isBehindGap = false;
  for (int k = 1; k <= steps; ++k) {
    at = {Math::round(at.x + step.x), Math::round(at.y + step.y)};
    if (!current().isPixelAttainable(at)) {
      isBehindGap = true;
      continue;
    }
    const bool isGapTooWide = Math::distanceWithNoSqrt(at, lastFree) > ROLE_JUMP_LENGTH * ROLE_JUMP_LENGTH;
    if (isGapTooWide) return way;
    const bool isAtTarget = k == steps;
    way.path.push_back({.point = isAtTarget ? target : MapPoint{std::ceil(at.x), std::ceil(at.y)}, .isJump = isBehindGap});
    if (isAtTarget) way.found = way.reached = true;
    isBehindGap = false;
    lastFree = at;
  }
  return way;
}

MapPoint FindPath::findValidPointFromTarget2Start(MapPoint start, MapPoint target) const {
  return AStar::firstPoint(current(), target, start, ROLE_CHECK_STEP_LENGTH).end;
}
/// Looks for a landing place from the target on, up to where the longest jump in that direction ends.
std::optional<MapPoint> FindPath::findValidPointToJumpForRocker(MapPoint start, MapPoint target) const {
  const MapPoint farthest = Math::getDistantPoint2(start, target, ROLE_JUMP_LENGTH);
  const auto landing = AStar::firstPoint(current(), target, farthest, ROLE_CHECK_STEP_LENGTH);  // clear: it has found a free place
  return landing.clear ? std::optional(landing.end) : std::nullopt;
}
bool FindPath::findNotValidPoint(MapPoint start, MapPoint target) const { return !findPathByDirction(start, target).found; }
FindPath::LastPoint FindPath::findLastValidPoint(MapPoint start, MapPoint target) const {
  const MapPoint end = AStar::pathFindDirection(current(), start, target, upToTarget, ROLE_CHECK_STEP_LENGTH / 2).end;
  return {.leavesStart = end != start, .point = end};
}
std::optional<MapPoint> FindPath::findNearestVilidPoint(MapPoint p) const {
  const MapCell c = current().getGridByPixel(p);
  if (map->isTileCanWalk(c.x, c.y)) return p;
  constexpr MapCell around[] = {{1, 1}, {-1, 1}, {1, -1}, {-1, -1}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  constexpr i64 farthest = 20;
  for (i64 reach = 1; reach <= farthest; ++reach)
    for (auto& way : around) {
      const MapCell cell{c.x + reach * way.x, c.y + reach * way.y};
      if (map->isTileCanWalk(cell.x, cell.y)) return map->getPixelByGrid(cell);
    }
  return {};
}

Math::Extension Math::getExtendPt(MapPoint source, MapPoint target, double distance, Extend how) {
  const MapPoint base = how.distanceWithTargetPt ? target : source;
  const MapPoint end = getTargetPtByDir({target.x - source.x, target.y - source.y}, base, distance);
  if (!how.ignoreMapRegion)
    if (const auto last = the<FindPath>().findLastValidPoint(base, end); last.leavesStart) return {.point = last.point, .meetBlock = true};
  return {.point = end};
}
