#include "qngame/trade/Mail/server.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/trade/PaiMai/Listing.h"
#include "qngame/trade/PaiMai/PaiMaiController.h"

namespace {
/// The auction house: others sell from the start, bid against the player, and buy from them.
struct Auction {
  std::map<i64, Listing> listings;
  std::map<i64, double> rivals;  // when somebody else will bid, by listing
  i64 lastId = 900000;
  i64 purse = 300;  // what others can still spend on the player's goods today
};
const Kept<Auction> kept{"Auction"};
constexpr i64 otherPlayer = 2003;  // sells and bids for all others
constexpr i64 listingTime = Time::hour;
constexpr double untilRivalBids = 40;  // seconds
Auction& auction(Session& s) { return s.character.part<Auction>(); }
i64 now(Session& s) { return i64(s.server.calendar.now()); }

void sendListing(Session& s, const Listing& l) {
  List data;
  for (auto& [field, value] : l.item.exdata.all()) data.insert(data.end(), {field, value});
  data.insert(data.end(), {ITEM_FIELD_DATA_PILE_NUM, l.item.item_num});
  s.send(s2c::auction_item_info_synchro{l.item.item_id, l.item.item_type, data, l.from_id, l.owner_id, l.low_price, l.cur_price,
                                        l.fixed_price, l.timeout});
}
Listing& putOnSale(Session& s, const Item& item, i64 seller, i64 low, i64 fixed) {
  auto& all = auction(s);
  Listing fresh;
  fresh.item = item;
  fresh.item.item_id = ++all.lastId;
  fresh.from_id = seller;
  fresh.low_price = low;
  fresh.fixed_price = fixed;
  fresh.timeout = now(s) + listingTime;
  Listing& kept = all.listings[fresh.item.item_id] = fresh;
  sendListing(s, kept);
  return kept;
}
/// Offers an ordinary piece that is better than what the player wears, so that the client has one to announce.
void offerPiece(Session& s) {
  const ServerPlayer player(s);
  for (i64 place = 1; place <= suitSize(ITEM_SORT_NORMAL_EQUIPMENT); ++place) {
    const i64 best = bestPieceFor(playerOf(s), place, player.character(OfPlayer).getAllLevel());
    const i64 price = getItemPrice(best, PRICE_COINS);
    if (!outranksWorn(best, player.package(PACKAGE_TYPE_EQUIP_NORMAL))) continue;
    const i64 lowestBid = 2 * price;
    const i64 fixed = 10 * price;
    putOnSale(s, {.item_type = best, .item_num = 1}, otherPlayer, lowestBid, fixed);
    return;
  }
}
/// When nothing is left of what the others sell, they offer more.
void offerAnew(Session& s) {
  struct Offer {
    i64 item_type, num, low, fixed;
  };
  if (std::ranges::any_of(auction(s).listings, [](auto& each) { return each.second.from_id == otherPlayer; })) return;
  for (auto& o :
       {Offer{60023001, 5, 100, 205}, Offer{60035101, 10, 200, 500}, Offer{60014005, 3, 60, 200}, Offer{60012005, 1, 300, 900},
        Offer{60037003, 1, 150, 600}, Offer{11010010, 1, 800, 3000}, Offer{60037005, 4, 40, 120}, Offer{60018001, 5, 80, 200},
        Offer{60016504, 1, 500, 1500}, Offer{60016505, 1, 500, 1500}, Offer{60014201, 1, 600, 2000}, Offer{60290002, 1, 300, 888}})
    putOnSale(s, {.item_type = o.item_type, .item_num = o.num}, otherPlayer, o.low, o.fixed);
  offerPiece(s);
}
const KeptForClient watched{MODULE_TYPE_PAIMAI_NOTICE};
const KeptNumbers notices{MODULE_TYPE_PAIMAI_NOTICE};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      for (auto& [id, listing] : auction(s).listings) sendListing(s, listing);
                      offerAnew(s);
                    }};

