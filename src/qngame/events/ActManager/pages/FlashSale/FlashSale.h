#pragma once
#include "qngame/events/ActManager/Act.h"

/// Cheap goods, each of which can be bought once. Players who spend enough on them get extra prizes, one after the other.
struct FlashSale {
  struct Conf {
    i64 itemtype, num, price, req_diamond;
  };
  struct Extra {
    i64 req_cost_diamond;
    std::vector<Goods> award;
  };
  struct Slot : Deal {
    const Conf* conf = nullptr;
    bool operator==(const Slot&) const = default;
  };
  enum Places { Spent, ExtrasTaken, Bought, Slots };  // the number at keys[Slots] + n says what slot n sells
  static constexpr i64 size = 12;
  std::vector<Slot> slots;
  i64 spent, diamonds;
  const Extra* extra = nullptr;  // the next extra prize; if all are taken, the last one
  Deal extraDeal;                // the deal by which the player claims it

  explicit FlashSale(const Act& act) : spent(act.number(act.keys[Spent])), diamonds(act.player->owned(Diamond)) {
    for (i64 place = 1; place <= size; ++place) {
      const auto conf = goodsOf(act.table<std::vector<Conf>>("pool"), act.number(act.keys[Slots] + place));
      if (!conf) continue;
      constexpr bool isForSale = true;
      Slot slot{act.prize(place, isForSale, {{conf->itemtype, conf->num}}, act.keys[Bought], place), conf};
      slot.cost = {{Diamond, conf->req_diamond}};
      slots.push_back(std::move(slot));
    }
    if (const auto& extras = act.table<Extra>("extra_prize"); !extras.empty()) offerNextExtra(act, extras);
  }
  std::vector<Deal> deals() const {
    std::vector<Deal> all(slots.begin(), slots.end());
    if (extra) all.push_back(extraDeal);
    return all;
  }
  bool isRed(const Act& act) const {
    return isReady(extraDeal) || std::ranges::any_of(slots, [&](auto& slot) { return isTempting(*act.player, slot); });
  }
  bool operator==(const FlashSale&) const = default;

 private:
  void offerNextExtra(const Act& act, const std::vector<Extra>& extras) {
    const i64 taken = act.number(act.keys[ExtrasTaken]);
    const bool areAllTaken = taken >= std::ssize(extras);
    extra = &extras[std::min(size_t(taken), extras.size() - 1)];
    extraDeal = {.claim = claimOf(spent >= extra->req_cost_diamond, areAllTaken),
                 .goods = extra->award,
                 .isPrize = true,
                 .key = act.keys[ExtrasTaken],
                 .value = taken + 1};
  }
};
