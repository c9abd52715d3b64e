#pragma once
#include "core/data/config.h"
#include "qngame/events/Fuli/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

struct FindResourceData {
  i64 type;
  std::string_view name;
  i64 req_level, times, req_start_days;
  std::span<const i64> req_num;  // the price in yuanbao, and in diamonds
  std::span<const i64> prize_type, prize_amount_gold, prize_amount_diamond;
  std::string_view icons;
};

/// How often the player could have done the activity on that day, and has done it. Both are 0 for those that the game doesn't have yet.
struct TimesOfDay {
  i64 possible = 0, done = 0;
};
TimesOfDay timesOfDay(const PlayerFacts& who, i64 activity);
i64 dungeonOf(i64 activity);  // the map of a material dungeon, whose name differs from the one in the table; 0: it is none

/// What the player left out yesterday, and can get back for money until midnight.
struct MissedActivities {
  struct Way {
    Money money;
    i64 price = 0;
    std::vector<Item> prize{};
    Can canPay{};
    bool operator==(const Way&) const = default;
  };
  struct Activity {
    Found<FindResourceData> row;
    i64 missed = 0;           // how often the player left it out; a payment is for all of these
    std::array<Way, 2> ways;  // for yuanbao a part of the prizes, for diamonds all
    bool operator==(const Activity&) const = default;
  };
  std::vector<Activity> all;

  explicit MissedActivities(const PlayerFacts& who);
  bool operator==(const MissedActivities&) const = default;
};
