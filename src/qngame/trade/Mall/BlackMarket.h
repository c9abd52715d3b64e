#pragma once
#include "qngame/trade/Mall/Mall.h"

/// The black market, a page that sells some goods of the mall's first page for less. They change each day, and whenever the player asks for
/// others.
constexpr i64 blackMarketPage = 2, blackMarketPlaces = 9;
constexpr ModuleType MODULE_TYPE_BLACK_MARKET{242};
constexpr DailyCount blackMarketRefreshes{MODULE_TYPE_BLACK_MARKET};
/// The key of place n is blackMarketOffers + n. It holds the id of the goods * 1000 + the percentage of their usual price that they cost
/// here, and is negative once they are bought.
constexpr i64 blackMarketOffers = 10;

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
  Purse purse;                  // what the player has of each money that the offers cost
  i64 refreshed = 0, free = 0;  // refreshed: how often today; free: how often it still costs nothing
  i64 price = 0;                // what the next refresh costs, in diamonds
  Can canRefresh{};
  explicit BlackMarket(const PlayerFacts& player);
  bool operator==(const BlackMarket&) const = default;
};
