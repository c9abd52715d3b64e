#pragma once
#include "qngame/trade/Mall/Mall.h"

/// The black market, a page of the mall that sells some goods of another page for less. They change each day, and whenever the player asks
/// for others.
constexpr i64 blackMarketPage = 2, blackMarketPlaces = 9;
constexpr i64 fullPricePage = 1;  // the page whose goods the black market sells
constexpr ModuleType MODULE_TYPE_BLACK_MARKET{242};
constexpr DailyCount blackMarketRefreshes{MODULE_TYPE_BLACK_MARKET};
/// The key of place n is blackMarketOffers + n. It holds an OfferCode.
constexpr i64 blackMarketOffers = 10;
/// The goods on a place of the black market as one number: their id * 1000 + percent, negative once they are bought.
struct OfferCode {
  i64 id, percent;  // percent: how much of their usual price they cost here
  bool isSold = false;
  static constexpr OfferCode of(i64 code) {
    const i64 offer = code < 0 ? -code : code;
    return {.id = offer / 1000, .percent = offer % 1000, .isSold = code < 0};
  }
  constexpr i64 code() const { return (id * 1000 + percent) * (isSold ? -1 : 1); }
};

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
  Purse purse;        // what the player has of each money that the offers cost
  i64 refreshed = 0;  // how often the player has refreshed the offers today
  i64 free = 0;       // how many refreshes still cost nothing
  i64 price = 0;      // what the next refresh costs, in diamonds
  Can canRefresh{};
  explicit BlackMarket(const PlayerFacts& player);
  bool operator==(const BlackMarket&) const = default;
};
