#pragma once
#include "qngame/events/ActManager/Act.h"

/// Materials of a festival are turned into prizes, each so many times. Where a last prize waits, a picture lights up for each row that is
/// used up, and all pictures together bring it.
struct FestivalExchange {
  struct Conf {
    std::vector<Goods> items, cost_items;
    i64 req_gold;  // how many times
  };
  struct Row : Deal {
    i64 limit = 0, left = 0;
    List owned{};  // of each material
    bool isAffordable() const {
      return std::ranges::equal(owned, cost, [](i64 have, auto& material) { return have >= material.num; });
    }
    bool operator==(const Row&) const = default;
  };
  enum Keys { LastTaken = 101 };  // below it: how often each row has been used
  static constexpr i64 last = 0;
  std::vector<Row> rows;
  Deal lastPrize;  // without goods where there is none

  explicit FestivalExchange(const Act& act);
  std::vector<Deal> deals() const;
  i64 lit() const {
    return std::ranges::count_if(rows, [](auto& row) { return row.left <= 0; });
  }
  bool isRed(const Act&) const { return std::ranges::any_of(rows, isReady) || isReady(lastPrize); }
  bool operator==(const FestivalExchange&) const = default;
};
