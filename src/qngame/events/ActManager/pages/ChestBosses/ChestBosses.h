#pragma once
#include "qngame/events/ActManager/Act.h"

/// Two bosses a day, for players who have hunted for treasure often enough that day.
struct ChestBosses {
  struct Conf {
    i64 req_xun_bao_times, monster_type;
  };
  static constexpr i64 map = 414;
  struct Boss : Deal {
    const Conf* conf = nullptr;
    bool isOfFestival = false;
    Can canFight() const {
      if (claim == Claim::Taken) return "今日已挑战";
      return isReady(*this) ? Can() : text("今日%s%s次可挑战", isOfFestival ? "寻宝" : "开启宝箱", conf->req_xun_bao_times);
    }
    bool operator==(const Boss&) const = default;
  };
  enum Places { Opened, Fought };  // Opened: today's treasure hunts, each of which opens a chest
  i64 hunts;                       // how often the player has hunted for treasure today
  std::vector<Boss> bosses;

  explicit ChestBosses(const Act& act) : hunts(act.number(act.keys[Opened])) {
    for (i64 n = 1; n <= 2; ++n) {
      const auto& conf = literal<Conf>((*act.conf)[n]);
      const bool hasHuntedEnough = hunts >= conf.req_xun_bao_times;
      const std::vector<Goods> noGoods;  // the boss drops its loot on the ground
      const i64 operation = n;
      const i64 flag = n;
      bosses.push_back({act.prize(operation, hasHuntedEnough, noGoods, act.keys[Fought], flag), &conf, act.festival != 0});
    }
  }
  bool isRed(const Act&) const { return std::ranges::any_of(bosses, isReady); }
  bool operator==(const ChestBosses&) const = default;
};
