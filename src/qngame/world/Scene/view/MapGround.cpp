#include "qngame/world/Scene/view/MapGround.h"

#include "platform/draw/tiles.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/screen.h"

namespace {
constexpr int pieceCells = 8;                 // a piece is a square of so many
constexpr int tallColumns = 4, tallRows = 7;  // of a picture of what is tall
}  // namespace

GroundLook groundOf(std::string_view name) {
  struct Word {
    std::string_view word;
    GroundLook look;
  };
  using enum GroundLook;
  static constexpr Word words[] = {
      {"树海", Forest}, {"藤海", Forest}, {"林", Forest}, {"珊瑚", Sand},  {"雪", Snow},   {"霜", Snow},   {"冰", Snow},   {"寒", Snow},
      {"沙", Sand},     {"砂", Sand},     {"海", Sand},   {"滩", Sand},    {"湾", Sand},   {"火", Ashes},  {"焰", Ashes},  {"烬", Ashes},
      {"熔", Ashes},    {"血", Ashes},    {"魔", Ashes},  {"枯木", Ashes}, {"城", Town},   {"殿", Stone},  {"塔", Stone},  {"墓", Stone},
      {"狱", Stone},    {"窖", Stone},    {"牢", Stone},  {"寺", Stone},   {"关", Stone},  {"门", Stone},  {"坛", Stone},  {"台", Stone},
      {"桥", Stone},    {"俑", Stone},    {"草", Meadow}, {"村", Meadow},  {"野", Meadow}, {"谷", Meadow}, {"树", Meadow}, {"原", Meadow},
      {"领地", Meadow}, {"营地", Meadow}, {"沼", Forest}, {"泽", Forest},  {"潭", Forest}, {"岭", Forest}, {"峰", Snow},   {"顶", Snow}};
  for (auto& w : words)
    if (name.find(w.word) != name.npos) return w.look;
  return Earth;
}

MapGround::MapGround(const MapConfigData& map, const MapData& scene) : map(map), look(groundOf(scene.name)), document(scene.mapdoc) {}

void MapGround::draw(Brush& brush) const {
  const float width = float(map.mapWidth * map.tileWidth), height = float(map.mapHeight * map.tileHeight);
  const float wide = float(pieceCells * map.tileWidth), tall = float(pieceCells * map.tileHeight);
  for (const bool seen : {true, false})  // what lies beyond the screen is drawn before the player comes there
    for (int row = -1; float(row - 1) * tall < height; ++row)
      for (int column = -1; float(column - 1) * wide < width; ++column) {
        const Rect at{float(column) * wide, float(row) * tall, wide, tall};
        if (brush.sees(at) == seen && brush.sees(at.grown(wide))) drawPiece(brush, column, row, at);
      }
}
Ground MapGround::groundAt(int left, int top, int columns, int rows, std::optional<int> from) const {
  const auto isFree = [cells = map.rows, right = int(map.mapWidth), bottom = int(map.mapHeight)](int x, int y) {
    return x >= 0 && y >= 0 && x < right && y < bottom && cells.isFree(y, x);
  };
  return {.left = left,
          .top = top,
          .columns = columns,
          .rows = rows,
          .cellWidth = int(map.tileWidth),
          .cellHeight = int(map.tileHeight),
          .look = look,
          .isFree = isFree,
          .pictures = the<Tiles>().pictures(),
          .scale = the<Screen>().getCanvas().getScale(),
          .from = from};
}
/// Maps of one document that sound alike share their ground.
void MapGround::drawPiece(Brush& brush, int column, int row, Rect at) const {
  const auto draw = [&] {
    return [ground = groundAt(column * pieceCells, row * pieceCells, pieceCells, pieceCells)] { return drawGround(ground); };
  };
  const float scale = the<Screen>().getCanvas().getScale();
  const std::string name = text("ground %s %s %s %s %s", document, int(look), column, row, int(32 * scale));
  const auto priority = brush.sees(at) ? ResourceLoader::PRIORITY_MAP : ResourceLoader::PRIORITY_ROLE;
  if (the<Tiles>().areComing() || !brush.later(name, at, priority, draw)) brush.fill(at, plainGround(look));
}
void MapGround::comes(Brush& brush, Rect figure, float foot) {
  if (foot != nearest) hide(brush);
  nearest = foot;
  if (!brush.sees(figure)) return;
  const float line = foot / float(map.tileHeight) + 0.5f, row = std::floor(line);  // a whole number in the middle of a cell
  hideFrom(int(row), 1 - (line - row), figure);                                    // whoever walks down comes out little by little
  if (line > row) hideFrom(int(row) + 1, 1, figure);
}
void MapGround::hideFrom(int row, float share, Rect figure) {
  constexpr int below = 2;  // so many rows of a part reach below the feet
  const int scale = int(32 * the<Screen>().getCanvas().getScale());
  const float wide = float(tallColumns * map.tileWidth), high = float(map.tileHeight);
  for (int column = int(std::floor(figure.x / wide)); float(column) * wide < figure.right(); ++column)
    for (int top = row + below - tallRows; float(top + tallRows) * high > figure.y; top -= tallRows) {
      auto& part = *talls.try_emplace({column * tallColumns, top, row, scale}).first;
      Tall& tall = part.second;
      if (tall.name.empty()) tall.name = text("tall %s %s %s %s %s %s", document, int(look), column, top, row, scale);
      if (tall.hidden.isEmpty()) hiding.push_back(&part);
      tall.hidden = tall.hidden.isEmpty() ? figure : tall.hidden | figure;
      tall.share = share;
    }
}
/// It looks as it does on the ground, so that nothing else changes there.
void MapGround::hide(Brush& brush) {
  const float wide = float(map.tileWidth), high = float(map.tileHeight);
  const bool isHere = hiding.empty() || !the<Tiles>().areComing();
  for (auto* part : hiding) {
    auto& [at, tall] = *part;
    const auto draw = [&] { return [ground = groundAt(at.left, at.top, tallColumns, tallRows, at.from)] { return drawGround(ground); }; };
    Brush there = brush.faded(tall.share);
    there.clipTo(std::exchange(tall.hidden, {}));
    const Rect place{float(at.left) * wide, float(at.top) * high, tallColumns * wide, tallRows * high};
    if (isHere) there.later(tall.name, place, ResourceLoader::PRIORITY_ROLE, std::cref(draw));
  }
  hiding.clear();
}
void MapGround::drawWalls(Brush& brush, Colour colour) const {
  const float wide = float(map.tileWidth), tall = float(map.tileHeight);
  for (int row = 0; row < int(map.mapHeight); ++row)
    for (int column = 0; column < int(map.mapWidth); ++column)
      if (const Rect at{float(column) * wide, float(row) * tall, wide, tall}; brush.sees(at) && !map.rows.isFree(row, column))
        brush.fill(at.grown(-1), colour);
}
