#pragma once
#include "core/data/time.h"
#include "qngame/events/ActManager/Act.h"

/// The day and the number of the last feast whose boss has died.
struct BossFeastDeath {
  i64 day = 0, slot = 0;
};

/// At a feast, a boss appears for a while. There are a few feasts a day.
struct BossFeast {
  struct Conf {
    i64 monster_type, during_secs;
    std::vector<std::string> start_time;  // such as "120000" for noon
  };
  static constexpr i64 map = 414;
  const Conf* conf;
  i64 slot = 0;      // the number of today's current or next feast; 0: no more feasts today
  double start = 0;  // when that feast begins, if it hasn't yet
  bool isBossDead = false;

  explicit BossFeast(const Act& act) : conf(&literal<Conf>(*act.conf)) {
    const double now = act.player->now();
    const double midnight = Time::getZoreTime(now);
    for (size_t i = 0; i < conf->start_time.size(); ++i) {
      const double begin = midnight + Time::secondsOf(std::stoll(conf->start_time[i]));
      const bool isOver = now >= begin + double(conf->during_secs);
      if (isOver) continue;
      slot = i64(i) + 1;
      if (now < begin) start = begin;
      break;
    }
    const auto& death = act.player->told<BossFeastDeath>();
    isBossDead = isRunning() && death.day == Time::yyyymmdd(now) && death.slot == slot;
  }
  bool isRunning() const { return slot && !start; }
  Can canFight() const {
    if (!isRunning()) return slot ? "当前非活动时间" : "今日已结束";
    return isBossDead ? "BOSS已被击败" : Can();
  }
  bool isRed(const Act&) const { return bool(canFight()); }
  bool operator==(const BossFeast&) const = default;
};
