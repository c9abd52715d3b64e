#pragma once
#include "qngame/events/ActManager/DrawPrize.h"

/// Players draw prizes for yuanbao. On older servers, and from a certain level on, they can also pay with diamonds or tokens. The prizes go
/// into a storage, or into the bag if the player has chosen that.
struct TreasureDraw {
  struct Conf {
    // the price of each draw of the day, in yuanbao and in diamonds; the last entry counts for all further ones
    List x_req_gold_cfg, x_req_diamond_cfg;
    i64 activityID;
    std::optional<i64> x_gold_daily_max_times;  // how many draws a day can be paid for with yuanbao; 0: any number; absent: none
    std::optional<i64> diamond_cost_req_level, diamond_cost_req_startDay;
    Goods cost_itemtype;
  };
  struct Shown {
    std::vector<DrawPrize> reward;
  };
  /// The best prizes for servers of a certain age.
  struct Special {
    List itemtypes, itemnums;
  };
  enum Keys { Stage = 1, DiamondDraws, GoldToday = 7, DiamondToday, GoldDraws };
  enum Draw : int { ForGold = 1, ForDiamonds };
  const Conf* conf;
  const std::vector<DrawPrize>* prizes;   // those of the current stage, as the page shows them
  i64 goldDrawsToday, diamondDrawsToday;  // diamondDrawsToday: without those for tokens
  i64 gold, diamonds, tokens;             // what the player owns
  bool hasDiamondDraw;                    // whether the player can also draw for diamonds or tokens
  bool stored;                            // whether prizes wait in the storage
  bool doubled;                           // whether all prizes are doubled now
  const Special* special = nullptr;

  explicit TreasureDraw(const Act& act);
  static i64 priceOf(const List& prices, i64 drawn) { return nearest(prices, drawn + 1); }
  i64 goldPrice() const { return priceOf(conf->x_req_gold_cfg, goldDrawsToday); }
  i64 diamondPrice() const { return priceOf(conf->x_req_diamond_cfg, diamondDrawsToday); }
  bool isSpent() const {
    const auto most = conf->x_gold_daily_max_times;
    return !most || (*most && goldDrawsToday >= *most);
  }
  bool usesTokens() const { return tokens > 0; }
  bool offersGold() const { return !goldDrawsToday && gold >= goldPrice(); }
  bool offersDiamondDraw() const {  // players who have tokens pay with these, others with diamonds
    if (!hasDiamondDraw || diamondDrawsToday) return false;
    return usesTokens() ? tokens >= conf->cost_itemtype.num : diamonds >= diamondPrice();
  }
  List rareItems() const;  // the prizes to celebrate; of equipment the piece for male warriors, as everywhere in the tables
  bool isRed(const Act&) const { return stored || offersGold() || offersDiamondDraw(); }
  bool operator==(const TreasureDraw&) const = default;
};
