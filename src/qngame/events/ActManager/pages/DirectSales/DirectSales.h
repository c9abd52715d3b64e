#pragma once
#include "qngame/events/ActManager/Act.h"

/// Packs that are sold for money. Each can be bought a few times a day or, if the page's row in ActHallData has a key, during the whole
/// act.
struct DirectSales {
  struct Conf {
    i64 id;
    List item_types, item_nums;
    i64 count, rmb, chargeIndex;
    std::optional<std::string> title;  // absent if a picture shows the title
  };
  struct Pack {
    const Conf* conf;
    i64 left, key;  // left: how often the player can still buy it; key: the number that counts purchases
    bool operator==(const Pack&) const = default;
  };
  std::vector<Pack> packs;

  explicit DirectSales(const Act& act) {
    // The number of today: days since the server's opening or, after a merge, 1000 for each merge and the days since the last one.
    const i64 merges = act.player->calendar().mergeCount;
    const i64 today = merges ? merges * 1000 + act.player->mergeDay() : act.player->openDay();
    const i64 firstKey = act.keys.empty() ? today * 100 : act.keys[0];
    for (auto& conf : act.table<Conf>("awards", "x_cfg")) {
      const i64 key = firstKey + conf.chargeIndex;
      packs.push_back({&conf, std::max<i64>(0, conf.count - act.number(key)), key});
    }
  }
  bool isRed(const Act& act) const {
    return !act.seen && std::ranges::any_of(packs, [](auto& pack) { return pack.left > 0; });
  }
  bool operator==(const DirectSales&) const = default;
};
