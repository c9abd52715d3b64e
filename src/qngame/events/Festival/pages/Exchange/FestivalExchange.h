#pragma once
#include "qngame/events/ActManager/Act.h"

/// Exchanges a festival's materials for prizes. Each row can be used a limited number of times. On some pages, each row that is used up
/// lights a picture, and all pictures together bring a last prize.
struct FestivalExchange {
  struct Conf {
    std::vector<Goods> items, cost_items;
    i64 req_gold;  // how often the row can be used
  };
  struct Row : Deal {
    i64 limit = 0, left = 0;
    List owned{};  // how many the player has of each material
    bool isAffordable() const {
      for (size_t i = 0; i < cost.size(); ++i)
        if (owned[i] < cost[i].num) return false;
      return true;
    }
    bool operator==(const Row&) const = default;
  };
  enum Keys { LastTaken = 101 };  // lower keys count how often each row was used
  static constexpr i64 last = 0;  // the operation that takes the last prize
  std::vector<Row> rows;
  Deal lastPrize;  // without goods if the page has none

  explicit FestivalExchange(const Act& act);
  std::vector<Deal> deals() const;
  i64 usedUp() const {  // how many rows are used up, and so have lit their pictures
    return std::ranges::count_if(rows, [](auto& row) { return row.left <= 0; });
  }
  bool isRed(const Act&) const { return std::ranges::any_of(rows, isReady) || isReady(lastPrize); }
  bool operator==(const FestivalExchange&) const = default;
};
