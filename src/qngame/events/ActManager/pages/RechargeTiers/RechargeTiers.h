#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for the total of a player's payments, in yuan or in diamonds. Each page has its own names for what its table says.
struct RechargeTiers {
  static bool countsDiamonds(const Act& act) { return act.view == "ActSubType_56" || act.view == "ActTypeLJCZ"; }
  struct Conf {
    static constexpr Also also[] = {{"id", "index"}, {"req_rmb", "charge"}, {"req_rmb", "req_num"}, {"items", "award"}};
    i64 id, req_rmb;
    std::optional<std::vector<Goods>> items;
    std::optional<List> prize_item, prize_num;  // the same as two lists
    std::vector<Goods> goods() const { return items ? *items : goodsIn(prize_item.value_or(List()), prize_num.value_or(List())); }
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
    for (auto& conf : act.table<Conf>("prize_cfg", "x_total_charge", "awardConf", "list")) {
      const i64 operation = conf.id;
      const i64 flag = conf.id;
      tiers.push_back({act.prize(operation, paid >= conf.req_rmb, conf.goods(), act.keys[Taken], flag), conf.req_rmb});
    }
  }
  const auto& deals() const { return tiers; }
  bool operator==(const RechargeTiers&) const = default;
};
