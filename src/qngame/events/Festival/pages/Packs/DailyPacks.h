#pragma once
#include "core/data/time.h"
#include "qngame/events/ActManager/Act.h"

/// One pack for each day of a festival. The packs must be bought in order.
struct DailyPacks {
  struct Conf {
    std::vector<Goods> items;
    i64 req_diamond, multi_num;  // multi_num: how many ordinary packs it is worth
  };
  struct Pack : Deal {
    const Conf* conf = nullptr;
    i64 day = 0;
    bool operator==(const Pack&) const = default;
  };
  enum Keys { Bought = 1 };
  i64 today;       // the calendar day of the festival, from 1: packs open at midnight, even if the festival began at noon
  i64 lastBought;  // the day whose pack the player has bought last; 0: none
  i64 diamonds;
  std::vector<Pack> packs;

  explicit DailyPacks(const Act& act) : today(todayOf(act)), lastBought(act.number(Bought)), diamonds(act.player->owned(Diamond)) {
    for (auto& conf : act.table<Conf>("stageConf")) {
      const i64 day = std::ssize(packs) + 1;
      packs.push_back({{.operation = day,
                        .claim = claimOf(day <= today && day == lastBought + 1, day <= lastBought),
                        .goods = conf.items,
                        .cost = {{Diamond, conf.req_diamond}},
                        .key = Bought,
                        .value = day},
                       &conf,
                       day});
    }
  }
  const auto& deals() const { return packs; }
  i64 next() const { return std::max<i64>(1, std::min({lastBought + 1, today, i64(std::ssize(packs))})); }  // the day to show first
  bool isRed(const Act&) const {
    return std::ranges::any_of(packs, [this](auto& pack) {
      const bool isForSale = pack.day > lastBought && pack.day <= today;
      return isForSale && pack.conf->req_diamond <= diamonds;
    });
  }
  bool operator==(const DailyPacks&) const = default;

 private:
  static i64 todayOf(const Act& act) {
    const i64 daysBefore = act.dayOfFestival() - act.day();  // days of the festival on which the page wasn't there yet
    return daysBefore + Time::daysBetween(act.begin, act.player->now()) + 1;
  }
};
