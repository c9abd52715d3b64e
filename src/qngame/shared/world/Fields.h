#pragma once
#include "core/data/value.h"

struct HuntingField {
  i64 id, mapid, level_req;  // id: the teleporter's
};
Found<HuntingField> fieldForLevel(i64 level);  // where a hunter of that level earns most
