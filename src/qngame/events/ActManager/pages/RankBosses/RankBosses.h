#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/common/Can.h"

/// A ladder of bosses. Some recommend a certain rank at court for the fight. Players who spend diamonds get more challenges.
struct RankBosses {
  struct Boss {
    i64 monster_type, official_level;
  };
  struct Conf {
    std::vector<Boss> list;
    i64 max_times, extra_times_diamond, extra_free_times;
  };
  static constexpr i64 map = 465;
  enum Places { Beaten, Stored };
  // Keys of MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY. madeToday: how many challenges were made; spentToday: how many diamonds were spent.
  static constexpr i64 madeToday = 1, spentToday = 2;
  const Conf* conf;
  const std::vector<std::vector<Goods>>* prizes;  // for each boss
  i64 challengesToday;                            // how many the player has made
  i64 beaten;                                     // how many bosses the player has beaten
  i64 left;                                       // how many challenges are left
  i64 diamondsToNext;                             // how many more diamonds the player must spend to get another challenge

  explicit RankBosses(const Act& act)
      : conf(&literal<Conf>(act["x_official_cfg"])),
        prizes(&act.table<std::vector<Goods>>("kill_drop_award")),
        challengesToday(act.player->numbers(MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY)[madeToday]),
        beaten(act.number(act.keys[Beaten])),
        left(act.number(act.keys[Stored]) + freeNotStored()),
        diamondsToNext(leftToSpend(conf->extra_times_diamond, act.player->numbers(MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY)[spentToday])) {}
  /// Today's free challenges, until the first fight of the day stores those that are left.
  i64 freeNotStored() const { return challengesToday ? 0 : conf->extra_free_times; }
  static i64 leftToSpend(i64 price, i64 spent) { return price ? price - spent % price : 0; }
  Can canFight(i64 place) const {  // place: from 1
    if (left <= 0) return "挑战次数不足";
    const bool isAboveLimit = challengesToday > conf->max_times;  // not >=: the event allows one challenge more than max_times
    if (isAboveLimit) return "今日挑战次数已达上限";
    return place <= beaten + 1 ? Can() : Can("请先挑战上一个BOSS");
  }
  i64 next() const { return std::min<i64>(beaten + 1, std::ssize(conf->list)); }  // after the last boss, the player can fight it again
  bool isRed(const Act&) const { return bool(canFight(next())); }
  bool operator==(const RankBosses&) const = default;
};
