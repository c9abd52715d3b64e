#pragma once
#include "core/path/mapconfigdata.h"

/// Cells and places of a map, by the map's number.
namespace MapUtil {
const MapConfigData& getMapConfigData(i64 mapId);
MapCell getGridByPixel(i64 mapId, MapPoint at);
MapPoint getPixelByGrid(i64 mapId, MapCell cell);  // the cell's middle
MapPoint toScreen(MapPoint at);                    // of the player's map
void showEffect(i64 effect, MapPoint at);          // a burst there
}  // namespace MapUtil
