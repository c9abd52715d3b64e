#pragma once
#include "qngame/shared/world/WorldData.h"

/// Events and dungeons are maps that one leaves by their own exit: nobody teleports away from there.
inline bool isActivityMap(i64 map) {
  constexpr i64 MAPFLAG_ACTIVITY = 1;
  const auto scene = getScene(map);
  return scene && (scene->flag & MAPFLAG_ACTIVITY);
}
constexpr bool isAcrossServers(i64 map) { return map > 2000; }
namespace s2c {
/// How the fight on such a map stands. Without an end there is none.
struct fight_state {
  i64 foes = 0, left = 0;   // of them
  i64 score = 0, rank = 0;  // the player's, where all fight against all
  i64 until = 0;            // when its time is up
  bool operator==(const fight_state&) const = default;
};
}  // namespace s2c
namespace c2s {
struct leave_map {};  // back to where the player came from
}  // namespace c2s
