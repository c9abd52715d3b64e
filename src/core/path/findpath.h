#pragma once
#include "core/path/groupgraph.h"

/// Plans a mover's way on the current map, in places of the world: straight where nothing is in the way, around obstacles, and by jumps
/// from one group of cells to another.
class FindPath {
 public:
  void initMap(const MapConfigData& map);  // before anything else of a map; it must outlive its use here

  struct Way {
    bool found = false;    // there is somewhere to go
    bool reached = false;  // the path ends at the target, not short of it
    Path path;             // from the start on
  };
  Way areaFindPath(MapPoint start, MapPoint target, bool refuseJump = false);
  Way findPathByDirction(MapPoint start, MapPoint target) const;  // straight on until something is in the way
  Way findPathInDifGroup(MapPoint start, MapPoint target);
  Way areaLineFind(MapPoint start, MapPoint target) const;  // straight on, with jumps over gaps
  /// Cells as places of the world, with the exact ends.
  Path changeToFixelPoint(std::span<const MapCell> cells, MapPoint start, MapPoint target) const;

  MapPoint findValidPointFromTarget2Start(MapPoint start, MapPoint target) const;  // where a jump at the target can land
  /// Where a jump towards the target can land.
  std::optional<MapPoint> findValidPointToJumpForRocker(MapPoint start, MapPoint target) const;
  bool findNotValidPoint(MapPoint start, MapPoint target) const;  // whether something is in the way
  struct LastPoint {
    bool moved = false;
    MapPoint point;
  };
  LastPoint findLastValidPoint(MapPoint start, MapPoint target) const;
  std::optional<MapPoint> findNearestVilidPoint(MapPoint p) const;  // itself where it is free

 private:
  const MapConfigData& current() const;
  Path walkLegs(const Path& keyPoints);
  const MapConfigData* map = nullptr;
  std::optional<GroupGraph> graph;
};

namespace Math {
struct Extension {
  MapPoint point;
  bool meetBlock = false;  // ends earlier, where the map does
};
struct Extend {
  bool ignoreMapRegion = false, distanceWithTargetPt = false;  // through walls; measured from the target on
};
/// A place so far from the source, in the target's direction.
Extension getExtendPt(MapPoint source, MapPoint target, double distance, Extend how = {});
}  // namespace Math
