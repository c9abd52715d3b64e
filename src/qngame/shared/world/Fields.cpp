#include "qngame/shared/world/Fields.h"

#include "core/data/config.h"
#include "qngame/shared/world/MainTown.h"

Found<HuntingField> fieldForLevel(i64 level) {
  Found<HuntingField> best;
  for (auto& way : table<HuntingField>("NpcTeleport").all())
    if (way.mapid != mainTown && (!best || way.level_req <= level)) best = Found<HuntingField>(&way);
  return best;
}
