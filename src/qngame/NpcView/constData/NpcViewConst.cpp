/*
 * Looks up what an NPC offers; both functions return views or pointers into the config tables, not
 * copies of rows.
 */
#include "qngame/NpcView/constData/NpcViewConst.h"

std::span<const FieldNpcData> NpcViewConst::getFieldNpcData(i64 npcId) {
  const auto all = table<FieldNpcData>();
  // The id only decides between the whole table and nothing.
  return all.find(npcId) ? all.all() : std::span<const FieldNpcData>();
}
std::vector<Found<NpcTeleport>> NpcViewConst::getNpcTeleport(i64 npcId) {
  std::vector<Found<NpcTeleport>> places;
  for (auto& place : table<NpcTeleport>().all())
    if (place.npcid == npcId) places.push_back(&place);
  // Places with equal sort keep their table order.
  std::ranges::stable_sort(places, {}, [](auto& place) { return place->sort; });
  return places;
}
