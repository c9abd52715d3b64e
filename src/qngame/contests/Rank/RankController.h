#pragma once
#include <set>

#include "core/run/controller.h"

namespace Event {
struct RankDataChange2 {
  i64 rank_type = 0;
};
struct MyRankChangge {
  i64 rank_type = 0;
};
}  // namespace Event

/// The rank lists. To add one, add its type here, and what it is sorted by to valueOf() and ownValue() in server.cpp; otherwise it is
/// sorted by level. A window shows it by a RankList. If the best players get prizes, the feature gives them in an OnDay by rankOf().
enum RankType : int { RANK_TYPE_LEVEL = 1, RANK_TYPE_COMBAT_POWER, RANK_TYPE_MONSTER_TOWER, RANK_TYPE_HEAVEN_PASS };
struct RankEntry {
  i64 order = 0;  // 0: not ranked
  i64 playerId = 0;
  Written name;
  i64 profession = 0, sex = 0, level = 0;
  i64 value = 0;   // what the list is sorted by, the highest first
  i64 value1 = 0;  // among equal values, the lowest value1 comes first
  bool isSame(const RankEntry& o) const { return playerId == o.playerId && order == o.order; }
};

namespace s2c {
struct rank_info {
  i64 rank_type;
  List orders, player_ids;
  std::vector<Written> names;
  List professions, sexes, levels, values, values1;  // values1: a second value, for ranks that have one
};
struct my_rank_info {
  i64 rank_type, order, value, value1;
};
}  // namespace s2c
namespace c2s {
struct query_rank_info {
  i64 rank_type, first, last;
};
struct query_my_rank_info {
  i64 rank_type;
};
}  // namespace c2s

/// The rank lists that the server has sent. RankDataChange2 and MyRankChangge report new ones.
class RankController : public BaseController {
 public:
  RankController();
  void reset() override;
  void userInfoReset() override;
  void reconnect() override;
  void query_rank_info(i64 rank_type, i64 first, i64 last);
  void query_my_rank_info(i64 rank_type);
  const std::vector<RankEntry>& getRankData(i64 rank_type) const;  // sorted by rank
  RankEntry getMyRankData(i64 rank_type) const;

 private:
  void rank_info(const s2c::rank_info& m);
  void my_rank_info(const s2c::my_rank_info& m);
  std::map<i64, std::vector<RankEntry>> lists;
  std::set<i64> outdated;  // types of lists that the next answer replaces as a whole
  std::map<i64, RankEntry> own;
  std::map<i64, std::pair<i64, i64>> asked;  // the first and last place that were requested, by rank_type
  std::set<i64> askedOwn;                    // each rank_type of which the player's own place was requested
};
