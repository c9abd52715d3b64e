#pragma once
#include "core/path/mapconfigdata.h"

/// Converts between cells and places of a map, which is given by its number.
namespace MapUtil {
const MapConfigData& getMapConfigData(i64 mapId);
MapCell getGridByPixel(i64 mapId, MapPoint at);
MapPoint getPixelByGrid(i64 mapId, MapCell cell);  // the middle of the cell
MapPoint toScreen(MapPoint at);                    // from a place on the player's map to a place on the screen
void showEffect(i64 effect, MapPoint at);          // plays the effect there once
}  // namespace MapUtil
