#pragma once
#include "core/data/config.h"

struct LevelExpData {
  i64 exp;
};
/// What leads from that level to the next one; 0: there is none.
inline i64 needOf(i64 level) {
  const auto row = table<LevelExpData>().find(level);
  return row ? row->exp : 0;
}
/// A hero learns until it has caught up with the player, and one level more, which it has when he rises.
inline i64 roomOfHero(i64 level, i64 exp, i64 levelOfPlayer) {
  i64 room = needOf(levelOfPlayer) - exp;
  for (; level < levelOfPlayer; ++level) room += needOf(level);
  return room;
}
