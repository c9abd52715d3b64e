#include "core/path/mapconfigdata.h"

#include "core/path/math.h"
#include "platform/art/ground.h"

MapConfigData::MapConfigData(i64 tileWidth, i64 tileHeight, std::span<const std::string_view> ground)
    : tileWidth(tileWidth),
      tileHeight(tileHeight),
      mapWidth(ground.empty() ? 0 : i64(ground[0].size())),
      mapHeight(i64(ground.size())),
      rows(int(mapHeight), int(mapWidth)),
      columns(int(mapWidth), int(mapHeight)),
      letters(std::make_shared<std::string>()),
      groups(size_t(mapWidth * mapHeight)) {
  for (int y = 0; y < int(mapHeight); ++y) {
    const auto row = ground[size_t(y)];
    if (i64(row.size()) != mapWidth) throw Error(text("row %s has %s cells, but the first row has %s", y + 1, row.size(), mapWidth));
    *letters += row;
    for (int x = 0; x < int(mapWidth); ++x)
      if (isWalkable(Terrain(row[size_t(x)]))) {
        rows.setFree(y, x);
        columns.setFree(x, y);
      }
  }
  findGroups();
  findJumps();
}
std::function<Terrain(int column, int row)> MapConfigData::terrain() const {
  return [cells = letters, right = int(mapWidth), bottom = int(mapHeight)](int x, int y) {
    const int column = std::clamp(x, 0, right - 1);
    const int row = std::clamp(y, 0, bottom - 1);
    const auto terrain = Terrain((*cells)[size_t(row * right + column)]);
    return (column == x && row == y) || terrain == Terrain::Water ? terrain : Terrain::Wild;  // beyond the map only water goes on
  };
}

void MapConfigData::findGroups() {
  int count = 0;
  for (i64 y = 0; y < mapHeight; ++y)
    for (i64 x = 0; x < mapWidth; ++x)
      if (needsGroup({x, y})) fillGroup(++count, {x, y});
  jumps.resize(size_t(count + 1));
}
/// Puts the cell into the group, and all cells that one can reach from it on foot.
void MapConfigData::fillGroup(int group, MapCell start) {
  std::vector<MapCell> added;  // whose neighbours weren't looked at yet
  const auto add = [&](MapCell c) {
    groups[size_t(c.y * mapWidth + c.x)] = group;
    added.push_back(c);
  };
  add(start);
  while (!added.empty()) {
    const MapCell c = added.back();
    added.pop_back();
    for (const MapCell beside : {MapCell{c.x - 1, c.y}, {c.x + 1, c.y}, {c.x, c.y - 1}, {c.x, c.y + 1}})
      if (needsGroup(beside)) add(beside);
  }
}

/// Jumps lead from one group straight across to another, over what is in the way. The map is divided into squares of 8x8 cells. Of all
/// jumps that begin in one square and lead to the same group, only the shortest is kept.
void MapConfigData::findJumps() {
  constexpr i64 side = 8;
  struct Way {
    int from, to;  // groups
    i64 squareX, squareY;
    auto operator<=>(const Way&) const = default;
  };
  struct Crossing {
    double length;
    MapCell from, to;
  };
  std::map<Way, Crossing> shortest;
  const auto lookAcross = [&](MapCell from, i64 dx, i64 dy) {
    MapCell to{from.x + dx, from.y + dy};
    while (isInside(to) && !getGridGroup(to)) to = {to.x + dx, to.y + dy};
    const int here = getGridGroup(from);
    const int there = getGridGroup(to);
    const double length = Math::distance(getPixelByGrid(from), getPixelByGrid(to));
    if (!there || here == there || length > BattleConsts::ROLE_JUMP_LENGTH) return;
    const Way way{here, there, from.x / side, from.y / side};
    const auto known = shortest.find(way);
    if (known == shortest.end() || length < known->second.length) shortest[way] = {length, from, to};
  };
  if (maxGroup() < 2) return;
  for (i64 y = 0; y < mapHeight; ++y)
    for (i64 x = 0; x < mapWidth; ++x)
      if (isTileCanWalk(x, y))
        for (auto [dx, dy] : {std::pair(1, 0), {0, 1}, {1, 1}, {-1, 1}}) lookAcross({x, y}, dx, dy);
  for (auto& [way, crossing] : shortest) {
    const MapPoint from = getPixelByGrid(crossing.from);
    const MapPoint to = getPixelByGrid(crossing.to);
    jumps[size_t(way.from)].push_back({.from = from, .to = to, .group = way.to});
    jumps[size_t(way.to)].push_back({.from = to, .to = from, .group = way.from});
  }
}
