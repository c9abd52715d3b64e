#pragma once
#include "qngame/shared/world/WorldData.h"

inline bool hasMapFlag(i64 map, i64 flag) {
  const auto scene = getScene(map);
  return scene && (scene->flag & flag);
}
/// Whether an event or a dungeon is held on the map. Players leave it by its own exit: nobody teleports away.
inline bool isActivityMap(i64 map) { return hasMapFlag(map, 1); }
/// Whether bosses live on the map. Such maps have no gates: a button leads back to the city.
inline bool isBossLand(i64 map) { return hasMapFlag(map, 2); }
constexpr double timeToFall = 1.2;  // seconds in which a player is seen to fall before a window covers them
constexpr bool isAcrossServers(i64 map) { return map > 2000; }
namespace s2c {
/// How the fight on the player's map stands, in words, and when its time is up. Without words there is no such fight.
struct fight_state {
  Written words{};
  i64 until = 0;
  bool isOver = false;  // a player who leaves now loses nothing
  bool operator==(const fight_state&) const = default;
};
}  // namespace s2c
namespace c2s {
struct leave_map {};  // back to where the player came from, or from a boss land to the city
struct hunt_on {};    // back to where the player hunted, or else to their last field if bosses live there, or to the field for their level
}  // namespace c2s
