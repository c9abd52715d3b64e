#pragma once
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/trade/PaiMai/Listing.h"

constexpr ModuleType MODULE_TYPE_PAIMAI_NOTICE{74};

namespace ChatViewTips {
constexpr HudIcon paimai{9};
}

namespace Event {
struct ListingsChange {
  bool removed = false;  // whether a listing has gone, so that lists are shorter now
};
struct WatchChange {};
}  // namespace Event

/// What is on sale in the auction house, as the server sends it, and the goods for which the player watches.
class PaiMaiController : public BaseController {
 public:
  PaiMaiController();
  void reset() override;
  void disconnect() override {
    listings.clear();
    forgetAsked();
  }
  void reconnect() override { dispatch(Event::ListingsChange{}); }  // the server has sent all listings again

  const std::map<i64, Listing>& getIsOnSaleItemData() const { return listings; }
  std::vector<Listing> getMySaleItems() const;            // the listings that end first come first
  static bool getIsCanAuctionItemData(const Item& item);  // whether it can be put on sale

  bool checkIsMyNoticeItemType(const Item& item) const;  // whether the player watches for such goods
  i64 getPaiMaiNoticeValue(i64 key) const;               // key: a WatchKind; 1: the player watches for it
  void setNoticeValue(i64 key, i64 value);
  /// The goods that the notice on the main screen announces.
  const std::optional<Listing>& getCacheNoticeItemData() const { return notice; }
  void clearCacheNoticeItemData();

  // ---- requests: the player reads that one has succeeded only when the server has agreed ----
  void buy(const Listing& listing, i64 price);
  void cancel(i64 item_id);
  void put(const Item& item, const AskingPrice& price);

 private:
  struct Purchase {
    i64 price, bid;       // bid: what the player has bid on it before, which the server returns
    bool isGone = false;  // whether the listing has ended
  };
  void auction_item_update(const s2c::auction_item_update& m);
  void auction_item_info_synchro(const s2c::auction_item_info_synchro& m);
  void auction_del_item_synchro(const s2c::auction_del_item_synchro& m);
  void onModule(const Event::ModuleInfoChange& e);
  void onDiamonds(const Event::PlayerDataUpdate& e);
  bool takePayment(const Purchase& purchase);
  void showOutcome();
  void reportPurchase(i64 item_id, bool isPaid);
  bool isWatched(const Listing& listing) const;
  void checkWhichItemIsNoticed();
  void waitForAnswer();
  void forgetAsked() {
    textsIfAgreed.clear();
    textIfListed.reset();
    purchases.clear();
  }
  void confirmRequest(i64 item_id);  // if the player has asked for a bid or a withdrawal of that item, shows that it has succeeded
  std::map<i64, Listing> listings;
  std::map<i64, std::string> textsIfAgreed;  // what the player reads when the request for that item has succeeded
  std::optional<std::string> textIfListed;   // what the player reads when the item that they put on sale is listed
  std::map<i64, Purchase> purchases;         // those at the fixed price that are still undecided, by the item_id of the listing
  /// By how much each change since the first of these purchases has lowered the player's diamonds; negative if it has raised them.
  std::vector<i64> taken;
  Timer patience;  // ends the wait for an answer: if the server refuses, none comes
  Timer outcome;   // shows how a purchase has ended
  std::optional<Listing> notice;
};
