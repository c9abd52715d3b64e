/*
 * Holds rank lists and the player's own ranks, both stored by rank type. Queries return nothing
 * themselves; results are read through the getters.
 */
#pragma once
#include "core/controller.h"
#include "qngame/services/GameConsts.h"

// Values count up from 1, so RANK_TYPE_HEAVEN_PASS is 4.
enum RankType : int { RANK_TYPE_LEVEL = 1, RANK_TYPE_COMBAT_POWER, RANK_TYPE_MONSTER_TOWER, RANK_TYPE_HEAVEN_PASS };
struct RankEntry {
  i64 order = 0;  // 0: not ranked
  i64 playerId = 0;
  std::string name;
  i64 profession = 0, sex = 0, level = 0, value = 0;
};
/// Rank lists as last told.
class RankController : public BaseController {
 public:
  RankController();
  void query_rank_info(i64 rank_type, i64 first, i64 last);
  void query_my_rank_info(i64 rank_type);
  const std::vector<RankEntry>& getRankData(i64 rank_type) const;
  const RankEntry& getMyRankData(i64 rank_type) const;

 private:
  struct Handlers;
  std::map<i64, std::vector<RankEntry>> lists;
  std::map<i64, RankEntry> own;
};
