/*
 * Carries out purchases in the mall and on the black market, judging each request by the server's
 * own facts. What was bought and what the places offer is stored as module values, which findGoods
 * and BlackMarket read back. The handlers take the money before they write any of these values or
 * give goods. A new day clears the daily counts and draws new offers.
 */
#include "base/chance.h"
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/trade/Mall/BlackMarket.h"

namespace {
const Answer<c2s::mall_buy> buy{[](Session& s, const c2s::mall_buy& m) {
  const auto goods = findGoods(ServerPlayer(s), m.page, m.id);
  if (!goods) return s.refuse("商品不存在");
  const auto& row = *goods->row;
  Belongings own(s);
  if (!goods->can) return s.refuse(goods->can);
  // With a limit of 5 and 3 bought, left is 2, so a request for 3 is refused. Goods without a
  // limit have unlimited here, which caps a single request at 999.
  if (m.num < 1 || m.num > goods->left) return s.refuse("购买失败");
  if (!own.spend(Money(row.price_type), row.price_nums * m.num)) return s.refuse(Money(row.price_type));
  setModule(s, countModule(row), countKey(row), moduleValue(s, countModule(row), countKey(row)) + m.num);
  own.give(row.itemFor(ServerPlayer(s)), row.item_nums * m.num);
  countForEver(s, Bought);
}};
// Goods with reset are counted in this module, so a zero gives them their full limit_nums again.
// The others count in MODULE_TYPE_MALL and stay used up.
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     for (auto [key, bought] : Numbers(s.character.part<Modules>().player[MODULE_TYPE_MALL_DAILY]))
                       if (bought) setModule(s, MODULE_TYPE_MALL_DAILY, key, 0);
                   }};

// ---- the black market ----

/// Fills the places with other goods and prices, by chance.
void drawOffers(Session& s) {
  auto goods = getGoods(ServerPlayer(s), fullPricePage);
  std::erase_if(goods, [](auto& each) { return !table<BlackMarketData>().find(each.row->id); });  // goods without a discount
  std::ranges::shuffle(goods, dice());
  for (i64 place = 1; place <= std::min(blackMarketPlaces, std::ssize(goods)); ++place) {
    const i64 id = nth(goods, place).row->id;
    const auto range = table<BlackMarketData>().find(id);
    // The + 1 lets discount_max itself come up: 55 to 60 are 6 values, not 5.
    const i64 percent = range->discount_min + below(range->discount_max - range->discount_min + 1);
    // A fresh code is positive, which also puts a place that was sold out back on sale.
    setModule(s, MODULE_TYPE_BLACK_MARKET, blackMarketOffers + place, OfferCode{.id = id, .percent = percent}.code());
  }
}
const OnDay newOffers{OnDay::Events, drawOffers};
const Answer<c2s::refresh_black_market> refresh{[](Session& s, const c2s::refresh_black_market&) {
  const BlackMarket now{ServerPlayer(s)};
  if (!now.canRefresh) return s.refuse(now.canRefresh);
  if (!Belongings(s).spend(Diamond, now.price)) return s.refuse(Diamond);
  countToday(s, blackMarketRefreshes);
  drawOffers(s);
}};
const Answer<c2s::buy_on_black_market> bargain{[](Session& s, const c2s::buy_on_black_market& m) {
  const BlackMarket now{ServerPlayer(s)};
  const auto offer = std::ranges::find(now.offers, m.place, &BlackMarket::Offer::place);
  if (offer == now.offers.end() || offer->isSold) return s.refuse("商品不存在");
  const auto& row = *offer->row;
  Belongings own(s);
  if (!own.spend(Money(row.price_type), offer->price)) return s.refuse(Money(row.price_type));
  const i64 key = blackMarketOffers + m.place;
  auto sold = OfferCode::of(moduleValue(s, MODULE_TYPE_BLACK_MARKET, key));
  // Only the sign of the code changes: 12080, which is id 12 at 80 percent, becomes -12080. The
  // offer thus keeps its goods and price, but can't be bought again.
  sold.isSold = true;
  setModule(s, MODULE_TYPE_BLACK_MARKET, key, sold.code());
  own.give(row.itemFor(ServerPlayer(s)), row.item_nums);
  countForEver(s, Bought);
}};
}  // namespace
