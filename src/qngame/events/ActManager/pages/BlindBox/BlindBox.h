#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/events/ActManager/messages.h"

constexpr RequestNumber prizeOfBox{"prize_index", 2};

/// Players can open a few boxes a day, and see the contents before paying. They also get prizes for gaining enough of a certain item that
/// day.
struct BlindBox {
  struct Target {
    i64 index, req_value;
    std::vector<Goods> items;
  };
  struct Day {
    List req_calc_itemtype;  // only one
    i64 item() const { return valueAt(req_calc_itemtype, 0); }
    std::vector<Target> list;
  };
  struct Row : Deal {
    i64 needs = 0;
    bool operator==(const Row&) const = default;
  };
  enum Places { Bought, Counted, Taken };  // in act.keys: today's bought boxes, gained items and taken prizes
  enum Press : int { Open = 1, Renew, Buy };
  static constexpr i64 prizesFrom = 100;  // operation prizesFrom + n takes prize n; lower ones are a Press
  s2c::cz_blind_box_info box;
  const Day* today = nullptr;  // null on a day without prizes
  i64 left;                    // how many boxes the player can still buy today
  i64 gainedItems;             // how many of today's item the player has gained
  i64 gold, diamonds;
  std::vector<Row> rows;

  explicit BlindBox(const Act& act)
      : box(act.player->told<s2c::cz_blind_box_info>()),
        left(std::max<i64>(0, act["total_times"].number() - act.number(act.keys[Bought]))),
        gainedItems(act.number(act.keys[Counted])),
        gold(act.player->owned(YuanBao)),
        diamonds(act.player->owned(Diamond)) {
    const auto& days = act.table<Day>("x_blind_daily_cfg");
    if (!hasPlace(days, act.day())) return;
    today = &nth(days, act.day());
    for (auto& target : today->list)
      rows.push_back({act.prize(prizesFrom + target.index, gainedItems >= target.req_value, target.items, act.keys[Taken], target.index),
                      target.req_value});
  }
  const auto& deals() const { return rows; }
  bool isOpened() const { return !box.item_types.empty(); }
  Can canOpen() const { return left ? Can() : "盲盒数量不足"; }
  bool isRed(const Act& act) const { return (left && !act.seen) || std::ranges::any_of(rows, isReady); }
  bool operator==(const BlindBox&) const = default;
};
