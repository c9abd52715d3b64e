/*
 * Looks up rows of the teleport, temple and maze tables by NPC or by map, scanning each table from
 * its start.
 */
#include "qngame/world/NpcView/constData/NpcViewConst.h"

std::vector<Found<NpcTeleport>> NpcViewConst::getNpcTeleport(i64 npcId) {
  std::vector<Found<NpcTeleport>> places;
  for (auto& place : table<NpcTeleport>().all())
    if (place.npcid == npcId) places.push_back(&place);
  // Places with an equal sort keep the order of the table.
  std::ranges::stable_sort(places, {}, [](auto& place) { return place->sort; });
  return places;
}
Found<FuBenMYSDMap> NpcViewConst::getTempleFloor(i64 mapId) {
  const auto all = table<FuBenMYSDMap>().all();
  const auto floor = std::ranges::find(all, mapId, &FuBenMYSDMap::mapid);
  return floor == all.end() ? nullptr : &*floor;
}
i64 NpcViewConst::floorOfMaze(i64 mapId) {
  const auto floors = table<FuBenSYMGMap>().all();
  const auto floor = std::ranges::find(floors, mapId, &FuBenSYMGMap::mapid);
  // A floor's number is its position in the table: the third row gives 3.
  return floor == floors.end() ? 0 : floor - floors.begin() + 1;
}
