#pragma once
#include "qngame/events/ActManager/Act.h"

/// Bosses that come with a festival.
struct FestivalBosses {
  struct Boss {
    i64 monsterId, mapid, x, y;
  };
  struct Conf {
    i64 monster_type;  // the one that is shown
    std::vector<Boss> monster_list;
  };
  const Conf* conf;
  std::vector<Goods> drops;

  explicit FestivalBosses(const Act& act)
      : conf(&literal<Conf>((*act.conf)[act.stage])), drops(literal<std::vector<Goods>>(act["items"])) {}
  bool isRed(const Act& act) const { return findAlive() || isQuizHour(act); }
  static bool isQuizHour(const Act& act);  // of those that have a quiz in the evening
  const Boss* findAlive() const;           // the last of them
  bool operator==(const FestivalBosses&) const = default;
};
