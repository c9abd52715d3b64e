/*
 * Takes a map's sizes from its table, then checks the ground against them before the map is kept.
 */
#include "core/resmanager.h"

#include "base/texts.h"
#include "core/config.h"
#include "platform/files.h"

static const Service<ResManager> service{Life::Run, 45};

// Joins the rows without line breaks, since isTileCanWalk() looks at y * mapWidth + x: with 10
// columns, cell (3, 2) is letter 23. A short row would shift all cells after it.
static std::string readGround(const std::string& file, const MapConfigData& map) {
  const auto content = the<Files>().read(file);
  if (!content) throw Error(text("no map %s", file));
  std::string ground;
  i64 rows = 0;
  for (auto row : split(*content, "\r\n")) {
    if (i64(row.size()) != map.mapWidth) throw Error(text("%s:%s: %s cells, not %s", file, rows + 1, row.size(), map.mapWidth));
    ground += row;
    ++rows;
  }
  if (rows != map.mapHeight) throw Error(text("%s: %s rows, not %s", file, rows, map.mapHeight));
  return ground;
}
const MapConfigData& ResManager::getMapConfigData(i64 document) {
  auto& known = maps[document];
  if (known) return *known;
  const auto& size = the<ConfigManager>().literal(text("map/%s", document));
  auto map = std::make_unique<MapConfigData>(
      MapConfigData{size["tileWidth"].number(), size["tileHeight"].number(), size["mapWidth"].number(), size["mapHeight"].number(), {}});
  // Needs the sizes set above. If it throws, `known` is still null, so no map without ground is
  // handed out.
  map->ground = readGround(text("map/%s.m", document), *map);
  known = std::move(map);
  return *known;
}
