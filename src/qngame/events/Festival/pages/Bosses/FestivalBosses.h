#pragma once
#include "qngame/events/ActManager/Act.h"

/// Bosses that come with a festival.
struct FestivalBosses {
  struct Boss {
    i64 monsterId, mapid, x, y;
  };
  struct Conf {
    i64 monster_type;  // the boss whose figure the page shows
    std::vector<Boss> monster_list;
  };
  const Conf* conf;
  std::vector<Goods> drops;

  explicit FestivalBosses(const Act& act)
      : conf(&literal<Conf>((*act.conf)[act.stage])), drops(literal<std::vector<Goods>>(act["items"])) {}
  bool isRed(const Act& act) const { return findLastAlive() || isQuizHour(act); }
  static bool isQuizHour(const Act& act);  // always false if the page has no evening quiz
  const Boss* findLastAlive() const;       // the last boss in the list that is alive; null if there is none
  bool operator==(const FestivalBosses&) const = default;
};
