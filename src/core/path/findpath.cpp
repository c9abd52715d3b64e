#include "core/path/findpath.h"

#include <cmath>

#include "core/path/astar.h"
#include "core/path/math.h"

static const Service<FindPath> service{Life::Game, 13};

using namespace BattleConsts;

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
  const MapCell from = current().getGridByPixel(start), to = map->getGridByPixel(target);
  if (from == to) return {true, true, {{start}, {target}}};
  const int group = map->getGridGroup(from), targetGroup = map->getGridGroup(to);
  if (!targetGroup) return findPathByDirction(start, target);
  if (group && group != targetGroup) return refuseJump ? findPathByDirction(start, target) : findPathInDifGroup(start, target);
  if (auto way = findPathByDirction(start, target); way.found) return way;
  const auto cells = the<AStar>().pathFind(*map, from, to, 0, true);
  return {!cells.empty(), !cells.empty(), changeToFixelPoint(cells, start, target)};
}
FindPath::Way FindPath::findPathByDirction(MapPoint start, MapPoint target) const {
  const auto walk = AStar::pathFindDirection(current(), start, target, 0, ROLE_CHECK_STEP_LENGTH);
  return {walk.clear, walk.clear, {{start}, {walk.end}}};
}
FindPath::Way FindPath::findPathInDifGroup(MapPoint start, MapPoint target) {
  if (Math::distanceWithNoSqrt(start, target) <= ROLE_JUMP_LENGTH * ROLE_JUMP_LENGTH) return {true, true, {{start}, {target, true}}};
  current();
  if (const auto keyPoints = graph->findKeyPointBySite(start, target); !keyPoints.empty()) return {true, true, walkLegs(keyPoints)};
  auto way = areaLineFind(start, target);
  way.found = true;
  return way;
}
/// Joins key points, such as the start and the ends of jumps, by the ways on foot between them.
Path FindPath::walkLegs(const Path& keyPoints) {
  Path path{keyPoints.front()};
  for (auto& key : std::span(keyPoints).subspan(1)) {
    const MapPoint at = path.back().point;
    const MapCell from = map->getGridByPixel(at), to = map->getGridByPixel(key.point);
    const auto leg = key.isJump || from == to ? Path{} : changeToFixelPoint(the<AStar>().pathFind(*map, from, to, 0, true), at, key.point);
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

FindPath::Way FindPath::areaLineFind(MapPoint start, MapPoint target) const {
  const double distance = Math::distance(start, target);
  if (distance <= ROLE_JUMP_LENGTH) return {true, true, {{start}, {target, true}}};
  const MapPoint step = Math::getDistantPoint2({}, {target.x - start.x, target.y - start.y}, ROLE_CHECK_STEP_LENGTH);
  const int steps = int(distance / ROLE_CHECK_STEP_LENGTH);
  Way way{false, false, {{start}}};
  MapPoint probe = start, last = start;
  bool gap = false;
  for (int k = 1; k <= steps; ++k) {
    probe = {Math::round(probe.x + step.x), Math::round(probe.y + step.y)};
    if (!current().isPixelAttainable(probe)) {
      gap = true;
      continue;
    }
    if (Math::distanceWithNoSqrt(probe, last) > ROLE_JUMP_LENGTH * ROLE_JUMP_LENGTH) break;
    way.found = way.reached = k == steps;
    way.path.push_back({way.reached ? target : MapPoint{std::ceil(probe.x), std::ceil(probe.y)}, gap});
    gap = false;
    last = probe;
  }
  return way;
}

MapPoint FindPath::findValidPointFromTarget2Start(MapPoint start, MapPoint target) const {
  return AStar::firstPoint(current(), target, start, ROLE_CHECK_STEP_LENGTH).end;
}
std::optional<MapPoint> FindPath::findValidPointToJumpForRocker(MapPoint start, MapPoint target) const {
  const MapPoint jump = Math::getDistantPoint2(start, target, ROLE_JUMP_LENGTH);
  const auto landing = AStar::firstPoint(current(), target, jump, ROLE_CHECK_STEP_LENGTH);
  return landing.clear ? std::optional(landing.end) : std::nullopt;
}
bool FindPath::findNotValidPoint(MapPoint start, MapPoint target) const { return !findPathByDirction(start, target).found; }
FindPath::LastPoint FindPath::findLastValidPoint(MapPoint start, MapPoint target) const {
  const MapPoint end = AStar::pathFindDirection(current(), start, target, 0, ROLE_CHECK_STEP_LENGTH / 2).end;
  return {end != start, end};
}
std::optional<MapPoint> FindPath::findNearestVilidPoint(MapPoint p) const {
  const MapCell c = current().getGridByPixel(p);
  if (map->isTileCanWalk(c.x, c.y)) return p;
  constexpr MapCell around[] = {{1, 1}, {-1, 1}, {1, -1}, {-1, -1}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  for (i64 reach = 1; reach <= 20; ++reach)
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
    if (const auto last = the<FindPath>().findLastValidPoint(base, end); last.moved) return {last.point, true};
  return {end};
}
