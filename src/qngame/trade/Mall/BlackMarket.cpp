/*
 * Works out the state of the black market from the player's stored numbers: what a refresh costs,
 * and what each place sells at which price. The server judges requests with this constructor as
 * well, so both sides come to the same prices.
 */
#include "qngame/trade/Mall/BlackMarket.h"

#include "core/data/config.h"
#include "qngame/shared/character/FactsController.h"

namespace {
struct CfgEtc {
  i64 black_market_refresh_req_diamond, black_market_refresh_free_times, black_market_refresh_max_times;
};
}  // namespace

BlackMarket::BlackMarket(const PlayerFacts& player) : refreshed(player.timesToday(blackMarketRefreshes)) {
  const auto& etc = constants<CfgEtc>();
  free = std::max<i64>(0, etc.black_market_refresh_free_times - refreshed);
  price = free ? 0 : etc.black_market_refresh_req_diamond;
  if (refreshed >= etc.black_market_refresh_max_times)
    canRefresh = "今日刷新次数已用完";
  else if (player.owned(Diamond) < price)
    canRefresh = Diamond;
  const auto& numbers = player.numbers(MODULE_TYPE_BLACK_MARKET);
  for (i64 place = 1; place <= blackMarketPlaces; ++place) {
    const auto offer = OfferCode::of(numbers[blackMarketOffers + place]);
    const auto rows = table<MallItemData>().group(fullPricePage);
    const auto row = std::ranges::find(rows, offer.id, &MallItemData::id);
    // A place whose id has no row is skipped, so an offer's index can differ from its place.
    if (row == rows.end()) continue;
    // Rounded down, but at least 1: a price of 150 at 55 percent becomes 82, while 1 at 55 percent
    // would become 0.
    const i64 asked = std::max<i64>(1, row->price_nums * offer.percent / 100);
    const i64 owned = player.owned(row->price_type);
    offers.push_back({.place = place, .row = &*row, .price = asked, .isSold = offer.isSold, .isPayable = owned >= asked});
    purse[row->price_type] = owned;
  }
}
static const Badges badges{[] { the<FactsController>().addBadge(100122000, [] { return BlackMarket(myself()).refreshed == 0; }); }};
