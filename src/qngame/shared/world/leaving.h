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
/// How the fight on such a map stands, in words, and when its time is up. Without words there is none.
struct fight_state {
  Written words{};
  i64 until = 0;
  bool operator==(const fight_state&) const = default;
};
}  // namespace s2c
namespace c2s {
struct leave_map {};  // back to where the player came from
}  // namespace c2s
