#include "qngame/shared/world/Fields.h"

#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/MainTown.h"

namespace {
struct MetempsychosisData {
  i64 req_level;
};
}  // namespace

/// Monsters from the level of the next turn on are made for who has taken it: before, he would lie there half the night.
Found<HuntingField> fieldForLevel(i64 level, i64 turns) {
  if (const auto next = table<MetempsychosisData>().find(turns + 1)) level = std::min(level, next->req_level - 1);
  Found<HuntingField> best;
  for (auto& way : table<HuntingField>("NpcTeleport").all())
    if (way.mapid != mainTown && (!best || way.level_req <= level)) best = Found<HuntingField>(&way);
  return best;
}
Found<HuntingField> myField() { return fieldForLevel(the<MainPlayData>().level, the<MainPlayData>().metemLevel); }
bool isOutgrown(i64 map) {
  const auto& fields = table<HuntingField>("NpcTeleport").all();
  const auto field = std::ranges::find(fields, map, &HuntingField::mapid);
  return map != mainTown && field != fields.end() && field->level_req < myField()->level_req;
}
