#pragma once
#include "core/path/mapconfigdata.h"

/// Cells and places of a map, by the map's number.
namespace MapUtil {
const MapConfigData& getMapConfigData(i64 mapId);
MapCell getGridByPixel(i64 mapId, MapPoint at);
MapPoint getPixelByGrid(i64 mapId, MapCell cell);  // the cell's middle
MapPoint toScreen(MapPoint at);                    // where a place on the player's map is on the screen
void showEffect(i64 effect, MapPoint at);          // plays the effect there once
}  // namespace MapUtil
