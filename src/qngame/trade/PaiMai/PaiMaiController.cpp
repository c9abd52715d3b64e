#include "qngame/trade/PaiMai/PaiMaiController.h"

#include "core/data/gamedata.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<PaiMaiController> controller{223};
static const HudNotice watched{ChatViewTips::paimai, "拍卖提醒", "PaiMaiPageChildView_3_ChildTip_1"};

PaiMaiController::PaiMaiController() {
  using Me = PaiMaiController;
  receive<&Me::auction_item_update, &Me::auction_item_info_synchro, &Me::auction_del_item_synchro>();
  listen<&Me::onModule>();
  on<Event::PlayerDataUpdate, ROLEATTRIB_DIAMOND, &Me::onDiamonds>();
  on<Event::PlayerDataUpdate, ROLEATTRIB_DIAMOND_BIND, &Me::onDiamonds>();
}
void PaiMaiController::reset() {
  listings.clear();
  textsIfAgreed.clear();
  purchases.clear();
  textIfListed.reset();
  notice.reset();
  outcome.stop();
}
static i64 me() { return the<MainPlayData>().playerId; }

void PaiMaiController::confirmRequest(i64 item_id) {
  const auto found = textsIfAgreed.find(item_id);
  if (found == textsIfAgreed.end()) return;
  the<TipController>().showTip(found->second);
  textsIfAgreed.erase(found);
}
void PaiMaiController::auction_item_info_synchro(const s2c::auction_item_info_synchro& m) {
  const bool isNew = !listings.contains(m.item_id);
  const Listing& listing = listings[m.item_id] = listingOf(m);
  const bool isOwn = listing.from_id == me();
  const bool isHighestBidder = listing.owner_id == me();
  if (isNew && isOwn && textIfListed) {
    the<TipController>().showTip(*textIfListed);
    textIfListed.reset();
  }
  if (isWatched(listing)) {
    notice = listing;
    the<HudController>().addMainTipIcon(ChatViewTips::paimai);
  }
  if (isOwn || isHighestBidder) dispatch(Event::ListingsChange{});
}
void PaiMaiController::auction_item_update(const s2c::auction_item_update& m) {
  const auto found = listings.find(m.item_id);
  if (found == listings.end()) return;
  found->second.cur_price = m.cur_price;
  found->second.owner_id = m.owner_id;
  const bool isOwnBid = m.owner_id == me();  // the owner is the highest bidder, not the seller
  if (isOwnBid) confirmRequest(m.item_id);
  dispatch(Event::ListingsChange{});
}
void PaiMaiController::auction_del_item_synchro(const s2c::auction_del_item_synchro& m) {
  listings.erase(m.item_id);
  confirmRequest(m.item_id);  // shows nothing for a purchase, which is reported below
  if (const auto bought = purchases.find(m.item_id); bought != purchases.end()) {
    bought->second.isGone = true;
    constexpr double untilPaid = 0.5;  // seconds: the server may take the diamonds a moment after the end of the listing
    if (takePayment(bought->second))
      reportPurchase(bought->first, true);
    else
      outcome = after(untilPaid, [this] { showOutcome(); });
  }
  dispatch(Event::ListingsChange{.removed = true});
  checkWhichItemIsNoticed();
}

