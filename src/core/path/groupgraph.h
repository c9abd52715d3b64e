#pragma once
#include "core/path/mapconfigdata.h"

/// A place on the way, reached from the one before straight on foot or by a jump.
struct PathPoint {
  MapPoint point;
  bool isJump = false;
  bool operator==(const PathPoint&) const = default;
};
using Path = std::vector<PathPoint>;

/// Which groups of cells one can jump between, and the road from one to another: as few jumps as possible, beginning with a near one.
class GroupGraph {
 public:
  explicit GroupGraph(const MapConfigData& map);
  /// The groups from start to target; nothing when no jumps lead there.
  std::span<const int> dijkstraFixStartWeight(int startGroup, int targetGroup, MapPoint start);
  std::span<const int> dijkstra(int startGroup, int targetGroup);  // the same, however far the first jump is
  /// The start, where to take off and to land at each jump of the road, the target; nothing without a road.
  Path findKeyPointBySite(MapPoint start, MapPoint target);

 private:
  struct Group {
    std::vector<int> neighbours;  // in the order of their numbers
    double distance = 0;          // in jumps, of the running search
    size_t label = 0;             // when its distance was settled, 0: not yet
    int from = 0;
  };
  void begin(int startGroup);
  void rankFirstJumps(int startGroup, MapPoint start);
  void approach(int group, double distance);
  void settle(int group, size_t label);
  std::span<const int> search(int targetGroup);
  const MapConfigData::Jump& chooseJump(int group, int next, MapPoint at, const MapPoint* target) const;

  const MapConfigData* map;
  std::vector<Group> groups;
  std::vector<std::pair<double, int>> open;  // a heap of distances and groups
  std::vector<std::pair<double, int>> first;
  std::vector<int> road;
};
