#include "core/path/groupgraph.h"

#include "core/path/math.h"

GroupGraph::GroupGraph(const MapConfigData& map) : map(&map), groups(size_t(map.maxGroup() + 1)) {
  for (int group = 1; group <= map.maxGroup(); ++group) {
    auto& neighbours = groups[size_t(group)].neighbours;
    for (auto& jump : map.groupJumpData(group)) neighbours.push_back(jump.group);
    std::ranges::sort(neighbours);
    neighbours.erase(std::ranges::unique(neighbours).begin(), neighbours.end());
  }
}

/// How far it is to the nearest jump from a group to its neighbour. This is the square of the distance; beyond 1e8, all are equally far.
double GroupGraph::wayToJump(int group, int neighbour, MapPoint from) const {
  double nearest = 1e8;
  for (auto& jump : map->groupJumpData(group))
    if (jump.group == neighbour) nearest = std::min(nearest, Math::distanceWithNoSqrt(from, jump.from));
  return nearest;
}
/// The cost of a road's first jump: more than 1, and more for each jump that is farther away than the one before. It stays below 2, since
/// later jumps cost 1, and a road with fewer jumps must always cost less.
static double costOfFirstJump(size_t rank) {
  if (rank < 10) return 1 + double(rank) / 10;  // 1.1 for the nearest jump, then 1.2 and so on to 1.9
  return 2 - 1 / double(rank + 1);              // 1.909, 1.917 and so on
}
/// Begins a search with the groups one jump away. Of roads with equally many jumps, the one whose first jump is nearest will cost least.
void GroupGraph::rankFirstJumps(int startGroup, MapPoint start) {
  first.clear();
  for (const int neighbour : groups[size_t(startGroup)].neighbours) first.push_back({wayToJump(startGroup, neighbour, start), neighbour});
  std::ranges::sort(first);
  size_t rank = 0;
  for (auto [way, neighbour] : first) noteRoadTo(neighbour, costOfFirstJump(++rank));
}
/// Keeps the distance if no shorter road to the group is known yet.
void GroupGraph::noteRoadTo(int group, double distance) {
  auto& g = groups[size_t(group)];
  if (g.isSettled || (g.distance && g.distance <= distance)) return;
  g.distance = distance;
  open.push_back({distance, group});
  std::ranges::push_heap(open, std::greater());
}
/// Settles a group. The road to it comes from the settled neighbour with the lowest number.
void GroupGraph::settle(int group) {
  auto& g = groups[size_t(group)];
  for (const int neighbour : g.neighbours) {  // these are sorted by number
    if (!groups[size_t(neighbour)].isSettled) continue;
    g.from = neighbour;
    break;
  }
  g.isSettled = true;
}
/// Settles the nearest open group again and again, until that is the target, or no group is left that jumps lead to.
void GroupGraph::settleUntil(int targetGroup) {
  while (!open.empty() && !groups[size_t(targetGroup)].isSettled) {
    std::ranges::pop_heap(open, std::greater());
    const auto [distance, group] = open.back();
    open.pop_back();
    if (groups[size_t(group)].isSettled) continue;
    settle(group);
    for (const int neighbour : groups[size_t(group)].neighbours) noteRoadTo(neighbour, distance + 1);
  }
}
/// Finds the road to the target, once begin() has been called and the groups one jump away are open.
std::span<const int> GroupGraph::search(int targetGroup) {
  settleUntil(targetGroup);
  road.clear();
  const bool isReached = groups[size_t(targetGroup)].isSettled;
  if (!isReached) return road;
  constexpr int beforeStart = 0;
  for (int group = targetGroup; group != beforeStart; group = groups[size_t(group)].from) road.push_back(group);
  std::ranges::reverse(road);  // it was followed from the target back to the start
  return road;
}
void GroupGraph::begin(int startGroup) {
  for (auto& g : groups) {
    g.distance = 0;
    g.isSettled = false;
    g.from = 0;
  }
  groups[size_t(startGroup)].isSettled = true;
  open.clear();
}
/// Returns the groups on the road from start to target. Of several roads, it prefers one whose first jump is near.
std::span<const int> GroupGraph::dijkstraFixStartWeight(int startGroup, int targetGroup, MapPoint start) {
  if (!startGroup || !targetGroup) return {};
  const bool isOneJumpAway = std::ranges::binary_search(groups[size_t(startGroup)].neighbours, targetGroup);
  if (isOneJumpAway) {
    road = {startGroup, targetGroup};  // search() might lead over a third group, as settle() prefers neighbours with low numbers
    return road;
  }
  begin(startGroup);
  rankFirstJumps(startGroup, start);
  return search(targetGroup);
}
std::span<const int> GroupGraph::dijkstra(int startGroup, int targetGroup) {
  if (!startGroup || !targetGroup) return {};
  begin(startGroup);
  constexpr double oneJump = 1;  // search() goes on from groups at known distances, and these are the first
  for (const int neighbour : groups[size_t(startGroup)].neighbours) noteRoadTo(neighbour, oneJump);
  return search(targetGroup);
}

/// Chooses a jump from one group to the next: the one with the shortest way from `at` to its take-off. With a target, the way from the
/// landing to the target counts, too. The squares of both are added up, so two middling ways win over a short and a long one.
const MapConfigData::Jump& GroupGraph::chooseJump(int group, int next, MapPoint at, const MapPoint* target) const {
  const auto cost = [&](const MapConfigData::Jump& jump) {
    if (jump.group != next) return std::numeric_limits<double>::infinity();
    const double toTakeOff = Math::distanceWithNoSqrt(at, jump.from);
    return target ? toTakeOff + Math::distanceWithNoSqrt(jump.to, *target) : toTakeOff;
  };
  return *std::ranges::min_element(map->groupJumpData(group), {}, cost);
}
Path GroupGraph::findKeyPointBySite(MapPoint start, MapPoint target) {
  const auto groupAt = [&](MapPoint p) { return map->getGridGroup(map->getGridByPixel(p)); };
  const auto road = dijkstraFixStartWeight(groupAt(start), groupAt(target), start);
  if (road.empty()) return {};
  Path path{{start}};
  const size_t jumps = road.size() - 1;
  for (size_t n = 1; n <= jumps; ++n) {
    // The last of several jumps should also land near the target. A single jump just starts as near as possible, wherever it lands.
    const bool aimsAtTarget = jumps > 1 && n == jumps;
    const auto& jump = chooseJump(road[n - 1], road[n], path.back().point, aimsAtTarget ? &target : nullptr);
    path.push_back({jump.from});
    path.push_back({jump.to, true});
  }
  path.push_back({target});
  return path;
}
