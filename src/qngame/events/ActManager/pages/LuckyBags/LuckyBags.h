#pragma once
#include "core/data/config.h"
#include "qngame/events/ActManager/Act.h"

/// Lucky bags have three qualities. Players can open a few of them a day, and turn several bags into a better one.
struct LuckyBags {
  enum Places { Opened };
  static constexpr i64 lowest = 60400001, best = 60400003;
  struct Craft {
    i64 target, material, num, times;  // times: how many better bags the player's material is enough for
    bool operator==(const Craft&) const = default;
  };
  i64 left;
  std::vector<Goods> bags;  // the player's bags, the best first
  std::vector<Craft> crafts;

  explicit LuckyBags(const Act& act) : left(std::max<i64>(0, act["max_time"].number() - act.number(act.keys[Opened]))) {
    struct ItemFormulaData {
      std::span<const i64> req_id, req_num;
    };
    for (i64 bag = best; bag >= lowest; --bag)
      if (const i64 held = act.player->owned(bag)) bags.push_back({bag, held});
    for (i64 bag = lowest + 1; bag <= best; ++bag)
      if (const auto row = table<ItemFormulaData>().find(bag)) {
        const i64 material = nth(row->req_id, 1);
        const i64 num = nth(row->req_num, 1);
        if (const i64 times = timesPaid(act.player->owned(material), num)) crafts.push_back({bag, material, num, times});
      }
  }
  Can canOpen() const { return left ? Can() : "今日开启次数不足"; }
  bool isRed(const Act& act) const { return (left && act.player->owned(best)) || !crafts.empty(); }
  bool operator==(const LuckyBags&) const = default;
};
