/*
 * Finds the grid of a map by the map's number and converts between cells, places on the map and
 * places on the screen. The conversions rest on getMapConfigData(). Those to the screen use the
 * player's current map and the present position of the layer for words, so a result shouldn't be
 * kept for later frames.
 */
#include "qngame/world/Scene/MapUtil.h"

#include "core/path/resmanager.h"
#include "core/ui/gamescene.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/SceneController.h"

const MapConfigData& MapUtil::getMapConfigData(i64 mapId) { return the<ResManager>().getMapConfigData(getScene(mapId)->mapdoc); }
MapCell MapUtil::getGridByPixel(i64 mapId, MapPoint at) { return getMapConfigData(mapId).getGridByPixel(at); }
MapPoint MapUtil::getPixelByGrid(i64 mapId, MapCell cell) { return getMapConfigData(mapId).getPixelByGrid(cell); }
MapPoint MapUtil::toScreen(MapPoint at) {
  const auto place = getMapConfigData(the<SceneController>().getCurMapId()).flipped(at);
  const Rect layer = the<GameScene>().layer(GameScene::Words).getWorldRect();
  return {layer.x + place.x, layer.y + place.y};
}
void MapUtil::showEffect(i64 effect, MapPoint at) {
  constexpr double middleX = 640, middleY = 360, far = 1e4;  // far: pixels; the server may send a place far outside the screen
  const MapPoint place = toScreen(at);
  // Limits the offset before the conversion to int, which is undefined for values out of range. A
  // place at x = 50000 gives 49360, cut to 10000.
  const auto away = [&](double pixels) { return int(within(pixels, -far, far)); };
  the<TipController>().showEffect(effect, away(place.x - middleX), away(place.y - middleY));
}
