#pragma once
#include "core/data/config.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/shared/world/WorldData.h"

/// A map with bosses: when it opens, and what the player needs to enter. Personal and high-drop bosses have their own tables with the same
/// columns.
struct BossMapData {
  static constexpr std::string_view mayLack[] = {
      "monster_id",        "req_vip",          "req_privilege",      "total_times",      "req_num",
      "req_money",         "req_itemtype_num", "suoyin_id",          "is_reward_map",    "active_teleport_id",
      "owner_prize_types", "owner_prize_nums", "shared_prize_types", "shared_prize_nums"};
  i64 mapId, type;
  i64 req_level, req_data, min_condition, max_condition;  // the meaning depends on the kind of bosses (BossEntry.cpp)
  i64 req_privilege, req_vip;                             // req_privilege: 1 for the week card, 2 for the month card
  // req_itemtype: which scroll the player needs; req_itemtype_num: how many; for personal bosses, req_num says how many
  i64 req_itemtype, req_itemtype_num, req_num;
  i64 req_money;  // the price in yuanbao
  // spend_type: what entering uses up, 1 challenge tokens, 4 stamina. Pages also show 2 as tokens and 3 as stamina. The tables only have 4.
  i64 spend_type, spend_num;
  bool showsTokens() const { return spend_type == 1 || spend_type == 2; }
  bool showsStamina() const { return spend_type == 3 || spend_type == 4; }
  i64 req_start_days, max_day_limit, req_merge_days, req_merge_times, max_open;
  i64 suoyin_id, monster_id;  // suoyin_id: the map's groups of bosses; monster_id: the boss of a map that has only one
  i64 total_times;            // for high-drop bosses: how many challenges a player has a day
  i64 is_reward_map, active_teleport_id;
  std::span<const i64> owner_prize_types, owner_prize_nums, shared_prize_types, shared_prize_nums;

  BossType kind() const { return BossType(type); }
  i64 scrolls() const { return req_num ? req_num : req_itemtype_num; }
};
struct BossGroupData {
  i64 suoyin_id, monster_level;
  std::span<const i64> monster_id;
};
/// Recommended bosses. Rows with the same id are the same boss on several maps.
struct TuijianbossData {
  i64 id, type, map_id;  // type: 1 field bosses; 2 to 4 overlords of equipment, of the zodiac, and of artifacts
  std::span<const i64> monster_id, drop_show;
};

/// A row of BossMapData. Functions that take a BossMap can be called with the map's number or with its row.
class BossMap : public Found<BossMapData> {
 public:
  BossMap(i64 mapId);
  BossMap(const BossMapData& row) : Found(&row) {}
  BossMap(Found<BossMapData> row) : Found(row) {}
};

Found<BossMapData> getMapDataByMapId(i64 mapId);
inline Found<BossMapData> getMapDataByBossId(i64 boss) { return getMapDataByMapId(getMapIdByBossId(boss)); }
using BossMaps = std::vector<Found<BossMapData>>;
BossMaps getHighBossData();                        // the high-drop maps that are open on a server of this age
BossMaps getBossMapConfig(BossType kind);          // all maps of a kind, including closed ones; for GBBOSS the same as getHighBossData()
BossMaps getBossMapDataByBossType(BossType kind);  // the maps of a kind that are open on this server now
List getOpenMaps();                                // the numbers of all maps that are open on this server now
std::string closedText(const BossMaps& maps);      // when the first of these maps opens, if all of them are closed
std::string closedText(BossType kind);             // the same for all maps of a kind
bool isBossField(i64 mapId);  // whether players can hunt there as in any field: the way in and the bosses' loot cost nothing
i64 floorOfAbyss(i64 mapId);  // from 1; GUARDS_BEATEN has a flag for each floor

std::span<const BossGroupData> getBossGroupDataById(i64 suoyin_id);
/// The map's bosses, the weakest first and the top boss last. Only in the ancient ruins, the strongest come first.
List getBossByMapId(const BossMap& map);
inline std::string getBossFrontNameByName(i64 level) { return BossSystemConst::BOSS_NAME(level); }
