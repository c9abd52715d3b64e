#pragma once
#include "qngame/events/ActManager/Act.h"

/// Two bosses a day, for players who have hunted for treasure often enough that day.
struct ChestBosses {
  struct Conf {
    i64 req_xun_bao_times, monster_type, map_id;
  };
  struct Boss : Deal {
    const Conf* conf = nullptr;
    bool operator==(const Boss&) const = default;
  };
  enum Places { Opened, Fought };
  i64 opened;  // how often the player has hunted for treasure today
  std::vector<Boss> bosses;

  explicit ChestBosses(const Act& act) : opened(act.number(act.keys[Opened])) {
    for (i64 n = 1; n <= 2; ++n) {
      const auto& conf = literal<Conf>((*act.conf)[n]);
      bosses.push_back({act.prize(n, opened >= conf.req_xun_bao_times, {}, act.keys[Fought], n), &conf});
    }
  }
  bool isRed(const Act&) const { return std::ranges::any_of(bosses, isReady); }
  bool operator==(const ChestBosses&) const = default;
};
