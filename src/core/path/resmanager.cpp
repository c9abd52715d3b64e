/*
 * Builds a map from its ground file and its table of sizes, and keeps it for later calls once both
 * agree on the number of cells.
 */
#include "core/path/resmanager.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "platform/os/files.h"

static const Service<ResManager> service{Life::Run, 45};

const MapConfigData& ResManager::getMapConfigData(i64 document) {
  // This adds a null entry for a new document; if a step below throws, it stays null and the next
  // call reads again.
  auto& known = maps[document];
  if (known) return *known;
  const auto file = text("map/%s.m", document);
  const auto content = the<Files>().read(file);
  if (!content) throw Error(text("the file %s of a map is missing", file));
  const auto& size = the<ConfigManager>().handWrittenTable(text("map/%s", document));
  std::unique_ptr<MapConfigData> map;
  // The constructor's error names only the row, so the file is put in front.
  try {
    map = std::make_unique<MapConfigData>(size["tileWidth"].number(), size["tileHeight"].number(), split(*content, "\r\n"));
  } catch (const Error& e) { throw Error(text("%s: %s", file, e.what())); }
  const i64 width = size["mapWidth"].number();
  const i64 height = size["mapHeight"].number();
  if (map->mapWidth != width || map->mapHeight != height)
    throw Error(
        text("%s has %s x %s cells, but config/map/%s.table says %s x %s", file, map->mapWidth, map->mapHeight, document, width, height));
  known = std::move(map);
  return *known;
}