void PaiMaiController::onDiamonds(const Event::PlayerDataUpdate& e) { taken.push_back(e.before - e.value); }
/// Returns whether the server has taken the price of this purchase, and forgets that payment, so that it counts for no other purchase.
/// Servers may take a price from both kinds of diamonds, and return an earlier bid at the same moment. So a payment is any number of
/// changes in a row that add up to the price. What the player earns or spends elsewhere comes before or after them.
bool PaiMaiController::takePayment(const Purchase& purchase) {
  for (auto first = taken.begin(); first != taken.end(); ++first) {
    i64 sum = 0;
    for (auto last = first; last != taken.end(); ++last) {
      sum += *last;
      if (sum != purchase.price && sum != purchase.price - purchase.bid) continue;
      taken.erase(first, last + 1);
      return true;
    }
  }
  return false;
}
/// Shows how those purchases have ended whose listing was gone before the server had taken the price.
void PaiMaiController::showOutcome() {
  std::vector<i64> gone;
  for (auto& [id, purchase] : purchases)
    if (purchase.isGone) gone.push_back(id);
  for (const i64 id : gone) reportPurchase(id, takePayment(purchases.at(id)));
}
/// Shows whether the player has bought the goods, or somebody else was quicker.
void PaiMaiController::reportPurchase(i64 item_id, bool isPaid) {
  the<TipController>().showTip(isPaid ? "成功购买道具，奖励通过邮件发放" : "手慢了，商品已被他人买走");
  purchases.erase(item_id);
}
void PaiMaiController::waitForAnswer() {
  constexpr double longest = 5;
  patience = after(longest, [this] { forgetAsked(); });
}
void PaiMaiController::buy(const Listing& listing, i64 price) {
  const bool buysAtOnce = price >= listing.fixed_price;
  if (buysAtOnce) {  // once the listing is gone, reportPurchase() shows whether the player or somebody else gets the goods
    if (purchases.empty()) taken.clear();
    purchases[listing.item.item_id] = {.price = price, .bid = listing.owner_id == me() ? listing.cur_price : 0};
  } else {
    textsIfAgreed[listing.item.item_id] = "竞拍成功";
  }
  waitForAnswer();
  send<c2s::buy_diamond_auction>(listing.item.item_id, price);
}
void PaiMaiController::cancel(i64 item_id) {
  textsIfAgreed[item_id] = "商品下架成功";
  waitForAnswer();
  send<c2s::cancel_diamond_auction>(item_id);
}
void PaiMaiController::put(const Item& item, const AskingPrice& price) {
  textIfListed = "上架成功";
  waitForAnswer();
  send<c2s::put_diamond_auction>(item.item_id, price.num, price.low * price.num, price.fixed * price.num);
}

std::vector<Listing> PaiMaiController::getMySaleItems() const {
  std::vector<Listing> own;
  for (auto& [id, listing] : listings)
    if (listing.from_id == me()) own.push_back(listing);
  std::ranges::stable_sort(own, {}, &Listing::timeout);
  return own;
}
bool PaiMaiController::getIsCanAuctionItemData(const Item& item) { return item.item_type && !the<BagController>().isBandItem(item); }

// ---- what the player watches ----

bool PaiMaiController::checkIsMyNoticeItemType(const Item& item) const {
  return std::ranges::any_of(watchKinds(), [&](auto& kind) { return getPaiMaiNoticeValue(kind.key) == 1 && kind.accepts(item); });
}
i64 PaiMaiController::getPaiMaiNoticeValue(i64 key) const {
  const auto& values = the<MainPlayData>().getModuleData(MODULE_TYPE_PAIMAI_NOTICE);
  if (values.has(key)) return values[key];
  const auto kind = std::ranges::find(watchKinds(), key, &WatchKind::key);
  return kind == watchKinds().end() ? 0 : kind->byDefault;
}
void PaiMaiController::setNoticeValue(i64 key, i64 value) {
  the<GlobalController>().remember(MODULE_TYPE_PAIMAI_NOTICE, {key}, {value});
  dispatch(Event::WatchChange{});
}
void PaiMaiController::onModule(const Event::ModuleInfoChange& e) {
  if (e.type == MODULE_TYPE_PAIMAI_NOTICE) checkWhichItemIsNoticed();
}
bool PaiMaiController::isWatched(const Listing& listing) const {
  const bool areChoicesKnown = the<MainPlayData>().hasModuleData(MODULE_TYPE_PAIMAI_NOTICE);
  if (listing.from_id == me() || !areChoicesKnown) return false;
  const SysId notices{SYS_MALL, 4};
  return TransportUtil::is_open_sys(notices) && checkIsMyNoticeItemType(listing.item);
}
/// Shows an icon on the main screen while the auction offers something that the player watches.
void PaiMaiController::checkWhichItemIsNoticed() {
  for (auto& [id, listing] : listings)
    if (isWatched(listing)) {
      notice = listing;
      return the<HudController>().addMainTipIcon(ChatViewTips::paimai);
    }
  clearCacheNoticeItemData();
}
void PaiMaiController::clearCacheNoticeItemData() {
  notice.reset();
  the<HudController>().removeMainTipIcon(ChatViewTips::paimai);
}
