#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"
#include "qngame/dungeons/Treasure/Treasure.h"

/// Where a map has led the player: to a field, and by digging there perhaps to a vault. What is left there stays until he leaves, also
/// while he opens the next map.
struct Digging {
  i64 item_type = 0, map = 0;  // the open map, and the field that it names
  MapCell cell{};
  i64 vault = 0;              // the map that has led to one
  std::vector<bool> taken{};  // of its boxes; none before the player has entered
  i64 dug = 0;                // the field where he has dug, while he is there or in its vault: he hunts elsewhere
};
inline Found<TreasureMapData> treasureMapOf(Session& s, i64 item_type) { return treasureMap(item_type, s.server.calendar.openDay); }
