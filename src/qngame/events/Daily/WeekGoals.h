#pragma once
#include "core/data/config.h"
#include "qngame/events/Daily/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

struct LivenessWeekData {
  std::string_view title, condition_desc, icon_label;
  i64 id, condition, prize_active;  // prize_active: points
  std::span<const i64> prize_ids, prize_amouts;
  std::optional<i64> icon, link;
};
struct LivenessPrizeData {
  i64 id, req_active;
  std::span<const i64> prize_ids, prize_amounts;
};

/// Goals that begin anew each Monday. Most have several stages: once the prize of one is taken, the next begins. Each stage also gives
/// points, which open chests.
struct WeekGoals {
  struct Goal {
    Found<LivenessWeekData> first;  // the first stage, which also has what concerns the whole goal
    Found<LivenessWeekData> stage;  // the present stage; the last one if all were taken
    i64 done = 0;
    Claim claim{};
    bool operator==(const Goal&) const = default;
    bool isSame(const Goal& o) const { return first == o.first; }
  };
  struct Chest {
    Found<LivenessPrizeData> row;
    Claim claim{};
    bool operator==(const Chest&) const = default;
  };
  std::vector<Goal> goals;
  i64 points = 0;
  std::vector<Chest> chests;

  explicit WeekGoals(const PlayerFacts& who);
  bool hasPrize() const;
  bool operator==(const WeekGoals&) const = default;

  static List counted();                                 // the ids of the goals that the game can count
  static i64 countOf(const PlayerFacts& who, i64 goal);  // since the player's first day
  static i64 mondayOf(double moment);                    // the date of that week's Monday
};
