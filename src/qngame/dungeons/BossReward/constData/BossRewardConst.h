#pragma once
#include "qngame/shared/common/Item.h"

/// The prices and the rewards of bounties, tasks to kill certain bosses.
namespace BossRewardConst {
constexpr i64 PUBLIC_BOSS_TYPE = 99;  // the kind of tasks whose bosses are listed on every bounty map
constexpr i64 BOSS_REWARD_DAY_TIMES = 5, BOSS_REWARD_FREE_FRESH_TIMES = 3;
constexpr i64 BOSS_REWARD_FRESH_COST = 20, QUICK_FINISH_COST_YB = 100;  // diamonds

i64 currentStage();                                  // the stage of rewards, from 0; it rises with the server's age
std::vector<Item> X_PRIZE_CFG(i64 star, i64 stage);  // the star prize, up to four items
struct ExtraPrize {
  i64 req_star;
  std::vector<Item> award;
};
const ExtraPrize& X_EXTRA_PRIZE();
}  // namespace BossRewardConst
