#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_EXP_TASK{32};
enum ExpTaskKey : int { EXP_TASK_CURRENT = 3 };  // the number of the player's demon-slaying task; 1 and 2 count what was done today

namespace c2s {
struct use_lq_magic {  // lets the artefact strike
  i64 target_id, magic_type;
};
}  // namespace c2s
namespace Ask {
struct getBountyMonsters {  // the kinds of monsters on this map that count for the accepted bounty
  using Answer = List;
};
struct isAutoPickupPetActive {
  using Answer = bool;
};
struct isInQuiz {  // whether the player is in the quiz, which is held in the town
  using Answer = bool;
};
}  // namespace Ask
