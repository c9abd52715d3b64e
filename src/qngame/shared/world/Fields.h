#pragma once
#include "core/data/value.h"

struct HuntingField {
  i64 id, mapid, level_req;  // id: the teleporter's
};
Found<HuntingField> fieldForLevel(i64 level, i64 turns);  // where a hunter who is so far earns most
Found<HuntingField> myField();
bool isOutgrown(i64 map);   // a field from which his level leads on
bool isInhabited(i64 map);  // any map, by monsters, though none may stand there just now
