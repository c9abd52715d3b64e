#include "qngame/world/Scene/MapUtil.h"

#include "core/path/resmanager.h"
#include "qngame/shared/world/WorldData.h"

const MapConfigData& MapUtil::getMapConfigData(i64 mapId) { return the<ResManager>().getMapConfigData(getScene(mapId)->mapdoc); }
MapCell MapUtil::getGridByPixel(i64 mapId, MapPoint at) { return getMapConfigData(mapId).getGridByPixel(at); }
MapPoint MapUtil::getPixelByGrid(i64 mapId, MapCell cell) { return getMapConfigData(mapId).getPixelByGrid(cell); }
