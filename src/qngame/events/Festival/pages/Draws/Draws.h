#pragma once
#include "qngame/events/ActManager/Act.h"

/// Wishes for prizes. Each wish costs lamps, and the price depends on how many wishes the player has made.
struct Wishes {
  struct Tier {
    i64 req_gold;             // the number of the first wish with this price
    std::vector<Goods> list;  // its first entry is the price: an item, and how many of it
  };
  enum Keys { Made = 2 };
  enum Result { Great, Ordinary };  // the index in fest_pt_result, the server's answer
  i64 made, item, price, owned;

  explicit Wishes(const Act& act) : made(act.number(Made)) {
    const Goods cost = priceOf(literal<std::vector<Tier>>(act["cost_items"]), made + 1);
    item = cost.itemtype;
    price = cost.num;
    owned = act.player->owned(item);
  }
  /// The price of the player's first wish, second wish and so on. It is that of the last tier that has begun by then.
  static Goods priceOf(const std::vector<Tier>& tiers, i64 numberOfWish) {
    const auto hasBegun = [numberOfWish](auto& tier) {
      const i64 firstWish = tier.req_gold;  // the column has nothing to do with gold
      return firstWish <= numberOfWish;
    };
    const auto last = std::ranges::find_if(tiers.rbegin(), tiers.rend(), hasBegun);
    const Tier& tier = last == tiers.rend() ? nearest(tiers, 1) : *last;
    return tier.list.at(0);
  }
  bool canWish() const { return owned >= price; }
  bool isRed(const Act&) const { return canWish(); }
  bool operator==(const Wishes&) const = default;
};

/// Fortune sticks, which are drawn one or five at a time. The price of a stick depends on how many were drawn before.
struct FortuneSticks {
  struct Step {
    i64 cost_item_num;
    std::optional<i64> max_times;  // the number of the last stick with this price; if absent, all further ones have it
  };
  enum Keys { Drawn = 3 };
  static constexpr i64 one = 1, five = 5;
  const std::vector<Step>* steps;
  i64 item, drawn, owned;

  explicit FortuneSticks(const Act& act)
      : steps(&act.table<Step>("x_addition_cfg")),
        item(act["req_item_type"].number()),
        drawn(act.number(Drawn)),
        owned(act.player->owned(item)) {}
  i64 priceOf(i64 draws) const {
    i64 sum = 0;
    for (i64 n = drawn + 1; n <= drawn + draws; ++n) {
      const auto step = std::ranges::find_if(*steps, [n](auto& s) { return !s.max_times || *s.max_times >= n; });
      sum += (step == steps->end() ? nth(*steps, std::ssize(*steps)) : *step).cost_item_num;
    }
    return sum;
  }
  bool isRed(const Act&) const { return owned >= priceOf(one); }
  bool operator==(const FortuneSticks&) const = default;
};

/// A beast that players drive away with tokens. Each time it drops items, and after enough times the player gets further prizes.
struct BeastHunt {
  struct Extra {
    i64 req_times;
    std::vector<Goods> award;
  };
  struct Conf {
    std::vector<Extra> extra_prize;
    std::vector<Goods> best_prize, prize_preview;
  };
  struct Tier : Deal {
    i64 times = 0;
    bool operator==(const Tier&) const = default;
  };
  enum Keys { Drives = 1, Taken };
  static constexpr i64 prizesFrom = 100;  // operation prizesFrom + n takes prize n; lower ones say how often to drive the beast away
  const Conf* conf;
  const List* counts;  // how often each button drives the beast away
  i64 item;            // the item type of the tokens
  i64 each;            // how many tokens it takes to drive the beast away once
  i64 drives;          // how often the player has done so
  i64 owned;           // how many tokens the player has
  std::vector<Tier> tiers;

  explicit BeastHunt(const Act& act);
  const auto& deals() const { return tiers; }
  i64 priceOf(i64 times) const { return times * each; }
  double progress() const;  // from 0 to 100
  bool isRed(const Act&) const { return std::ranges::any_of(tiers, isReady) || owned >= priceOf(nth(*counts, 1)); }
  bool operator==(const BeastHunt&) const = default;
};
