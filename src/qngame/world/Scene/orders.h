#pragma once
#include "core/ask/ask.h"

// clang-format off
/// What the player's character does on its own. Other features order it here; auto-battle carries it out.
enum AIStata : int {
  AI_STATA_NONE,
  AI_STATA_KILLLMONSTER,     // fights what is in view and picks up what it drops
  AI_STATA_KILLLTARGET,      // fights one enemy
  AI_STATA_TASK,
  AI_STATA_CAIJI,            // gathers
  AI_STATA_ALL_MAP_HUNTER,   // tours the map for monsters
  AI_STATA_GET_DROP,
};
// clang-format on
constexpr bool isHunt(AIStata state) { return state == AI_STATA_KILLLMONSTER || state == AI_STATA_ALL_MAP_HUNTER; }
constexpr double unattended = 600;    // seconds without a touch: by then the player has put the game aside
constexpr double timeToSetOut = 0.2;  // seconds on a new map before the character acts by itself: a walk that led there goes on by then

namespace Event {
struct PlayerLeads {};  // the player decides where to go, which ends whatever the character does on its own
struct AIStateChange {
  AIStata state = AI_STATA_NONE;
};
}  // namespace Event
namespace Ask {
struct setAIState {  // from now on the character does this on its own; AI_STATA_NONE: nothing
  using Answer = void;
  AIStata state = AI_STATA_NONE;
  i64 targetId = 0, task_id = 0;
  std::optional<AIStata> then;  // what to do once the target has fallen; without it, what the map asks for
};
struct getAIState {
  using Answer = AIStata;
};
struct getHunt {  // the hunt that goes on after what the character does now; AI_STATA_NONE: none
  using Answer = AIStata;
};
struct checkIsTargetMonster {  // whether a goal of the lord road asks for this monster
  using Answer = bool;
  i64 monster = 0;
};
}  // namespace Ask
