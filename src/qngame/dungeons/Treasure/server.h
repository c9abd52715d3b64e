#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"
#include "qngame/dungeons/Treasure/Treasure.h"

/// Where treasure maps have led the player: to a field and, after the dig, perhaps to a vault. The vault keeps its boxes until the player
/// leaves, even if the player uses the next map there.
struct Digging {
  i64 item_type = 0;  // the treasure map that the player is using; 0: none
  i64 map = 0;        // the field to which it leads
  MapCell cell{};
  i64 vault = 0;              // the item type of the map that has led to a vault; 0: none
  std::vector<bool> taken{};  // which boxes of the vault are open; empty until the player has entered
  i64 dug = 0;                // the field of the last dig, until the player goes elsewhere: it doesn't count as the field where they hunt
};
inline Found<TreasureMapData> treasureMapOf(Session& s, i64 item_type) { return treasureMap(item_type, s.server.calendar.openDay); }
