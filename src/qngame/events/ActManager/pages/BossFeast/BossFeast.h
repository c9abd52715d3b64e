#pragma once
#include "core/data/time.h"
#include "qngame/events/ActManager/Act.h"

/// The last feast whose boss has died: its day, and which one of that day it was.
struct BossFeastDeath {
  i64 day = 0, slot = 0;
};

/// A feast: a boss comes out a few times a day, each time for a while.
struct BossFeast {
  struct Conf {
    i64 monster_type, map_id, during_secs;
    std::vector<std::string> start_time;  // "120000" for noon
  };
  const Conf* conf;
  i64 slot = 0;      // which feast of the day runs, or comes next; 0: there is no other today
  double start = 0;  // when that one begins, if it is still to come
  bool dead = false;

  explicit BossFeast(const Act& act) : conf(&literal<Conf>(*act.conf)) {
    const double now = act.player->now(), midnight = Time::getZoreTime(now);
    for (size_t i = 0; i < conf->start_time.size() && !slot; ++i) {
      const double begin = midnight + Time::secondsOf(std::stoll(conf->start_time[i]));
      if (now >= begin + double(conf->during_secs)) continue;
      slot = i64(i) + 1;
      if (now < begin) start = begin;
    }
    const auto& death = act.player->told<BossFeastDeath>();
    dead = isRunning() && death.day == Time::yyyymmdd(now) && death.slot == slot;
  }
  bool isRunning() const { return slot && !start; }
  bool isRed(const Act&) const { return isRunning() && !dead; }
  bool operator==(const BossFeast&) const = default;
};
