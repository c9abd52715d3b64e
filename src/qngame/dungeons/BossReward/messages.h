#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_BOSS_REWARD{56};

enum BountyOperation : int { BOUNTY_ACCEPT = 1, BOUNTY_FINISH, BOUNTY_CLAIM };  // BOUNTY_FINISH: finishes the task at once, for diamonds

namespace c2s {
struct boss_reward_opr_task {
  i64 operation, slot;  // operation: a BountyOperation
};
struct boss_reward_flush_task {};  // asks for new tasks
struct boss_reward_take_star_prize {};
struct boss_reward_task_teleport {};  // leads to the map of the accepted task
}  // namespace c2s
namespace Ask {
struct getBossProgress {  // whether the player has killed the wanted boss with that look (BossWanted.h); true if there is no such boss
  using Answer = bool;
  i64 look = 0;
};
}  // namespace Ask
