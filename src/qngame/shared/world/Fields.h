#pragma once
#include "core/data/value.h"

struct HuntingField {
  i64 id, mapid, level_req;  // id: the field's number for the teleporter
};
Found<HuntingField> fieldForLevel(i64 level, i64 turns);  // where a player of that level and that many turns of reincarnation earns most
Found<HuntingField> myField();
bool isOutgrown(i64 map);    // whether it is a field, and the player's level now allows a better one
bool leadsToField(i64 npc);  // whether the NPC is a stone that has the name of a land, and leads there
bool isInhabited(i64 map);   // whether monsters live on that map, even if all are dead just now
