#include "qngame/world/Scene/view/MapGround.h"

#include "platform/draw/pixels.h"
#include "platform/draw/tiles.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/screen.h"
#include "qngame/world/Scene/MapPictures.h"

namespace {
constexpr int pieceCells = 8;  // cells along each side of a piece of the ground
constexpr int beyond = 3;      // how many pieces are drawn beyond the map's edge, which can be seen when a popup moves the map aside

/// The canvas's scale as a whole number, for the names of pictures that are made at this scale.
int scaleInNames() { return int(32 * the<Screen>().getCanvas().getScale()); }
}  // namespace

GroundLook groundOf(std::string_view name) {
  struct Word {
    std::string_view word;
    GroundLook look;
  };
  using enum GroundLook;
  // the first of these words that the name contains decides
  static constexpr Word words[] = {{"树海", Forest}, {"藤海", Forest}, {"林", Forest},   {"珊瑚", Sand},   {"雪", Snow},   {"霜", Snow},
                                   {"冰", Snow},     {"寒", Snow},     {"沙", Sand},     {"砂", Sand},     {"海", Sand},   {"滩", Sand},
                                   {"湾", Sand},     {"火", Ashes},    {"焰", Ashes},    {"烬", Ashes},    {"熔", Ashes},  {"焦", Ashes},
                                   {"血", Ashes},    {"魔", Ashes},    {"枯木", Ashes},  {"龙城", Siege},  {"城", Town},   {"殿", Stone},
                                   {"塔", Stone},    {"墓", Stone},    {"狱", Stone},    {"窖", Stone},    {"牢", Stone},  {"寺", Stone},
                                   {"关", Stone},    {"门", Stone},    {"坛", Stone},    {"台", Stone},    {"桥", Stone},  {"俑", Stone},
                                   {"荒", Earth},    {"骨", Ashes},    {"草", Meadow},   {"村", Meadow},   {"野", Meadow}, {"谷", Meadow},
                                   {"树", Meadow},   {"原", Meadow},   {"领地", Meadow}, {"营地", Meadow}, {"沼", Forest}, {"泽", Forest},
                                   {"潭", Forest},   {"岭", Forest},   {"峰", Snow},     {"顶", Snow}};
  for (auto& w : words)
    if (name.find(w.word) != name.npos) return w.look;
  return Earth;
}

MapGround::MapGround(const MapConfigData& map, const MapData& scene) : map(map), look(groundOf(scene.name)), document(scene.mapdoc) {}

