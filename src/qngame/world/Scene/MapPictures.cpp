#include "qngame/world/Scene/MapPictures.h"

#include "core/path/mapconfigdata.h"
#include "core/update/downloadextlogic.h"
#include "core/update/filemd5data.h"
#include "core/update/package.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Service<MapPictures> service{Life::Game, 230};

void MapPictures::onMap(const Event::MapChange& e) {
  missing.clear();
  arrived.clear();
  const std::string former = std::exchange(picture, text("map/%s.jpg", getScene(e.mapId)->mapdoc));
  if (picture != former) {
    hasWhole = the<Files>().has(picture);
    whole.reset();
  }
  look = every(0.5, [this] { fetchTilesAround(); });
}
void MapPictures::listTiles() {
  const auto offered = the<FileMd5Data>().getExitServerInfo(picture);  // how the resource server has cut the picture into tiles
  if (!offered || offered->row == 0 || offered->col == 0) return;
  forgetOldTiles(*offered);
  const auto& map = MapUtil::getMapConfigData(the<SceneController>().getCurMapId());
  const float wide = float(map.mapWidth * map.tileWidth) / float(offered->col);
  const float tall = float(map.mapHeight * map.tileHeight) / float(offered->row);
  for (i64 row = 0; row < offered->row; ++row)
    for (i64 column = 0; column < offered->col; ++column)
      missing.push_back({.name = text("%s/%s_%s.jpg", picture, row, column),
                         .key = tileKey(row, column),
                         .at = {float(column) * wide, float(row) * tall, wide, tall}});
}
bool MapPictures::loadWhole() {
  if (!hasWhole || whole) return true;  // there is nothing to wait for
  if (!the<Pictures>().readInBackground(picture)) return false;
  whole = the<Pictures>().share(picture);
  hasWhole = bool(whole);  // false if the picture is damaged
  return true;
}
bool MapPictures::coversPartOf(Rect place) const {
  return hasWhole || std::ranges::any_of(arrived, [&](auto& tile) { return !(tile.at & place).isEmpty(); });
}
/// Moves the tiles that are on the disk by now from `missing` to `arrived`.
void MapPictures::noteArrivals() {
  const auto come = std::ranges::stable_partition(missing, [](auto& tile) { return !the<Files>().has(tile.name); });
  arrived.insert(arrived.end(), come.begin(), come.end());
  missing.erase(come.begin(), come.end());
}
/// Lets the missing tiles around the player be downloaded.
void MapPictures::fetchTilesAround() {
  const auto me = the<SceneController>().getMainPlayerVo();
  if (missing.empty() && arrived.empty()) listTiles();
  if (!me || missing.empty()) return;
  noteArrivals();
  const auto stands = MapUtil::getMapConfigData(the<SceneController>().getCurMapId()).flipped(me->getPosition());
  const auto distance = [&](const Tile& t) {
    return std::hypot(t.at.x + t.at.width / 2 - float(stands.x), t.at.y + t.at.height / 2 - float(stands.y));
  };
  std::ranges::sort(missing, std::greater(), distance);  // farthest first, since the last one is downloaded first
  constexpr float sight = 1000;                          // pixels, a little more than a screen shows
  DownloadExtLogic::Names wanted;
  for (auto& tile : missing)
    if (distance(tile) < sight + tile.at.width) {
      the<DownloadExtLogic>().downMapPic(tile.name, picture, tile.key);
      wanted.push_back(tile.name);
    }
  if (!wanted.empty()) the<DownloadExtLogic>().resortMapPicList(wanted);
}
