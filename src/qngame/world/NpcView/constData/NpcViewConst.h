#pragma once
#include "core/data/config.h"

/// A place on another continent, to which an NPC leads.
struct ContinentNpcData {
  i64 npc_id;
  std::string_view title_name;
  i64 lang_id, req_level;
  std::string_view mapdoc;
  i64 active_teleport_id;
};
/// A floor of the Maya temple, and the bosses that guard the way down.
struct FuBenMYSDMap {
  i64 fb_type, id, mapid, npc;  // fb_type: 1 on the player's own server, 2 across servers; id: from 1; npc: the floor's keeper, or 0
  std::span<const i64> bossId, award, amount;
  i64 req_num;  // how many scrolls the way down costs
};
/// A floor of the abyss maze, in the order of the table. entrances: x and y of each of its four portals.
struct FuBenSYMGMap {
  i64 mapid;
  std::span<const i64> entrances, award, amount;
};
/// The rules of an event.
struct ActivityRuleLanguageData {
  std::string_view desc;
};
struct NpcTeleport {
  i64 id, npcid, mapid, level_req, bind_money_req, sort;
  std::string_view des;
};

namespace NpcViewConst {
constexpr i64 SHENYI_YB = 2000, SHENYI_ZS = 100;  // the prices of the doctor in the town; SHENYI_YB: in yuanbao; SHENYI_ZS: in diamonds
constexpr i64 farDoctorsPrice = 1000000;          // the price of all other doctors, in yuanbao only
constexpr i64 doctors[] = {10403, 80002, 90008, 120002}, homeDoctor = 10403;
constexpr i64 dragonSmith = 10401, escortMaster = 10402, templeEntrance = 10337;
/// NPCs who open a window of the game, and the link to that window. They only do so if the window is open to the player.
constexpr std::pair<i64, std::string_view> services[] = {{10229, "@use,3,94"},   {10325, "@use,3,22,2"},  {10349, "@use,3,66"},
                                                         {10404, "@use,3,31,2"}, {10406, "@use,3,130,1"}, {10407, "@use,3,5"},
                                                         {10408, "@use,3,15,2"}};
constexpr i64 dragonStone = 60032101, templeScroll = 60021048;
constexpr i64 mayaTemple = 12, mayaFloors = 7;             // mayaTemple: the event's number
constexpr i64 keeperOf(i64 map) { return map * 100 + 1; }  // the NPC who leads down from this floor of the temple
constexpr i64 firstTurn = 10000;                           // the first turn of reincarnation, as ReqLevel counts it: some events ask for it
constexpr i64 abyssMaze = 70, mazeKeeper = 10338;          // abyssMaze: the event's number
constexpr i64 moneyGod = 10319, redPacketFall = 80;        // redPacketFall: the event's number
constexpr i64 passionPoints = 59, passionMap = 560;        // passionPoints: the event's number
/// The box on passionMap that multiplies the pay of the player who finds it by `times`.
constexpr i64 passionBox(i64 times) { return passionMap * 10000 + times; }
constexpr std::string_view ACTIVITY_PASSIONPOINT_COLOR(i64 times) {  // the colour of a player whose pay is multiplied by `times`
  if (times == 2) return "#3ce50e";
  return times == 3 ? "#ff8a2b" : "#fbf6a5";
}
constexpr i64 Max_YaBiaoCnt = 3;  // how many escorts a player may make in a day

inline std::span<const ContinentNpcData> CONTINENT_NPC_INFO(i64 npcId) { return table<ContinentNpcData>().group(npcId); }
std::vector<Found<NpcTeleport>> getNpcTeleport(i64 npcId);  // in the order in which the NPC offers them
Found<FuBenMYSDMap> getTempleFloor(i64 mapId);
i64 floorOfMaze(i64 mapId);  // from 1; 0: the map isn't in the abyss maze
}  // namespace NpcViewConst
