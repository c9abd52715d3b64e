#pragma once
#include "qngame/events/ActManager/Act.h"

/// The shop of a trial, where players pay with the trial's tokens. Rare goods are offered one after the other, one each day.
struct TrialExchange {
  struct Conf {
    i64 id, sort, count;
    List req_items, req_nums;
    std::vector<Goods> award;
    std::optional<i64> rumor;  // present only for rare goods
  };
  struct Stage {
    i64 itemtype, BottomData_id;
    std::vector<Conf> list;
  };
  struct Ware : Deal {
    const Conf* conf = nullptr;
    i64 left = 0, owned = 0;
    bool isAffordable() const { return owned >= cost.front().num; }
    bool operator==(const Ware&) const = default;
  };
  const Stage* stage;
  std::vector<Ware> wares;  // sold-out wares come last
  i64 tokens;
  i64 level;  // the player's level; the page lists places with tokens, which open at certain levels

  explicit TrialExchange(const Act& act);
  const auto& deals() const { return wares; }
  bool isOpen(const Act&) const { return !wares.empty(); }
  bool operator==(const TrialExchange&) const = default;
};
