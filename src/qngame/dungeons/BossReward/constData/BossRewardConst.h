#pragma once
#include "qngame/shared/common/Item.h"

/// The prices and the rewards of bounties, tasks to kill certain bosses.
namespace BossRewardConst {
constexpr i64 PUBLIC_BOSS_TYPE = 99;             // the kind of tasks whose bosses are listed on every bounty map
constexpr i64 BOSS_REWARD_DAY_TIMES = 5;         // how many tasks a player can accept in a day
constexpr i64 BOSS_REWARD_FREE_FRESH_TIMES = 3;  // how often in a day new tasks are free
constexpr i64 mostStars = 5;                     // the most stars that a task can have
constexpr i64 BOSS_REWARD_FRESH_COST = 20;       // the price of new tasks once the free ones are used up, in diamonds
constexpr i64 QUICK_FINISH_COST_YB = 100;        // the price for finishing a task at once, in diamonds

i64 currentStage();                                  // the stage of rewards, from 0; it rises with the server's age
std::vector<Item> X_PRIZE_CFG(i64 star, i64 stage);  // the reward of a task with this many stars, up to four items
/// The star prize: what the player gets once a day for `req_star` stars from finished tasks.
struct ExtraPrize {
  i64 req_star;
  std::vector<Item> award;
};
const ExtraPrize& X_EXTRA_PRIZE();
}  // namespace BossRewardConst
