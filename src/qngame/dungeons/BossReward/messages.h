#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_BOSS_REWARD{56};

enum BountyOperation : int { BOUNTY_ACCEPT = 1, BOUNTY_FINISH, BOUNTY_CLAIM };  // BOUNTY_FINISH: at once, for diamonds

namespace c2s {
struct boss_reward_opr_task {
  i64 operation, slot;
};
struct boss_reward_flush_task {};
struct boss_reward_take_star_prize {};
struct boss_reward_task_teleport {};  // to the accepted task's map
}  // namespace c2s
namespace Ask {
struct getBossProgress {  // whether the player has killed the wanted boss of that look; also true if no wanted boss has it
  using Answer = bool;
  i64 look = 0;
};
}  // namespace Ask
