#pragma once
#include <set>

#include "core/update/filemap.h"

/// The number of a tile within its map.
constexpr i64 tileKey(i64 row, i64 column) { return row * 1000 + column; }
/// One tile of a large map picture.
struct MapTile {
  std::string name;  // "maps/3.jpg/0_12.jpg"
  std::string map;   // the name of the whole picture
  i64 key = 0;       // by tileKey()
};

/// Knows which map tiles are still to be fetched, and which are here.
class MapTiles {
 public:
  void expand(const FileEntry& map);  // puts all tiles of a map on the list
  bool hasWaiting() const { return !waiting.empty(); }
  /// The next tile to fetch. Tiles that are here already are only counted, except the last one of a map: with its arrival the map is
  /// complete.
  std::optional<MapTile> next();
  bool noteArrival(const MapTile& tile);  // returns whether its map is complete now

  bool isFetched(std::string_view map, i64 key) const;
  void markFetched(const MapTile& tile) { fetched[tile.map].insert(tile.key); }

 private:
  std::map<std::string, MapTile> waiting;
  std::map<std::string, i64> remaining;  // how many tiles each map still lacks
  std::map<std::string, std::set<i64>, std::less<>> fetched;
};
