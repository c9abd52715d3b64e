/*
 * Fits a whole land into a widget and converts between the land's points and cells and places on
 * that widget. Both directions and the drawing rest on the same zoom and area, computed anew from
 * the holder's current size, so markers stay on the picture when the holder is resized. show() has
 * to come first, since only draw() checks for a missing map.
 */
#include "qngame/world/Scene/view/LandPicture.h"

#include "platform/draw/pixels.h"
#include "platform/draw/tiles.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/MapPictures.h"
#include "qngame/world/Scene/MapUtil.h"

void LandPicture::show(i64 mapId, GroundLook wanted) {
  map = &MapUtil::getMapConfigData(mapId);
  document = getScene(mapId)->mapdoc;
  look = wanted;
}
float LandPicture::zoom() const {
  // The smaller ratio wins, so that neither side sticks out: 2000 x 1000 pixels in a 500 x 400
  // holder give min(0.25, 0.4) = 0.25.
  return std::min(holder.width / float(map->mapWidth * map->tileWidth), holder.height / float(map->mapHeight * map->tileHeight));
}
Rect LandPicture::area() const {
  const float width = float(map->mapWidth * map->tileWidth) * zoom();
  const float height = float(map->mapHeight * map->tileHeight) * zoom();
  // Spare height stays above the land: 250 high in a holder of 400, it begins at y = 150.
  return {isAtLeft ? 0 : (holder.width - width) / 2, holder.height - height, width, height};
}
Brush::Place LandPicture::placeOf(MapPoint at) const {
  const Rect all = area();
  const MapPoint down = map->flipped(at);
  return {all.x + float(down.x) * zoom(), all.y + float(down.y) * zoom()};
}
Brush::Place LandPicture::placeOf(MapCell cell) const {
  return placeOf(MapPoint{double(cell.x * map->tileWidth), double((map->mapHeight - cell.y) * map->tileHeight)});
}
MapPoint LandPicture::pointAt(Brush::Place place) const {
  const Rect all = area();
  return map->flipped({(place.x - all.x) / zoom(), (place.y - all.y) / zoom()});
}
void LandPicture::place(Widget& marker, MapCell cell) const {
  const auto [x, y] = placeOf(cell);
  // A marker 20 wide whose middle belongs at x = 5 would begin at -5, and is moved to 0.
  marker.setPosition(within(x - marker.width / 2, 0.f, holder.width - marker.width),
                     within(y - marker.height / 2, 0.f, holder.height - marker.height));
}
void LandPicture::draw(Brush& brush) const {
  if (!map) return;
  const Rect all = area();
  const float scale = the<Screen>().getCanvas().getScale();
  // Each cell has as many pixels as it takes on the screen, so that the picture is sharp and yet no larger than it must be.
  const int cellWidth = std::max(1, int(std::lround(all.width * scale / float(map->mapWidth))));
  // Rounding can make the picture differ in size from its area: 300 cells across 1000 screen
  // pixels get 3 pixels each, 900 in all.
  const int cellHeight = std::max(1, int(std::lround(all.height * scale / float(map->mapHeight))));
  const auto playersMap = getScene(the<MainPlayData>().mapId);
  // Documents are compared, not map ids, so another map with the same document gets the painting
  // too.
  const bool isPlayersLand = playersMap && playersMap->mapdoc == document;
  const auto prepare = [&] {  // returns the function that draws the land on another thread
    const Ground ground{0, 0, int(map->mapWidth), int(map->mapHeight), cellWidth, cellHeight, look, map->terrain()};
    const auto painting = isPlayersLand ? the<MapPictures>().getWhole() : nullptr;
    const Rect whole{0, 0, float(ground.columns * cellWidth), float(ground.rows * cellHeight)};
    // Captured by value, since draw()'s local variables may be gone when the other thread runs
    // this.
    return [ground, painting, whole] {
      auto* const land = drawGround(ground);
      if (painting) pixels::drawLand(*land, *painting, whole);
      return land;
    };
  };
  const bool isReady = !isPlayersLand || the<MapPictures>().loadWhole();
  const std::string name = text("land %s %s %s %s", document, int(look), cellWidth, cellHeight);
  // While the painting is still loading, the picture isn't requested, and plain ground fills the
  // area.
  if (!isReady || !brush.drawOnceMade(name, all, ResourceLoader::PRIORITY_UI, prepare)) brush.fill(all, plainGround(look));
}
