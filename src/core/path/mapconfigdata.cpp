#include "core/path/mapconfigdata.h"

#include <tuple>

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
    const int column = std::clamp(x, 0, right - 1), row = std::clamp(y, 0, bottom - 1);
    const auto terrain = Terrain((*cells)[size_t(row * right + column)]);
    return (column == x && row == y) || terrain == Terrain::Water ? terrain : Terrain::Wild;  // beyond the map only water goes on
  };
}

void MapConfigData::findGroups() {
  int count = 0;
  std::vector<MapCell> next;
  const auto visit = [&](MapCell c) {
    if (!isTileCanWalk(c.x, c.y) || getGridGroup(c)) return;
    groups[size_t(c.y * mapWidth + c.x)] = count;
    next.push_back(c);
  };
  for (i64 y = 0; y < mapHeight; ++y)
    for (i64 x = 0; x < mapWidth; ++x) {
      if (!isTileCanWalk(x, y) || getGridGroup({x, y})) continue;
      ++count;
      visit({x, y});
      while (!next.empty()) {
        const MapCell c = next.back();
        next.pop_back();
        for (const MapCell beside : {MapCell{c.x - 1, c.y}, {c.x + 1, c.y}, {c.x, c.y - 1}, {c.x, c.y + 1}}) visit(beside);
      }
    }
  jumps.resize(size_t(count + 1));
}

/// Jumps lead from one group straight across to another, over what is in the way. Of several that begin side by side only the shortest is
/// kept.
void MapConfigData::findJumps() {
  constexpr i64 SideBySide = 8;
  struct Crossing {
    double length;
    MapCell from, to;
  };
  std::map<std::tuple<int, int, i64, i64>, Crossing> crossings;  // by the two groups, and the part of the map where the jump begins
  const auto lookAcross = [&](MapCell from, i64 dx, i64 dy) {
    MapCell to{from.x + dx, from.y + dy};
    while (isInside(to) && !getGridGroup(to)) to = {to.x + dx, to.y + dy};
    const int here = getGridGroup(from), there = getGridGroup(to);
    const double length = Math::distance(getPixelByGrid(from), getPixelByGrid(to));
    if (!there || here == there || length > BattleConsts::ROLE_JUMP_LENGTH) return;
    const auto [known, fresh] = crossings.try_emplace({here, there, from.x / SideBySide, from.y / SideBySide}, length, from, to);
    if (!fresh && length < known->second.length) known->second = {length, from, to};
  };
  if (maxGroup() < 2) return;
  for (i64 y = 0; y < mapHeight; ++y)
    for (i64 x = 0; x < mapWidth; ++x)
      if (isTileCanWalk(x, y))
        for (auto [dx, dy] : {std::pair(1, 0), {0, 1}, {1, 1}, {-1, 1}}) lookAcross({x, y}, dx, dy);
  for (auto& [place, crossing] : crossings) {
    const auto& [here, there, partX, partY] = place;
    const MapPoint from = getPixelByGrid(crossing.from), to = getPixelByGrid(crossing.to);
    jumps[size_t(here)].push_back({.from = from, .to = to, .group = there});
    jumps[size_t(there)].push_back({.from = to, .to = from, .group = here});
  }
}
