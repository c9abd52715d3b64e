#pragma once
#include "base/base.h"

/// The other players of the server: a ladder of a hundred, each a little weaker than the one before. Ranks, contests and wars draw on it.
struct Rival {
  i64 id, order, job, sex, level;
  std::string name;
};
constexpr i64 rivals = 100;
Rival rivalAt(i64 order);  // from 1
std::optional<Rival> findRival(i64 id);
