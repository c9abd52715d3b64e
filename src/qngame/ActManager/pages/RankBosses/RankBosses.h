#pragma once
#include "qngame/ActManager/Act.h"

/// A ladder of bosses, each for a rank at court. Diamonds that are spent bring more challenges.
struct RankBosses {
  struct Boss {
    i64 monster_type, official_level, map_id;
    std::vector<Goods> award;
  };
  struct Conf {
    std::vector<Boss> list;
    i64 max_times, extra_times_diamond, extra_free_times;
  };
  enum Keys { Today, SpentToday, Beaten, Stored };
  const Conf* conf;
  i64 today, beaten, left, missing;  // diamonds, for one more challenge

  explicit RankBosses(const Act& act)
      : conf(&literal<Conf>(act["x_official_cfg"])),
        today(act.number(act.keys[Today])),
        beaten(act.number(act.keys[Beaten])),
        left(act.number(act.keys[Stored]) + (today ? 0 : conf->extra_free_times)),
        missing(conf->extra_times_diamond ? conf->extra_times_diamond - act.number(act.keys[SpentToday]) % conf->extra_times_diamond : 0) {}
  bool isRed(const Act&) const { return left > 0 && today <= conf->max_times && beaten < std::ssize(conf->list); }
  bool operator==(const RankBosses&) const = default;
};
