#pragma once
#include "core/ask/ask.h"

namespace c2s {
struct use_lq_magic {  // the artefact strikes
  i64 target_id, magic_type;
};
}  // namespace c2s
namespace Ask {
struct getBountyMonsters {  // kinds that count for the accepted bounty on this map
  using Answer = List;
};
struct isAutoPickupPetActive {
  using Answer = bool;
};
struct isInQuiz {  // whether the player is in the quiz, which is held in the town
  using Answer = bool;
};
}  // namespace Ask