bool MapGround::draw(Brush& brush) const {
  bool isComplete = true;
  const float width = float(map.mapWidth * map.tileWidth);
  const float height = float(map.mapHeight * map.tileHeight);
  const float wide = float(pieceCells * map.tileWidth);
  const float tall = float(pieceCells * map.tileHeight);
  // the pieces of the map itself, without the ground beyond it
  const int rows = int(std::ceil(height / tall));
  const int columns = int(std::ceil(width / wide));
  for (const bool isOnScreen : {true, false})  // the ground beyond the screen is drawn second, before the player comes there
    for (int row = -beyond; row < rows + beyond; ++row)
      for (int column = -beyond; column < columns + beyond; ++column) {
        const Rect at{float(column) * wide, float(row) * tall, wide, tall};
        if (brush.sees(at) != isOnScreen || !brush.sees(at.grown(wide))) continue;
        const bool isDrawn = drawPiece(brush, column, row, at);
        if (isOnScreen && !isDrawn) isComplete = false;
      }
  return isComplete;
}
Ground MapGround::groundAt(int left, int top, int columns, int rows) const {
  return {.left = left,
          .top = top,
          .columns = columns,
          .rows = rows,
          .cellWidth = int(map.tileWidth),
          .cellHeight = int(map.tileHeight),
          .look = look,
          .at = map.terrain(),
          .pictures = the<Tiles>().pictures(),
          .scale = the<Screen>().getCanvas().getScale()};
}
/// Draws a piece of the ground. Maps with the same document and look share their pieces.
bool MapGround::drawPiece(Brush& brush, int column, int row, Rect at) const {
  const float scale = the<Screen>().getCanvas().getScale();
  const auto prepare = [&] {  // returns the function that draws the piece on another thread
    const Ground ground = groundAt(column * pieceCells, row * pieceCells, pieceCells, pieceCells);
    const float width = float(map.mapWidth * map.tileWidth);
    const float height = float(map.mapHeight * map.tileHeight);
    const Rect land{-at.x * scale, -at.y * scale, width * scale, height * scale};
    return [ground, land, painting = the<MapPictures>().getWhole()] {
      auto* const piece = drawGround(ground);
      if (painting) pixels::drawLand(*piece, *painting, land);
      return piece;
    };
  };
  const std::string name = text("ground %s %s %s %s %s", document, int(look), column, row, scaleInNames());
  const auto priority = brush.sees(at) ? ResourceLoader::PRIORITY_MAP : ResourceLoader::PRIORITY_AHEAD;
  const bool arePicturesReady = the<Tiles>().areReady() && the<MapPictures>().loadWhole();
  const bool isDrawn = arePicturesReady && brush.drawOnceMade(name, at, priority, prepare);
  if (!isDrawn) brush.fill(at, plainGround(look));
  return isDrawn;
}
const std::vector<TallThing>& MapGround::tallIn(int column, int row) {
  const auto [at, fresh] = talls.try_emplace({column, row});
  if (fresh) at->second = findTall(groundAt(column * pieceCells, row * pieceCells, pieceCells, pieceCells));
  return at->second;
}
/// Finds the trees and houses that stand in front of the foot and cover the place. `use` gets each of them, the covered part, and how
/// strongly it covers, so that somebody who walks out from behind appears little by little.
template <class Do> void MapGround::eachTall(Rect place, float footY, Do use) {
  const float wide = float(map.tileWidth);
  const float high = float(map.tileHeight);
  const Rect land{0, 0, float(map.mapWidth) * wide, float(map.mapHeight) * high};
  if (!the<Tiles>().areReady() || (place & land).isEmpty()) return;
  if (the<MapPictures>().coversPartOf(place)) return;  // pictures of a map have their own trees and houses
  if (const auto pictures = the<Tiles>().pictures(); pictures != shown) {
    talls.clear();
    shown = pictures;
  }
  // A tree or house can cover the place if it stands at most so many cells to its left or right, and so many below it.
  constexpr int aside = 4, below = 9;
  const auto pieceOf = [](float cells) { return int(std::floor(cells / pieceCells)); };
  const int firstColumn = pieceOf(place.x / wide - aside);
  const int lastColumn = pieceOf(place.right() / wide + aside);
  const int firstRow = pieceOf(footY / high - 1);
  const int lastRow = pieceOf(place.bottom() / high + below);
  for (int row = firstRow; row <= lastRow; ++row)
    for (int column = firstColumn; column <= lastColumn; ++column)
      for (auto& tall : tallIn(column, row)) {
        const Rect covered = Rect{tall.at.x, tall.at.y, tall.at.width, tall.at.height} & place;
        const float share = within(float(tall.root.row) + 0.5f - footY / high, 0.f, 1.f);
        if (share > 0 && !covered.isEmpty()) use(tall, covered, share);
      }
}
bool MapGround::isHidden(Rect place, float footY) {
  bool hidden = false;
  eachTall(place, footY, [&](auto&&...) { hidden = true; });
  return hidden;
}
bool MapGround::isBehindHouse(Rect place, float footY) {
  bool behind = false;
  eachTall(place, footY, [&](const TallThing& tall, auto&&...) { behind |= isHouse(tall.what); });
  return behind;
}
void MapGround::drawInFrontOf(Brush& brush, Rect place, float footY) {
  constexpr float leaves = 0.7f, walls = 0.95f;
  eachTall(place, footY, [&](const TallThing& tall, Rect covered, float share) {
    drawTall(brush, tall, covered, (isHouse(tall.what) ? walls : leaves) * share);
  });
}
/// Draws a house or a tree once more, over actors behind it. It looks exactly as it does on the ground, so that nothing else changes.
void MapGround::drawTall(Brush& brush, const TallThing& tall, Rect seen, float share) const {
  const float wide = float(map.tileWidth);
  const float high = float(map.tileHeight);
  const auto& [what, root, at] = tall;
  const int left = int(std::floor(at.x / wide));
  const int top = int(std::floor(at.y / high));
  const int right = int(std::ceil((at.x + at.width) / wide));
  const int bottom = int(std::ceil((at.y + at.height) / high));
  const auto prepare = [&] {  // returns the function that draws the house or tree on another thread
    Ground ground = groundAt(left, top, right - left, bottom - top);
    ground.only = root;
    return [ground] { return drawGround(ground); };
  };
  Brush there = brush.faded(share);
  there.clipTo(seen);
  there.drawOnceMade(text("tall %s %s %s %s %s", document, int(look), root.column, root.row, scaleInNames()),
                     {float(left) * wide, float(top) * high, float(right - left) * wide, float(bottom - top) * high},
                     ResourceLoader::PRIORITY_ROLE, std::cref(prepare));
}
void MapGround::drawWalls(Brush& brush, Colour colour) const {
  const float wide = float(map.tileWidth);
  const float tall = float(map.tileHeight);
  for (int row = 0; row < int(map.mapHeight); ++row)
    for (int column = 0; column < int(map.mapWidth); ++column)
      if (const Rect at{float(column) * wide, float(row) * tall, wide, tall}; brush.sees(at) && !map.rows.isFree(row, column))
        brush.fill(at.grown(-1), colour);
}
