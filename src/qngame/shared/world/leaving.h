#pragma once
#include "qngame/shared/world/WorldData.h"

/// Events and dungeons are maps that one leaves by their own exit: nobody teleports away from there.
inline bool isActivityMap(i64 map) {
  constexpr i64 MAPFLAG_ACTIVITY = 1;
  const auto scene = getScene(map);
  return scene && (scene->flag & MAPFLAG_ACTIVITY);
}
constexpr bool isAcrossServers(i64 map) { return map > 2000; }
namespace c2s {
struct leave_map {};  // back to where the player came from
}  // namespace c2s
