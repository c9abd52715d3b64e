/*
 * Hands out the tiles of maps in the order of their names, and counts each map down in next() and
 * noteArrival() until an arrival completes it.
 */
#include "core/update/maptiles.h"

void MapTiles::expand(const FileEntry& map) {
  for (i64 row = 0; row < map.row; ++row)
    for (i64 column = 0; column < map.col; ++column) {
      const std::string name = text("%s/%s_%s.jpg", map.name, row, column);
      waiting[name] = {.name = name, .map = map.name, .key = tileKey(row, column)};
    }
  remaining[map.name] = map.row * map.col;
}
std::optional<MapTile> MapTiles::next() {
  while (!waiting.empty()) {
    const MapTile tile = std::move(waiting.extract(waiting.begin()).mapped());
    // If the first three of four tiles are here, this falls from 4 to 1, and the fourth is
    // returned in any case.
    i64& left = remaining[tile.map];
    const bool isLastOfMap = left <= 1;  // fetched even if it is here: only an arrival completes the map
    if (isLastOfMap || !isFetched(tile.map, tile.key)) return tile;
    --left;
  }
  return {};
}
bool MapTiles::noteArrival(const MapTile& tile) {
  markFetched(tile);
  const auto left = remaining.find(tile.map);
  // The map isn't counted any more: the tile stays marked, but completes nothing.
  if (left == remaining.end()) return false;
  --left->second;
  const bool isMapComplete = left->second <= 0;
  if (isMapComplete) remaining.erase(left);
  return isMapComplete;
}
bool MapTiles::isFetched(std::string_view map, i64 key) const {
  const auto at = fetched.find(map);
  return at != fetched.end() && at->second.contains(key);
}
