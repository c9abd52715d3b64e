#pragma once
#include "core/data/config.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/shared/world/WorldData.h"

/// A map with bosses: from when it is offered, and what entering asks. Personal and high-drop bosses have tables of their own with the
/// same columns.
struct BossMapData {
  i64 mapId, type;
  i64 req_level, req_data, min_condition, max_condition;  // measured as the kind says
  i64 req_privilege, req_vip;                             // 1 the week card, 2 the month card
  i64 req_itemtype, req_itemtype_num, req_num;            // scrolls; personal bosses say req_num
  i64 req_money;                                          // yuanbao
  i64 spend_type, spend_num;                              // 1 challenge tokens, 4 stamina
  i64 req_start_days, max_day_limit, req_merge_days, req_merge_times, max_open;
  i64 suoyin_id, monster_id;  // its groups of bosses, or its one boss
  i64 total_times;            // a day
  i64 is_reward_map, active_teleport_id;
  std::span<const i64> owner_prize_types, owner_prize_nums, shared_prize_types, shared_prize_nums;

  BossType kind() const { return BossType(type); }
  i64 scrolls() const { return req_num ? req_num : req_itemtype_num; }
};
struct BossGroupData {
  i64 suoyin_id, monster_level;
  std::span<const i64> monster_id;
};
/// Recommended bosses: the rows of a number are one boss and the maps where it stands.
struct TuijianbossData {
  i64 id, type, map_id;  // 1 level bosses; overlords: 2 of equipment, 3 of the zodiac, 4 of artifacts
  std::span<const i64> monster_id, drop_show;
};

/// Wherever a boss map is wanted, its number does as well as its row.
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
BossMaps getBossMapConfig(BossType kind);          // all of a kind, by map
BossMaps getBossMapDataByBossType(BossType kind);  // those that this server lists now
std::string closedText(BossType kind);             // why it lists none of them
bool isBossField(i64 mapId);                       // free, with others beside its bosses: one hunts there as in any field
i64 floorOfAbyss(i64 mapId);                       // from 1, as the marks of its owners go

std::span<const BossGroupData> getBossGroupDataById(i64 suoyin_id);
List getBossByMapId(const BossMap& map);  // from the ordinary ones to the top boss
inline std::string getBossFrontNameByName(i64 level) { return BossSystemConst::BOSS_NAME(level); }
