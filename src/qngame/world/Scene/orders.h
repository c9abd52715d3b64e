#pragma once
#include "core/ask/ask.h"

// clang-format off
/// States of auto-battle, in which the player's character acts on its own. Other features set them here, and auto-battle carries them out.
enum AIStata : int {
  AI_STATA_NONE,
  AI_STATA_KILLLMONSTER,    // fights enemies in view and picks up their drops
  AI_STATA_KILLLTARGET,     // fights one enemy
  AI_STATA_TASK,            // works on a task
  AI_STATA_CAIJI,           // gathers things such as herbs
  AI_STATA_ALL_MAP_HUNTER,  // hunts over the whole map
  AI_STATA_GET_DROP,        // picks up drops and digs corpses until nothing is left
};
// clang-format on
constexpr bool isHunt(AIStata state) { return state == AI_STATA_KILLLMONSTER || state == AI_STATA_ALL_MAP_HUNTER; }
constexpr double unattended = 600;  // seconds without a touch after which the player counts as absent
// seconds that the character waits on a new map before it fights by itself, so that a walk that led there can first continue
constexpr double timeToSetOut = 0.2;

namespace Event {
struct PlayerLeads {};  // the player decides where to go, which ends all that the character does on its own
struct AIStateChange {
  AIStata state = AI_STATA_NONE;
};
}  // namespace Event
namespace Ask {
struct setAIState {  // sets the state of auto-battle; AI_STATA_NONE: the character does nothing on its own
  using Answer = void;
  AIStata state = AI_STATA_NONE;
  i64 targetId = 0, task_id = 0;
  std::optional<AIStata> then;  // the state after this fight or this loot; without a value, what the map asks for
};
struct getAIState {
  using Answer = AIStata;
};
struct getHunt {  // the hunt that continues after the character's present state; AI_STATA_NONE: none
  using Answer = AIStata;
};
struct checkIsTargetMonster {  // whether a task of the lord road asks for this monster
  using Answer = bool;
  i64 monster = 0;
};
}  // namespace Ask
