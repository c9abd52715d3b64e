#pragma once
#include "core/path/mapconfigdata.h"

/// A point of a way. From the point before, it is reached straight on foot, or by a jump.
struct PathPoint {
  MapPoint point;
  bool isJump = false;
  bool operator==(const PathPoint&) const = default;
};
using Path = std::vector<PathPoint>;

/// Knows between which groups of cells one can jump, and finds the road from one group to another: as few jumps as possible, beginning with
/// a near one.
class GroupGraph {
 public:
  explicit GroupGraph(const MapConfigData& map);
  /// The groups of cells on the road from start to target; empty if no jumps lead to the target.
  std::span<const int> dijkstraFixStartWeight(int startGroup, int targetGroup, MapPoint start);
  std::span<const int> dijkstra(int startGroup, int targetGroup);  // the same, but the first jump costs as much as any other
  /// The points of a road: its start, the take-off and the landing of each jump, and the target. Empty if there is no road.
  Path findKeyPointBySite(MapPoint start, MapPoint target);

 private:
  struct Group {
    std::vector<int> neighbours;  // in the order of their numbers
    double distance = 0;          // how many jumps the group is away in the current search
    bool isSettled = false;       // whether its distance is final
    int from = 0;                 // the group before it on the road; 0: none, as for the start
  };
  void begin(int startGroup);
  void rankFirstJumps(int startGroup, MapPoint start);
  double wayToJump(int group, int neighbour, MapPoint from) const;
  void noteRoadTo(int group, double distance);
  void settle(int group);
  void settleUntil(int targetGroup);
  std::span<const int> search(int targetGroup);
  const MapConfigData::Jump& chooseJump(int group, int next, MapPoint at, const MapPoint* target) const;

  const MapConfigData* map;
  std::vector<Group> groups;
  std::vector<std::pair<double, int>> open;   // a heap of the groups that can be settled next, with their distances
  std::vector<std::pair<double, int>> first;  // the groups one jump away from the start, with the way to that jump
  std::vector<int> road;
};
