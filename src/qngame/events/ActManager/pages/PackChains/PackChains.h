#pragma once
#include "qngame/events/ActManager/Act.h"

/// Packs in groups, with other groups for each day. The packs of a group must be bought in order, and the last one is a gift.
struct PackChains {
  struct Pack {
    static constexpr Also also[] = {{"award", "sp_award_show"}};
    i64 old_price, req_diamond;
    std::vector<Goods> award;
    std::optional<i64> req_vip, req_zzhl_type, xgNum;  // xgNum: the number of a mark on the pack
  };
  struct Day {
    i64 index, open_day;
    std::string titleName;
    std::vector<Pack> list;
  };
  struct Row : Deal {
    const Pack* conf = nullptr;
    i64 day = 0, place = 0;
    bool unlocked = false;  // whether the pack before it was bought, or it is the first of its group
    bool entitled = true;   // whether the player has the VIP level or the sponsorship that it needs
    bool gift = false;
    bool tempting = false;  // whether it flashes: a gift that can be taken, or a pack that the player can pay for and make use of
    bool operator==(const Row&) const = default;
  };
  enum Places { Bought };             // flags of bought packs: at keys[Bought] + the day's index, or at keys[Bought] itself if onlyToday
  i64 groupSize;                      // how many packs a group has
  bool onlyToday;                     // whether only today's packs are sold, one group at a time
  static constexpr i64 perDay = 100;  // operation n * perDay + m buys pack m of the day with the index n
  static const std::vector<Day>& daysOf(const Act& act);
  std::vector<const Day*> days;
  std::vector<Row> rows;
  i64 diamonds;

  explicit PackChains(const Act& act);
  const auto& deals() const { return rows; }
  bool isOpen(const Act&) const { return !rows.empty(); }  // the table may have no packs for some of the page's days
  std::vector<Row> offersOf(const Day& day) const;
  /// Whether a pack may light a badge. On the page that sells only today's packs, those of a group that isn't whole don't.
  bool mayLight(const Row& row) const { return !onlyToday || row.place <= std::ssize(rows) / groupSize * groupSize; }
  /// Whether the tab of the day has a badge. From the ninth pack on, only one whose predecessor was bought lights it.
  bool hasOffer(i64 day) const {
    constexpr i64 inTwoGroups = 8;
    bool isBoughtBefore = false;
    return std::ranges::any_of(rows, [&](auto& row) {
      if (row.day != day) return false;
      const bool isNear = onlyToday || row.place <= inTwoGroups || isBoughtBefore;
      isBoughtBefore = row.claim == Claim::Taken;
      return isNear && mayLight(row) && row.tempting;
    });
  }
  /// A gift that can be taken lights the badge. On the page that sells only today's packs, so does any other tempting pack; on the page for
  /// several days, any pack that isn't bought yet, until the player has opened the page.
  bool isRed(const Act& act) const {
    return std::ranges::any_of(rows, [&](auto& row) {
      if (onlyToday) return mayLight(row) && row.tempting;
      return (row.gift && row.tempting) || (!act.seen && row.claim != Claim::Taken);
    });
  }
  bool operator==(const PackChains&) const = default;

 private:
  Row rowOf(const Act& act, const Day& day, i64 place) const;
};
