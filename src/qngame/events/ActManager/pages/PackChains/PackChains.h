#pragma once
#include "qngame/events/ActManager/Act.h"

/// Packs that must be bought one after the other. Each day has its own chain. The last pack of each group is a gift.
struct PackChains {
  struct Pack {
    i64 old_price, req_diamond;
    std::vector<Goods> award;
    std::optional<i64> req_vip, req_zzhl_type;
  };
  struct Day {
    i64 index, open_day;
    std::string titleName;
    std::vector<Pack> list;
  };
  struct Row : Deal {
    const Pack* conf = nullptr;
    i64 day = 0, place = 0;
    bool unlocked = false, entitled = true, gift = false;
    bool operator==(const Row&) const = default;
  };
  enum Places { Bought };  // flags of bought packs: at keys[Bought] + the day's index, or at keys[Bought] itself if onlyToday
  i64 group;               // the number of packs in a group
  bool onlyToday;          // whether only today's packs are sold, one group at a time
  static constexpr i64 perDay = 100;
  std::vector<const Day*> days;
  std::vector<Row> rows;
  i64 diamonds;

  explicit PackChains(const Act& act);
  const auto& deals() const { return rows; }
  std::vector<Row> offersOf(const Day& day) const;
  bool offers(const Row& row) const { return isReady(row) && (row.gift || diamonds >= row.conf->req_diamond); }
  bool hasOffer(i64 day) const {
    return std::ranges::any_of(rows, [&](auto& row) { return row.day == day && offers(row); });
  }
  bool isRed(const Act& act) const {
    return std::ranges::any_of(rows, [&](auto& row) { return offers(row) && (row.gift || onlyToday || !act.seen); });
  }
  bool operator==(const PackChains&) const = default;
};
