#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for the total of a player's payments, in yuan or in diamonds.
struct RechargeTiers {
  static bool countsDiamonds(const Act& act) { return act["in_diamonds"].truth(); }
  struct Conf {
    i64 id, req_rmb;
    std::vector<Goods> items;
  };
  struct Tier : Deal {
    i64 needed = 0;
    bool operator==(const Tier&) const = default;
  };
  enum Places { Paid, Taken };  // Paid: the sum since the event began; if this key is 0, all payments ever made count
  static i64 paidFor(const Act& act) {
    if (act.keys[Paid]) return act.number(act.keys[Paid]);
    return act.player->paid(countsDiamonds(act) ? DEPOSIT_DIAMONDS : DEPOSIT_YUAN);
  }
  i64 paid;
  std::vector<Tier> tiers;

  explicit RechargeTiers(const Act& act) : paid(paidFor(act)) {
    for (auto& [id, needed, items] : act.table<Conf>("prize_cfg")) {
      const i64 operation = id;
      const i64 flag = id;
      tiers.push_back({act.prize(operation, paid >= needed, items, act.keys[Taken], flag), needed});
    }
  }
  const auto& deals() const { return tiers; }
  bool isRed(const Act& act) const { return std::ranges::any_of(tiers, isReady) && !(act["calls_once"].truth() && act.seen); }
  bool operator==(const RechargeTiers&) const = default;
};
