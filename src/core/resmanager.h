#pragma once
#include "base/run.h"

/// A map's size in cells and pixels, and where one can walk.
struct MapConfigData {
  i64 tileWidth = 0, tileHeight = 0, mapWidth = 0, mapHeight = 0;
  bool isTileCanWalk(i64 x, i64 y) const {
    return x >= 0 && y >= 0 && x < mapWidth && y < mapHeight && ground[size_t(y * mapWidth + x)] == '.';
  }
  std::string ground;  // row by row, '.' is free
};

/// The documents of maps, each read on first use.
class ResManager {
 public:
  const MapConfigData& getMapConfigData(i64 document);

 private:
  std::map<i64, std::unique_ptr<MapConfigData>> maps;
};