/// Gives diamonds to the receiver. What other players have isn't counted, so that only our player's purse changes.
void pay(Session& s, i64 receiver, i64 amount) {
  if (receiver == s.character.id && amount) Belongings(s).give(Diamond, amount);
}
/// The player who gets the goods when the listing ends: the highest bidder, or the seller if nobody has bid.
i64 receiverOf(const Listing& l) { return l.owner_id ? l.owner_id : l.from_id; }
/// Whether the bag has room for what the player gets from this listing. Only improved pieces need a free cell, and their listing stays
/// until there is one.
bool hasRoom(Session& s, const Listing& l) { return receiverOf(l) != s.character.id || l.item.exdata.empty() || Belongings(s).freeCell(); }
/// Gives back goods that nobody has bought. They are neither shown nor counted as a gain, however often they are put on sale.
void giveBackUnsold(Session& s, const Item& item) {
  Belongings(s, Belongings::Silent).give(item.item_type, item.item_num);
  // what finds no room in the bag waits in the storage
  for (const PackageType changed : {PACKAGE_TYPE_NORMAL, PACKAGE_TYPE_BOSS_PRIZE_STORAGE}) Belongings(s).tell(changed);
}
/// The item's type, or for a hero's piece the type that fits the present hero. When the player chooses another hero, only pieces in the bag
/// are changed for that hero, not those on sale.
i64 fittedToPresentHero(Session& s, const Item& item) {
  return checkEquipBelong(item, ServerPlayer(s).character(OfPlayer)) ? item.item_type : getMainPlayerEquip(item.item_type, heroOf(s));
}
/// Gives the player's own goods back, or sends what they have bought by mail.
void handOver(Session& s, Item item, i64 seller) {
  const bool isReturned = seller == s.character.id;
  if (!isReturned) return sendLetter(s, item.item_type, item.item_num);
  item.item_type = fittedToPresentHero(s, item);
  const bool isImproved = !item.exdata.empty();
  if (!isImproved) return giveBackUnsold(s, item);
  Belongings own(s);
  item.item_id = 0;  // improved pieces keep their improvements: they are put into a cell of their own
  item.grid = *own.freeCell();
  own.put(item);
}
/// The goods go to the highest bidder and the money to the seller. If nobody has bid, the seller gets the goods back.
void finish(Session& s, i64 id) {
  const Listing done = auction(s).listings[id];
  const i64 me = s.character.id;
  const i64 seller = done.from_id;
  const i64 bidder = done.owner_id;
  if (receiverOf(done) == me) handOver(s, done.item, seller);
  if (bidder) pay(s, seller, done.cur_price);
  if (bidder == me) Belongings(s).countSpent(Diamond, done.cur_price);  // only now is it certain that the diamonds won't come back
  if (bidder && seller == me) s.send(s2c::server_tip{text("%s已售出", getItemName(done.item.item_type))});
  auction(s).listings.erase(id);
  auction(s).rivals.erase(id);
  offerAnew(s);  // comes first, as the client redraws its list with the next message
  s.send(s2c::auction_del_item_synchro{id});
}
/// Finishes a listing whose time is up, and says so if the player's goods come back.
void expire(Session& s, i64 id) {
  const Listing over = auction(s).listings[id];
  finish(s, id);
  const bool isUnsold = !over.owner_id;
  const bool isSeller = over.from_id == s.character.id;
  if (isUnsold && isSeller) s.send(s2c::server_tip{text("%s无人出价，已退回", getItemName(over.item.item_type))});
}
/// A new highest bid. The fixed price ends the auction at once.
void bid(Session& s, Listing& listing, i64 bidder, i64 price) {
  const i64 outbid = listing.owner_id;  // who has made the highest bid so far; 0 if there is none yet
  pay(s, outbid, listing.cur_price);    // gives the money back
  if (outbid == s.character.id && bidder != s.character.id)
    s.send(s2c::server_tip{text("您对%s的出价已被超过，%s钻石已退回", getItemName(listing.item.item_type), listing.cur_price)});
  listing.owner_id = bidder;
  listing.cur_price = price;
  if (price >= listing.fixed_price) return finish(s, listing.item.item_id);
  s.send(s2c::auction_item_update{listing.item.item_id, price, bidder});
}

/// Takes the next bid out of the others' purse. Returns false if none of them bids: nobody pays more than the player's goods are worth, nor
/// more in a day than the others have. What they bid on their own goods costs them nothing.
bool payRivalsBid(Auction& all, const Listing& l) {
  if (l.from_id == otherPlayer) return true;
  const i64 price = nextBid(l);
  const i64 worth = std::max<i64>(getItemPrice(l.item.item_type, PRICE_COINS), 1) * l.item.item_num;
  if (price > worth || price > all.purse) return false;
  all.purse -= price;
  return true;
}
const OnDay newDay{OnDay::Counts, [](Session& s) { auction(s).purse = Auction().purse; }};

