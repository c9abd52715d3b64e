#include "qngame/shared/world/Fields.h"

#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct MetempsychosisData {
  i64 req_level;
};
struct FieldStone {
  i64 npc_id;
};
/// Whether players hunt on that map. The teleporter also leads to towns, where ai_type is 0, and to events and lands of bosses, which have
/// a flag.
bool isHuntedOn(i64 map) {
  const auto land = getScene(map);
  return land && land->ai_type && !land->flag;
}
}  // namespace

/// From the level of the next turn of reincarnation on, monsters are made for players who have taken it: others would die there again and
/// again.
Found<HuntingField> fieldForLevel(i64 level, i64 turns) {
  protect("turns", [&] {
    if (const auto next = table<MetempsychosisData>().find(turns + 1)) level = std::min(level, next->req_level - 1);
  });
  Found<HuntingField> best;
  for (auto& field : table<HuntingField>("NpcTeleport").all()) {
    if (!isHuntedOn(field.mapid)) continue;
    const bool isBetter = !best || (field.level_req <= level && field.level_req > best->level_req);
    if (isBetter) best = Found<HuntingField>(&field);
  }
  return best;
}
Found<HuntingField> myField() { return fieldForLevel(the<MainPlayData>().level, the<MainPlayData>().metemLevel); }
bool leadsToField(i64 npc) { return bool(table<FieldStone>("FieldNpcData").find(npc)); }
bool isInhabited(i64 map) { return !table<BossPosition>().group(map).empty(); }
bool isOutgrown(i64 map) {
  const auto& fields = table<HuntingField>("NpcTeleport").all();
  const auto field = std::ranges::find(fields, map, &HuntingField::mapid);
  return isHuntedOn(map) && field != fields.end() && field->level_req < myField()->level_req;
}
