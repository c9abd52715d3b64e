#pragma once
#include "core/data/config.h"

struct LevelExpData {
  i64 exp;
};
/// How much experience leads from that level to the next one; 0: there is no next one.
inline i64 expToNextLevel(i64 level) {
  const auto row = table<LevelExpData>().find(level);
  return row ? row->exp : 0;
}
/// How much experience a hero can take in: enough to reach the player's level, and the next one as soon as the player has it.
inline i64 expRoomOfHero(i64 level, i64 exp, i64 levelOfPlayer) {
  i64 room = expToNextLevel(levelOfPlayer) - exp;
  for (; level < levelOfPlayer; ++level) room += expToNextLevel(level);
  return room;
}
