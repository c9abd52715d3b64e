#pragma once
#include "base/base.h"

/// The other players of the server: a hundred, each a little weaker than the one before. Ranks, contests and wars take them from here.
struct Rival {
  i64 id, order, job, sex;
  std::string name;
  i64 level(i64 openDay) const;
  /// What rivals climb and collect grows from the server's opening to its eighteenth day.
  static constexpr i64 reachedBy(i64 openDay, i64 inTheEnd) {
    constexpr i64 days = 18;
    return inTheEnd * within(openDay, 1, days) / days;
  }
};
constexpr i64 rivals = 100;
constexpr i64 rivalIds = 2001, arenaIds = 3000;  // the ids before those of the first rival: in arenas, rivals have other ids than elsewhere
Rival rivalAt(i64 order);                        // order: from 1
std::optional<Rival> findRival(i64 id);
class GameServer;
bool isNameTaken(const GameServer& server, const std::string& name);  // whether a rival or another account's character has this name
