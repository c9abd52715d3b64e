#pragma once
#include "core/path/groupgraph.h"

/// Plans a mover's way on the current map, in places of the world: straight where nothing is in the way, around obstacles, and by jumps
/// from one group of cells to another.
class FindPath {
 public:
  void initMap(const MapConfigData& map);  // must come first; the map must exist as long as it is used here

  struct Way {
    bool found = false;    // whether there is any way to go
    bool reached = false;  // whether the path ends at the target, not short of it
    Path path;             // begins at the start
    static Way toTarget(Path path) { return {.found = true, .reached = true, .path = std::move(path)}; }
  };
  Way areaFindPath(MapPoint start, MapPoint target, bool refuseJump = false);
  Way findPathByDirction(MapPoint start, MapPoint target) const;  // straight on until something is in the way
  Way findPathInDifGroup(MapPoint start, MapPoint target);
  Way areaLineFind(MapPoint start, MapPoint target) const;  // straight on, with jumps over gaps
  /// The cells of a way as places of the world. Its ends are start and target themselves, not the middles of their cells.
  Path changeToFixelPoint(std::span<const MapCell> cells, MapPoint start, MapPoint target) const;

  /// Where a jump at the target can land: the free place nearest to it on the way back to the start.
  MapPoint findValidPointFromTarget2Start(MapPoint start, MapPoint target) const;
  /// Where a jump steered by the joystick can land: the first free place from the target on, as far as the longest jump reaches.
  std::optional<MapPoint> findValidPointToJumpForRocker(MapPoint start, MapPoint target) const;
  bool findNotValidPoint(MapPoint start, MapPoint target) const;  // whether something is in the way
  struct LastPoint {
    bool leavesStart = false;  // false: something is in the way right at the start, or the target is there
    MapPoint point;
  };
  LastPoint findLastValidPoint(MapPoint start, MapPoint target) const;
  std::optional<MapPoint> findNearestVilidPoint(MapPoint p) const;  // p if it is free, otherwise a free place near it

 private:
  const MapConfigData& current() const;
  Path walkLegs(const Path& keyPoints);
  const MapConfigData* map = nullptr;
  std::optional<GroupGraph> graph;
};

namespace Math {
struct Extension {
  MapPoint point;
  bool meetBlock = false;  // true: `point` is the last place before a wall or, despite the name, the end of a free way
};
struct Extend {
  // ignoreMapRegion: walls don't count; distanceWithTargetPt: the distance begins at the target
  bool ignoreMapRegion = false, distanceWithTargetPt = false;
};
/// The place at that distance from the source, in the direction of the target.
Extension getExtendPt(MapPoint source, MapPoint target, double distance, Extend how = {});
}  // namespace Math
