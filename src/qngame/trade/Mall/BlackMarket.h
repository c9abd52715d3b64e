#pragma once
#include "qngame/trade/Mall/Mall.h"

/// A page that has some goods of the mall's first one for less: others each day, and whenever the player asks for them.
constexpr i64 blackMarketPage = 2, blackMarketPlaces = 9;
constexpr ModuleType MODULE_TYPE_BLACK_MARKET{242};
constexpr DailyCount blackMarketRefreshes{MODULE_TYPE_BLACK_MARKET};
constexpr i64 blackMarketOffers = 10;  // keys beyond it are places: goods * 1000 + percent of their price, negative once bought

namespace c2s {
struct refresh_black_market {};
struct buy_on_black_market {
  i64 place;
};
}  // namespace c2s

struct BlackMarketData {
  i64 discount_min, discount_max;  // percent
};
struct BlackMarket {
  struct Offer {
    i64 place = 0;
    const MallItemData* row = nullptr;
    i64 price = 0;
    bool isSold = false, isPayable = true;
    bool operator==(const Offer&) const = default;
  };
  std::vector<Offer> offers;
  Purse purse;                  // of the moneys that they ask
  i64 refreshed = 0, free = 0;  // today
  i64 price = 0;                // of the next refresh, in diamonds
  Can canRefresh{};
  explicit BlackMarket(const PlayerFacts& player);
  bool operator==(const BlackMarket&) const = default;
};
