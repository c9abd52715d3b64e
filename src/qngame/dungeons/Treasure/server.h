#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"
#include "qngame/dungeons/Treasure/Treasure.h"

/// Where treasure maps have led the player: to a field and, after the dig, perhaps to a vault. The vault keeps its boxes until the player
/// leaves, even if they open the next map there.
struct Digging {
  i64 item_type = 0, map = 0;  // the open map, and the field that it names
  MapCell cell{};
  i64 vault = 0;              // the kind of map that has led to a vault; 0: none
  std::vector<bool> taken{};  // which of its boxes are open; empty until the player has entered
  i64 dug = 0;                // the field where they have dug, until they go elsewhere: it isn't where they hunt
};
inline Found<TreasureMapData> treasureMapOf(Session& s, i64 item_type) { return treasureMap(item_type, s.server.calendar.openDay); }
