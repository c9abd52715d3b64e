#pragma once
#include "core/net/message.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Item.h"

namespace s2c {
struct auction_item_update {  // a new highest bid
  static constexpr MsgId id{319};
  i64 item_id, cur_price, owner_id;
};
struct auction_item_info_synchro {  // a listing, new or sent again
  static constexpr MsgId id{320};
  i64 item_id = 0, item_type = 0;
  List data{};  // fields of the item: code, value, code, value ...
  i64 from_id = 0, owner_id = 0, low_price = 0, cur_price = 0, fixed_price = 0, timeout = 0;
};
struct auction_del_item_synchro {
  static constexpr MsgId id{321};
  i64 item_id;
};
}  // namespace s2c
namespace c2s {
struct put_diamond_auction {
  static constexpr MsgId id{10509};
  i64 item_id, item_num, low_price, fixed_price;  // prices of all of them together
};
struct buy_diamond_auction {
  static constexpr MsgId id{10511};
  i64 item_id, price;
};
struct cancel_diamond_auction {
  i64 item_id;
};
}  // namespace c2s

/// Something on sale, for diamonds.
struct Listing {
  Item item;
  i64 from_id = 0;      // the seller
  i64 owner_id = 0;     // the highest bidder; 0: nobody has bid
  i64 low_price = 0;    // the least that a bidder must offer
  i64 cur_price = 0;    // the highest bid; 0: nobody has bid
  i64 fixed_price = 0;  // buys the goods at once
  i64 timeout = 0;      // the moment of server time at which the listing ends
  bool operator==(const Listing&) const = default;
};
Listing listingOf(const s2c::auction_item_info_synchro& m);
/// The price of the next bid. Bids climb from the starting price to the fixed one, a tenth of the way at a time.
i64 nextBid(const Listing& listing);

constexpr i64 CAN_SALE_MAX_GRID_NUM = 6;  // how many listings a player may have

/// How many of a stack are put on sale, and for how much each: 1 <= low <= fixed <= 10 times the item's price.
struct AskingPrice {
  i64 reference = 0;       // the item's price
  i64 stack = 1, num = 1;  // how many there are, and how many are put on sale
  i64 low = 1, fixed = 1;  // what a bidder must offer at least, and what buys at once, for each item
  AskingPrice(i64 reference, i64 stack);
  i64 most() const { return std::max<i64>(10 * reference, 1); }
  void setNum(i64 wanted) { num = within(wanted, 1, stack); }
  void stepLow(int by);
  void stepFixed(int by);
  void setLowShare(double share);    // share: of the fixed price
  void setFixedShare(double share);  // share: of most()

 private:
  void setLowToHalf() { low = std::max<i64>((fixed + 1) / 2, 1); }
  // by how much one press changes `low` or `fixed`: a tenth of that price when the dialog opened or a slider was moved
  i64 lowStep = 1, fixedStep = 1;
  void updateSteps();
};

/// A kind of goods that the player can watch for.
struct WatchKind {
  i64 key;  // from 200 on for equipment that is better than the worn one
  std::string_view name;
  i64 req_days;   // the server's day from which on the kind is shown
  i64 byDefault;  // 1: the kind is watched until the player changes that; 0: it isn't
  bool (*accepts)(const Item& item);
  bool isEquipment() const { return key >= 200; }
};
std::span<const WatchKind> watchKinds();

namespace Open {
struct PaiMaiPageChildView_2_ChildTip_1 {
  Item item{};
};
struct PaiMaiPageChildView_2_ChildTip_2 {
  Listing listing{};
};
}  // namespace Open
