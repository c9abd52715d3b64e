#pragma once
#include "qngame/shared/world/WorldData.h"

/// Events and dungeons are maps that one leaves by their own exit: nobody teleports away from there.
inline bool hasMapFlag(i64 map, i64 flag) {
  const auto scene = getScene(map);
  return scene && (scene->flag & flag);
}
inline bool isActivityMap(i64 map) { return hasMapFlag(map, 1); }
/// Boss lands have no gates: a button leads back to the city.
inline bool isBossLand(i64 map) { return hasMapFlag(map, 2); }
constexpr double timeToFall = 1.2;  // seconds in which somebody is seen to fall before a window covers him
constexpr bool isAcrossServers(i64 map) { return map > 2000; }
namespace s2c {
/// How the fight on such a map stands, in words, and when its time is up. Without words there is none.
struct fight_state {
  Written words{};
  i64 until = 0;
  bool isOver = false;  // who leaves now loses nothing
  bool operator==(const fight_state&) const = default;
};
}  // namespace s2c
namespace c2s {
struct leave_map {};  // back to where the player came from, or from a boss land to the city
struct hunt_on {};    // back to the hunt: where he was, to his field of bosses, or to that of his level
}  // namespace c2s