const Answer<c2s::buy_diamond_auction> buy{[](Session& s, const c2s::buy_diamond_auction& m) {
  auto& all = auction(s);
  const auto found = all.listings.find(m.item_id);
  if (found == all.listings.end()) return s.refuse("该商品已下架");
  Listing& listing = found->second;
  const i64 me = s.character.id;
  const i64 seller = listing.from_id;
  const i64 highestBidder = listing.owner_id;  // 0 if nobody has bid yet
  if (seller == me) return s.refuse("无法购买自己的商品");
  const bool isNextBid = m.price == nextBid(listing) && highestBidder != me;  // nobody outbids themselves
  if (m.price != listing.fixed_price && !isNextBid) return s.refuse("出价已变动，请重试");
  if (!Belongings(s).putAside(Diamond, m.price)) return s.refuse(Diamond);
  const bool isFirstBid = !highestBidder;  // another player answers the first bid on a listing, but none of the later ones
  if (isFirstBid) all.rivals[m.item_id] = s.server.calendar.now() + untilRivalBids;
  bid(s, listing, me, m.price);
}};
const Answer<c2s::put_diamond_auction> put{[](Session& s, const c2s::put_diamond_auction& m) {
  Belongings own(s);
  const Item* found = own.find(m.item_id);
  const i64 mine = std::ranges::count_if(auction(s).listings, [&](auto& each) { return each.second.from_id == s.character.id; });
  if (!found || found->package_type != PACKAGE_TYPE_NORMAL || m.item_num < 1 || found->item_num < m.item_num) return s.refuse("物品不存在");
  if (mine >= CAN_SALE_MAX_GRID_NUM) return s.refuse("已达到最大上架数量");
  const i64 most = std::max<i64>(10 * getItemPrice(found->item_type, PRICE_COINS), 1) * m.item_num;
  if (m.low_price < 1 || m.fixed_price < m.low_price || m.fixed_price > most) return s.refuse("价格有误");
  Item item = *found;
  own.remove(item, m.item_num);
  item.item_num = m.item_num;
  const auto& listing = putOnSale(s, item, s.character.id, m.low_price, m.fixed_price);
  auction(s).rivals[listing.item.item_id] = s.server.calendar.now() + untilRivalBids;
}};
const Answer<c2s::cancel_diamond_auction> cancel{[](Session& s, const c2s::cancel_diamond_auction& m) {
  auto& all = auction(s);
  const auto found = all.listings.find(m.item_id);
  if (found == all.listings.end() || found->second.from_id != s.character.id) return s.refuse("该商品已下架");
  if (found->second.owner_id) return s.refuse("已有人出价，无法下架");
  if (!hasRoom(s, found->second)) return s.refuse("你背包已满，请整理");
  finish(s, m.item_id);  // without a bid, the goods go back to the player
}};

/// The listings whose time is up.
List listingsOver(const Auction& all, double time) {
  List over;
  for (auto& [id, listing] : all.listings) {
    const double left = double(listing.timeout) - time;
    const bool isClockSetBack = left > listingTime;
    if (left <= 0 || isClockSetBack) over.push_back(id);
  }
  return over;
}
/// Places the bids of other players whose time has come.
void bidForOthers(Session& s, double time) {
  auto& all = auction(s);
  List due;
  for (auto& [id, at] : all.rivals)
    if (at <= time) due.push_back(id);
  for (i64 id : due) {
    all.rivals.erase(id);
    const auto found = all.listings.find(id);
    if (found == all.listings.end()) continue;
    Listing& listing = found->second;
    const bool isPaid = payRivalsBid(all, listing);  // false if the goods aren't worth it, or the others have spent too much today
    if (isPaid) bid(s, listing, otherPlayer, nextBid(listing));
  }
}
const OnTick bidAndExpire{OnTick::Features, [](Session& s) {
                            const double time = s.server.calendar.now();
                            auto& all = auction(s);
                            const List over = listingsOver(all, time);
                            bidForOthers(s, time);  // bids that are due still count for these listings, and may sell them at once
                            for (i64 id : over) {
                              const bool isSoldMeanwhile = !all.listings.contains(id);
                              if (isSoldMeanwhile) continue;
                              if (hasRoom(s, all.listings[id])) expire(s, id);  // otherwise the goods wait for room in the player's bag
                            }
                          }};
}  // namespace
