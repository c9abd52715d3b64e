/*
 * Builds the state of the shop from the player's stored numbers and the configured goods. The
 * constructor turns each place into a slot with a deal, a discount and a price, and isRed() judges
 * from these slots and the luck whether the page deserves a mark.
 */
#include "qngame/events/ActManager/pages/MysteryShop/MysteryShop.h"

static MysteryShop::Slot slotOf(const Act& act, i64 place) {
  using Shop = MysteryShop;
  const auto conf = goodsOf(act.table<std::vector<Shop::Conf>>("award_show"), act.number(act.keys[Shop::Ids] + place));
  const bool isForSale = bool(conf);
  std::vector<Goods> goods;
  if (isForSale) goods.push_back({conf->itemtype, conf->num});
  const i64 operation = place;
  const i64 flag = place;  // the bit of the player's number that says whether the goods were bought
  Shop::Slot slot{act.prize(operation, isForSale, std::move(goods), act.keys[Shop::Bought], flag)};
  // Without goods the configuration can't be read below, so the slot keeps its default prices and
  // has no cost.
  if (!isForSale) return slot;
  slot.fullPrice = conf->price;
  slot.percent = act.number(act.keys[Shop::Percents] + place);
  // Integer division rounds down: goods for 250 at 75 percent cost 187 diamonds.
  slot.price = slot.fullPrice * slot.percent / 100;
  slot.cost = {{Diamond, slot.price}};
  return slot;
}

MysteryShop::MysteryShop(const Act& act)
    : luck(act.number(act.keys[Luck])),
      diamonds(act.player->owned(Diamond)),
      refreshesLeft(std::max<i64>(0, act["max_refresh_count"].number() - act.number(act.keys[RefreshesToday]))),
      refreshPrice(act["refresh_req_diamond"].number()),
      nextRefresh(double(act.number(act.keys[NextRefresh]))) {
  for (i64 place = 1; place <= size; ++place) slots.push_back(slotOf(act, place));
}
bool MysteryShop::isRed(const Act& act) const {
  const bool offers = std::ranges::any_of(slots, isReady);
  const bool bringsTenfold = offers && luck >= enoughLuck;
  const bool isNews = !act.seen && (offers || !act.festival);  // in the activity hall even if everything is sold
  return bringsTenfold || isNews;
}
