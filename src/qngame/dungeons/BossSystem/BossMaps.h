#pragma once
#include "core/data/config.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/shared/world/WorldData.h"

/// A map with bosses: from when on it is offered, and what entering asks. Personal and high-drop bosses have tables of their own with the
/// same columns.
struct BossMapData {
  i64 mapId, type;
  i64 req_level, req_data, min_condition, max_condition;  // what they count depends on the kind (BossEntry.cpp)
  i64 req_privilege, req_vip;                             // req_privilege: 1 the week card, 2 the month card
  i64 req_itemtype, req_itemtype_num, req_num;            // the scroll that it takes, and how many; personal bosses use req_num
  i64 req_money;                                          // yuanbao
  i64 spend_type, spend_num;                              // spend_type: 1 challenge tokens, 4 stamina
  i64 req_start_days, max_day_limit, req_merge_days, req_merge_times, max_open;
  i64 suoyin_id, monster_id;  // its groups of bosses, or its only boss
  i64 total_times;            // how often a day the player may enter
  i64 is_reward_map, active_teleport_id;
  std::span<const i64> owner_prize_types, owner_prize_nums, shared_prize_types, shared_prize_nums;

  BossType kind() const { return BossType(type); }
  i64 scrolls() const { return req_num ? req_num : req_itemtype_num; }
};
struct BossGroupData {
  i64 suoyin_id, monster_level;
  std::span<const i64> monster_id;
};
/// Recommended bosses. Rows with the same id are one boss on several maps.
struct TuijianbossData {
  i64 id, type, map_id;  // type: 1 level bosses; overlords: 2 of equipment, 3 of the zodiac, 4 of artifacts
  std::span<const i64> monster_id, drop_show;
};

/// A function that takes a BossMap can be called with the map's number or with its row.
class BossMap : public Found<BossMapData> {
 public:
  BossMap(i64 mapId);
  BossMap(const BossMapData& row) : Found(&row) {}
  BossMap(Found<BossMapData> row) : Found(row) {}
};

Found<BossMapData> getMapDataByMapId(i64 mapId);
inline Found<BossMapData> getMapDataByBossId(i64 boss) { return getMapDataByMapId(getMapIdByBossId(boss)); }
using BossMaps = std::vector<Found<BossMapData>>;
BossMaps getHighBossData();                        // high-drop maps that the server is old enough for
BossMaps getBossMapConfig(BossType kind);          // all maps of a kind, also closed ones
BossMaps getBossMapDataByBossType(BossType kind);  // those of them that are open on this server now
std::string closedText(BossType kind);             // why none of them is open
bool isBossField(i64 mapId);                       // free, and with ordinary monsters, too: players hunt there as in any field
i64 floorOfAbyss(i64 mapId);                       // from 1; also its bit in GUARDS_BEATEN

std::span<const BossGroupData> getBossGroupDataById(i64 suoyin_id);
List getBossByMapId(const BossMap& map);  // from the ordinary ones to the top boss
inline std::string getBossFrontNameByName(i64 level) { return BossSystemConst::BOSS_NAME(level); }
