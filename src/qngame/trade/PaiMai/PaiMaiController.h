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
  std::vector<Listing> getMySaleItems() const;  // the listings that end first come first
  static bool getIsCanAuctionItemData(const Item& item);

  bool checkIsMyNoticeItemType(const Item& item) const;
  i64 getPaiMaiNoticeValue(i64 key) const;
  void setNoticeValue(i64 key, i64 value);
  const std::optional<Listing>& getCacheNoticeItemData() const { return notice; }
  void clearCacheNoticeItemData();

  // requests; the player reads that one has succeeded when the server has agreed
  void buy(const Listing& listing, i64 price);
  void cancel(i64 item_id);
  void put(const Item& item, const AskingPrice& price);

 private:
  void auction_item_update(const s2c::auction_item_update& m);
  void auction_item_info_synchro(const s2c::auction_item_info_synchro& m);
  void auction_del_item_synchro(const s2c::auction_del_item_synchro& m);
  void onModule(const Event::ModuleInfoChange& e);
  void onItems(const Event::UpdateItemEnd& e);
  void tellOutcome();
  bool isWatched(const Listing& listing) const;
  void checkWhichItemIsNoticed();
  void waitForAnswer();
  void forgetAsked() {
    asked.clear();
    putting.reset();
    purchases.clear();
  }
  void confirm(i64 item_id);
  std::map<i64, Listing> listings;
  std::map<i64, std::string> asked;  // what the player reads when the request for that item has succeeded
  std::optional<std::string> putting;
  struct Purchase {
    i64 item_type = 0, purse = 0;     // purse: diamonds before it was paid
    bool came = false, gone = false;  // came: the goods are in the bag; gone: their listing has ended
  };
  std::map<i64, Purchase> purchases;
  Timer patience, outcome;  // patience: ends the wait where the server refuses, and nothing comes
  std::optional<Listing> notice;
};
