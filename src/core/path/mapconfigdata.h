#pragma once
#include <cmath>
#include <functional>
#include <memory>

#include "core/path/celllines.h"
#include "core/path/mapgrid.h"

enum class Terrain : char;  // defined in platform/art/ground.h

/// The document of a map: its size in cells and pixels, and where one can walk. Cells count their rows from the top, while places of the
/// world have y upwards: only this class turns one into the other.
///
/// The free ground falls apart into groups of cells that one can cross on foot; between groups one has to jump.
class MapConfigData {
 public:
  struct Jump {
    MapPoint from, to;
    int group;  // the group in which the jump lands
  };
  /// `ground` has a line for each row of cells, with a letter of Terrain for each cell.
  MapConfigData(i64 tileWidth, i64 tileHeight, std::span<const std::string_view> ground);
  const i64 tileWidth, tileHeight, mapWidth, mapHeight;

  bool isInside(MapCell c) const { return c.x >= 0 && c.y >= 0 && c.x < mapWidth && c.y < mapHeight; }
  bool isTileCanWalk(i64 x, i64 y) const { return isInside({x, y}) && rows.isFree(int(y), int(x)); }
  bool isPixelAttainable(MapPoint p) const {
    const MapCell c = getGridByPixel(p);
    return isTileCanWalk(c.x, c.y);
  }
  MapCell getGridByPixel(MapPoint p) const {
    return {i64(std::floor(p.x / double(tileWidth))), mapHeight - 1 - i64(std::floor(p.y / double(tileHeight)))};
  }
  MapPoint getPixelByGrid(MapCell c) const {  // the cell's middle
    return {(double(c.x) + 0.5) * double(tileWidth), (double(mapHeight - c.y) - 0.5) * double(tileHeight)};
  }

  /// Turns a place of the world into one on a picture of the map, where y goes down, and back.
  MapPoint flipped(MapPoint p) const { return {p.x, double(mapHeight * tileHeight) - p.y}; }

  /// The number of the cell's group, counted from 1; 0 if the cell isn't free.
  int getGridGroup(MapCell c) const { return isInside(c) ? groups[size_t(c.y * mapWidth + c.x)] : 0; }
  int maxGroup() const { return int(jumps.size()) - 1; }
  /// The jumps out of a group. For each there is one back.
  std::span<const Jump> groupJumpData(int group) const { return jumps[size_t(group)]; }

  CellLines rows, columns;                                      // the free cells, for searches that go along whole lines
  std::function<Terrain(int column, int row)> terrain() const;  // the terrain of each cell, for drawing; works even once the map is gone

 private:
  void findGroups();
  void fillGroup(int group, MapCell start);
  bool needsGroup(MapCell c) const { return isTileCanWalk(c.x, c.y) && !getGridGroup(c); }
  void findJumps();
  std::shared_ptr<std::string> letters;  // the terrain of each cell, row by row
  std::vector<int> groups;               // the group of each cell
  std::vector<std::vector<Jump>> jumps;  // the jumps out of each group
};
