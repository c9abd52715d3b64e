#pragma once
#include "qngame/ActManager/Act.h"

/// Stalls that take an event's own items for their goods, as long as there are any.
struct FloatingMarket {
  struct Conf {
    i64 id, stock;
    std::vector<Goods> price, goods;
  };
  struct Stall : Deal {
    i64 left = 0, owned = 0;  // owned: of what it takes
    bool isAffordable() const { return owned >= cost.front().num; }
    bool operator==(const Stall&) const = default;
  };
  enum Keys { Bought };  // the number before the first stall's
  std::vector<Stall> stalls;

  explicit FloatingMarket(const Act& act) {
    for (auto& conf : act.table<Conf>("stalls")) {
      const i64 key = act.keys[Bought] + conf.id, bought = act.number(key);
      stalls.push_back({{.operation = conf.id,
                         .claim = claimOf(true, bought >= conf.stock),
                         .goods = conf.goods,
                         .cost = conf.price,
                         .key = key,
                         .value = bought + 1},
                        std::max<i64>(0, conf.stock - bought),
                        act.player->owned(conf.price.front().itemtype)});
    }
  }
  const auto& deals() const { return stalls; }
  bool isRed(const Act& act) const {
    return !act.seen && std::ranges::any_of(stalls, [](auto& stall) { return isReady(stall) && stall.isAffordable(); });
  }
  bool operator==(const FloatingMarket&) const = default;
};
