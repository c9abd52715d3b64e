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

/// The first jump costs a little more than a later one: the farther its take-off is from the start, the more.
void GroupGraph::rankFirstJumps(int startGroup, MapPoint start) {
  first.clear();
  for (const int neighbour : groups[size_t(startGroup)].neighbours) {
    double nearest = 1e8;
    for (auto& jump : map->groupJumpData(startGroup))
      if (jump.group == neighbour) nearest = std::min(nearest, Math::distanceWithNoSqrt(start, jump.from));
    first.push_back({nearest, neighbour});
  }
  std::ranges::sort(first);
  for (size_t rank = 1; rank <= first.size(); ++rank) {
    const double cost = rank < 10 ? 1 + double(rank) / 10 : 2 - 1 / double(rank + 1);  // 1.1, 1.2 and so on, but always below 2
    approach(first[rank - 1].second, cost);
  }
}
void GroupGraph::approach(int group, double distance) {
  auto& g = groups[size_t(group)];
  if (g.label || (g.distance && g.distance <= distance)) return;
  g.distance = distance;
  open.push_back({distance, group});
  std::ranges::push_heap(open, std::greater());
}
/// The road to a group comes from the neighbour with the lowest number among those that were settled earlier.
void GroupGraph::settle(int group, size_t label) {
  auto& g = groups[size_t(group)];
  const auto settled = [&](int neighbour) { return groups[size_t(neighbour)].label; };
  const auto from = std::ranges::find_if(g.neighbours, settled);
  g.from = from == g.neighbours.end() ? 0 : *from;
  g.label = label;
}
std::span<const int> GroupGraph::search(int targetGroup) {
  size_t label = 2;  // the start has 1
  while (!open.empty() && !groups[size_t(targetGroup)].label) {
    std::ranges::pop_heap(open, std::greater());
    const auto [distance, group] = open.back();
    open.pop_back();
    if (groups[size_t(group)].label) continue;
    settle(group, label);
    ++label;
    for (const int neighbour : groups[size_t(group)].neighbours) approach(neighbour, distance + 1);
  }
  road.clear();
  if (groups[size_t(targetGroup)].label)
    for (int group = targetGroup; group; group = groups[size_t(group)].from) road.push_back(group);
  std::ranges::reverse(road);
  return road;
}
void GroupGraph::begin(int startGroup) {
  for (auto& g : groups) {
    g.distance = 0;
    g.label = 0;
    g.from = 0;
  }
  groups[size_t(startGroup)].label = 1;
  open.clear();
}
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
  for (const int neighbour : groups[size_t(startGroup)].neighbours) approach(neighbour, oneJump);
  return search(targetGroup);
}

/// The jump whose take-off is nearest to `at`. With a target, the way from the landing to it counts as well.
const MapConfigData::Jump& GroupGraph::chooseJump(int group, int next, MapPoint at, const MapPoint* target) const {
  const auto cost = [&](const MapConfigData::Jump& jump) {
    if (jump.group != next) return std::numeric_limits<double>::infinity();
    return Math::distanceWithNoSqrt(at, jump.from) + (target ? Math::distanceWithNoSqrt(jump.to, *target) : 0);
  };
  return *std::ranges::min_element(map->groupJumpData(group), {}, cost);
}
Path GroupGraph::findKeyPointBySite(MapPoint start, MapPoint target) {
  const auto groupAt = [&](MapPoint p) { return map->getGridGroup(map->getGridByPixel(p)); };
  const auto road = dijkstraFixStartWeight(groupAt(start), groupAt(target), start);
  if (road.empty()) return {};
  Path path{{start}};
  for (size_t i = 1; i < road.size(); ++i) {
    const bool isLastOfSeveral = road.size() > 2 && i + 1 == road.size();
    const auto& jump = chooseJump(road[i - 1], road[i], path.back().point, isLastOfSeveral ? &target : nullptr);
    path.push_back({jump.from});
    path.push_back({jump.to, true});
  }
  path.push_back({target});
  return path;
}
