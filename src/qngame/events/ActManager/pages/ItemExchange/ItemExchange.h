#pragma once
#include "qngame/events/ActManager/Act.h"

/// Exchanges items from monsters for rewards. Each exchange can be made a limited number of times.
struct ItemExchange {
  struct Conf {
    i64 id;
    std::string item_name;
    std::vector<Goods> items;
    i64 cost_itemtype, cost_num, cost_count;
  };
  struct Row : Deal {
    const Conf* conf = nullptr;
    i64 done = 0, owned = 0;
    bool isAffordable() const { return owned >= conf->cost_num; }
    bool isSoldOut() const { return done >= conf->cost_count; }
    bool operator==(const Row&) const = default;
  };
  enum Places { Exchanged };  // the number at keys[Exchanged] + id counts how often that row was used
  std::vector<Row> rows;      // rows already used come before the others; in both groups, those that the player can pay for come first

  explicit ItemExchange(const Act& act) {
    for (auto& conf : act.table<Conf>("item_cfg")) {
      const i64 key = act.keys[Exchanged] + conf.id;
      const i64 done = act.number(key);
      const i64 owned = act.player->owned(conf.cost_itemtype);
      const i64 doneThen = done + 1;  // once the player has made this exchange
      Row row{{.operation = conf.id, .goods = conf.items, .cost = {{conf.cost_itemtype, conf.cost_num}}, .key = key, .value = doneThen},
              &conf,
              done,
              owned};
      row.claim = claimOf(row.isAffordable(), row.isSoldOut());
      rows.push_back(std::move(row));
    }
    std::ranges::stable_sort(rows, {}, [](auto& row) {
      const bool isUnused = row.done == 0;
      return std::pair(isUnused, !row.isAffordable());  // false comes first: used rows, and then affordable ones
    });
  }
  const auto& deals() const { return rows; }
  bool operator==(const ItemExchange&) const = default;
};
