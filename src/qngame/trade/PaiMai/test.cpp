/*
 * Plays the auction against the local server and checks what the player ends up with: tips,
 * diamonds, bag, mail and the widgets of the auction pages. Two tests check price rules alone; the
 * others share a fixture that logs in, so that the server sends its listings, and then act through
 * the controller, through clicks or by handing the client a server message directly. Requests and
 * answers travel only while step() lets time pass, so each action needs a step before its result
 * is read. tipsSeen() returns what is new since its last call, so the order of these calls
 * matters. Moving the server's calendar ahead ends listings without waiting an hour.
 */
#include "core/data/time.h"
#include "core/run/game.h"
#include "localserver/belongings.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Mail/Mailbox.h"
#include "qngame/trade/PaiMai/PaiMaiController.h"
#include "seen.h"

namespace {
// Sets only the three prices. The listing has no item_id, seller or bidder, so it suits price
// calculations but not the controller.
Listing listingOf(i64 low, i64 highestBid, i64 fixed) {
  Listing l;
  l.low_price = low;
  l.cur_price = highestBid;
  l.fixed_price = fixed;
  return l;
}
constexpr i64 sword = 1011890, oil = BAG_ITEM_TYPE_ID_ZFY, treasureMap = 60037005;
// These must equal what offerAnew() asks for this item. With 205 as the fixed price a step is 11,
// on which the expected 111 in the test of outbid players rests.
constexpr i64 lowestBid = 100, fixedPrice = 205;  // of the oil that others sell
// One second more than the server's own delay of 40, so that the tick which places the bid has
// surely run. It is far below the hour that a listing lasts.
constexpr double untilRivalBids = 41;             // seconds until one of the other players has bid
constexpr int once = 1, twice = 2;                // touches: one shows an item, two quick ones put it on sale
struct AuctionHouse : Playing {
  // Static, because the handler below captures nothing. It therefore outlives a test, and the
  // constructor must set it back to 0.
  inline static i64 spent;  // diamonds, as goals and events count them
  // Hears only of money that the server counts as spent. A bid is merely put aside and reaches
  // this handler when the player wins the goods.
  const OnSpend counts{[](Session&, Money money, i64 amount) { spent += money == Diamond ? amount : 0; }};
  AuctionHouse() {
    spent = 0;
    login(Warrior, 300);
    // Enough for the purchases below. The step afterwards lets the client receive this sum and the
    // listings.
    Belongings(session()).give(Diamond, 10000);
    step(0.3);
  }
  // Reads the server's count, not the client's. The two differ where a test changes the client's
  // number by hand.
  i64 diamonds() { return Belongings(session()).money(Diamond); }
  // Returns the match with the lowest item_id, or nullptr. The pointer leads into the controller's
  // map, so it must not be used after that listing has ended or the connection was lost.
  static const Listing* find(i64 item_type) {
    for (auto& [id, listing] : the<PaiMaiController>().getIsOnSaleItemData())
      if (listing.item.item_type == item_type) return &listing;
    return nullptr;
  }
  static constexpr i64 mergedLevel = 3;  // of the sword from giveMergedSword()
  /// Puts a sword into the bag, and returns its cell there.
  i64 giveMergedSword() {
    Belongings own(session());
    Item piece{.item_type = sword, .grid = *own.freeCell()};
    // Any field in exdata makes the server treat the piece as improved: when unsold it returns as
    // it is to a free cell, instead of being given anew by its type.
    piece.exdata.set(ITEM_FIELD_DATA_MERGED_LEVEL, mergedLevel);
    own.put(piece);
    step(0.3);
    return piece.grid;
  }
  /// Touches a thing in the bag that many times quickly, on the page with the player's listings.
  void touchInBag(i64 item_type, int times) {
    TransportUtil::go(SYS_MALL, 9, 3);  // the player's own listings
    step(0.3);
    auto& list = widget("PaiMaiPageChildView_2", "myItemList");
    auto& cells = list.children;
    const auto shows = [&](auto& cell) { return cell->child("icon").child("icon").getIntParam("item_type") == item_type; };
    // Each scroll covers half of the visible height, so that no row is skipped. The search ends
    // after ten scrolls even without a match, so the item must have reached the client's bag
    // before.
    for (int scrolls = 0; std::ranges::none_of(cells, shows) && scrolls < 10; ++scrolls) {  // things that can't be sold come later
      list.scrollTo(list.scrolling->offset + list.getRoom() / 2);
      step(0.1);
    }
    for (; times; --times) {
      const auto at = std::ranges::find_if(cells, shows) - cells.begin();  // loot of the hunt may arrive between two touches
      click("PaiMaiPageChildView_2", ::text("myItemList.%s", at));
      // Short enough for two touches to count as a quick pair, which puts the item on sale instead
      // of showing it.
      step(0.15);
    }
    step(0.3);
  }
};
}  // namespace

/// A step is a tenth of the way from the lowest price to the fixed one, rounded up. From 100 to 205, that is 11.
TEST(AuctionPrices, bidsRiseInStepsToTheFixedPrice) {
  struct Case {
    i64 lowest, highestBid, fixed, nextBid;
  };
  // Without a bid the lowest price is asked. From 199 a step of 11 would lead to 210, so the bid
  // stops at 205. When the lowest and fixed prices are equal, the next bid can't leave 50.
  for (auto& c : {Case{.lowest = 100, .highestBid = 0, .fixed = 205, .nextBid = 100},
                  {.lowest = 100, .highestBid = 100, .fixed = 205, .nextBid = 111},
                  {.lowest = 100, .highestBid = 111, .fixed = 205, .nextBid = 122},
                  {.lowest = 100, .highestBid = 199, .fixed = 205, .nextBid = 205},
                  {.lowest = 50, .highestBid = 50, .fixed = 50, .nextBid = 50}})
    EXPECT_EQ(nextBid(listingOf(c.lowest, c.highestBid, c.fixed)), c.nextBid) << c.highestBid;
}
TEST(AuctionPrices, theAskingPriceStaysWithinItsBounds) {
  constexpr i64 value = 1000, owned = 5;
  // The fixed price starts at the item's price, 1000, and the lowest at half of it, 500. The steps
  // follow from these: 100 and 50.
  AskingPrice price(value, owned);
  EXPECT_EQ(price.low, value / 2);
  price.stepFixed(1);
  EXPECT_EQ(price.fixed, 1100);
  EXPECT_EQ(price.low, 550) << "half of the fixed price";
  // From 1100, 89 presses of 100 reach the bound of 10000, and the others must change nothing.
  for (int n = 0; n < 200; ++n) {
    price.stepFixed(1);
    price.stepLow(1);
    price.stepLow(1);
  }
  EXPECT_EQ(price.fixed, 10 * value);
  // Even from 10000 down, 200 presses of 50 would be enough, so the last ones test that the price
  // stops at 1.
  for (int n = 0; n < 300; ++n) price.stepLow(-1);
  EXPECT_EQ(price.low, 1);
  price.setNum(9);
  EXPECT_EQ(price.num, owned);
  // For an item without a price, most() is 1 rather than 0. Both prices can then only be 1, and an
  // empty stack still counts as one.
  AskingPrice worthless(0, 0);
  worthless.stepFixed(1);
  EXPECT_EQ(worthless.fixed, 1);
  EXPECT_EQ(worthless.low, 1);
}
TEST_F(AuctionHouse, outbidPlayersGetTheirMoneyBack) {
  const i64 before = diamonds();
  // 100 is below the fixed price of 205, so the controller treats this as a bid and keeps its
  // success text until auction_item_update names the player as the highest bidder.
  the<PaiMaiController>().buy(*find(oil), lowestBid);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());  // nothing is shown before the server has agreed
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"竞拍成功"});
  EXPECT_EQ(diamonds(), before - lowestBid);
  step(untilRivalBids);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{::text("您对%s的出价已被超过，100钻石已退回", getItemName(oil))});
  EXPECT_EQ(diamonds(), before);
  // The bid was put aside and came back, and only finish() counts diamonds as spent, for a winner.
  EXPECT_EQ(spent, 0);
  EXPECT_EQ(find(oil)->cur_price, 111);  // the next bid
}
TEST_F(AuctionHouse, theFixedPriceBuysAtOnce) {
  constexpr i64 maps = 4, price = 120;  // what others sell, and for how much
  const i64 before = diamonds();
  // The price equals the fixed one, so the server ends the listing at once and sends no
  // auction_item_update. The controller reports success because it finds a drop of 120 diamonds
  // when the listing is deleted.
  the<PaiMaiController>().buy(*find(treasureMap), price);
  step(0.3);
  EXPECT_EQ(diamonds(), before - price);
  EXPECT_EQ(spent, price);
  const Item bought = Mailbox(myself()).letters.at(0).goods;
  EXPECT_EQ(std::pair(bought.item_type, bought.item_num), std::pair(treasureMap, maps));
  // No new maps appear yet, because offerAnew() waits until the others have nothing left on sale.
  EXPECT_FALSE(find(treasureMap));
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"成功购买道具，奖励通过邮件发放"});
}
TEST_F(AuctionHouse, aBidCountsTowardsTheFixedPrice) {
  const i64 before = diamonds();
  // The second purchase takes 205 and returns the earlier 100, so the player pays 205 in all. The
  // step between them lets the client learn that it holds the highest bid; buy() needs that to
  // accept a net change of 105 as payment too.
  for (const i64 price : {lowestBid, fixedPrice}) {
    the<PaiMaiController>().buy(*find(oil), price);
    step(0.3);
  }
  EXPECT_FALSE(find(oil));
  EXPECT_EQ(diamonds(), before - fixedPrice);
}
/// Servers may take the price from both kinds of diamonds.
TEST_F(AuctionHouse, aPriceInBothKindsOfDiamondsIsAPayment) {
  // A copy, so that the changed price doesn't alter the controller's own listing.
  Listing wanted = *find(treasureMap);
  // Must come before buy(), which forgets earlier changes of diamonds when no other purchase is
  // open. Otherwise this jump would be recorded as well.
  server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_DIAMOND_BIND, ROLEATTRIB_DIAMOND}, {40, 30000}});
  wanted.fixed_price = 100;  // the local server refuses this price, so it takes nothing itself
  the<PaiMaiController>().buy(wanted, 100);
  step(0.3);
  // The two changes are 40 and 60. Neither is the price, but takePayment() adds up neighbouring
  // changes and finds 100.
  server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_DIAMOND_BIND, ROLEATTRIB_DIAMOND}, {0, 29940}});
  server(s2c::auction_del_item_synchro{wanted.item.item_id});
  step(0.7);
  EXPECT_EQ(tipsSeen(*this), (std::vector<std::string>{"出价已变动，请重试", "成功购买道具，奖励通过邮件发放"}));
}
TEST_F(AuctionHouse, goodsBoughtByOthersAreNoSuccess) {
  Listing wanted = *find(treasureMap);
  // The server refuses 1, as it is neither the fixed price of 120 nor the next bid of 40. The
  // controller still waits for the listing to end, and no diamonds are taken.
  wanted.fixed_price = 1;  // a price that no longer holds
  the<PaiMaiController>().buy(wanted, 1);
  step(0.3);
  server(s2c::auction_del_item_synchro{wanted.item.item_id});
  // Longer than the half second for which the controller waits for a late payment before it
  // reports a failure.
  step(0.7);
  EXPECT_EQ(tipsSeen(*this), (std::vector<std::string>{"出价已变动，请重试", "手慢了，商品已被他人买走"}));
}
TEST_F(AuctionHouse, aPurchaseMayBePaidAfterItsListingHasEnded) {
  constexpr i64 foreign = 7;  // a listing of which the local server knows nothing
  server(s2c::auction_item_info_synchro{.item_id = foreign, .item_type = treasureMap, .fixed_price = 100});
  the<PaiMaiController>().buy(the<PaiMaiController>().getIsOnSaleItemData().at(foreign), 100);
  step(0.3);
  // The listing ends before the diamonds change. The controller finds no payment yet and looks
  // again half a second later, by which time the next line has delivered it.
  server(s2c::auction_del_item_synchro{foreign});
  the<MainPlayData>().update(ROLEATTRIB_DIAMOND, diamonds() - 100);
  step(0.7);
  EXPECT_EQ(tipsSeen(*this).back(), "成功购买道具，奖励通过邮件发放");
}
TEST_F(AuctionHouse, otherGainsAndExpensesDoNotCountAsPayments) {
  auto& house = the<PaiMaiController>();
  constexpr i64 bought = 7, missed = 8;  // listings of which the local server knows nothing
  // The prices are 70 and 80.
  for (const i64 id : {bought, missed})
    server(s2c::auction_item_info_synchro{.item_id = id, .item_type = treasureMap, .fixed_price = id * 10});
  for (const i64 id : {bought, missed}) house.buy(house.getIsOnSaleItemData().at(id), id * 10);
  step(0.3);
  (void)tipsSeen(*this);
  // Each value starts from the server's unchanged count, so the client's number moves by +5, -75,
  // +79 and -209. The controller records -5, 75, -79 and 209: the first two add up to 70, while no
  // run adds up to 80.
  for (const i64 change : {5, -70, 9, -200}) the<MainPlayData>().update(ROLEATTRIB_DIAMOND, diamonds() + change);
  // The missed one ends first but is reported last: it waits half a second for a payment, whereas
  // the other finds its payment at once.
  for (const i64 id : {missed, bought}) server(s2c::auction_del_item_synchro{id});
  step(0.7);
  EXPECT_EQ(tipsSeen(*this), (std::vector<std::string>{"成功购买道具，奖励通过邮件发放", "手慢了，商品已被他人买走"}));
}
TEST_F(AuctionHouse, goodsComeBackAfterALostConnection) {
  // The page stays open throughout. disconnect() empties the listings, and the page must fill
  // again from those that the server sends on entering.
  the<ViewManager>().open("PaiMaiPageChildView_1");
  line().cut();
  step(6);  // until the client is connected again
  EXPECT_FALSE(widget("PaiMaiPageChildView_1", "noItemShow").visible);
  EXPECT_TRUE(widget("PaiMaiPageChildView_1", "saleList.0.btn_buy").visible);
}
/// After a lost connection all listings are sent again. The player's own mustn't be taken for the success of what was asked just before the
/// connection was lost.
TEST_F(AuctionHouse, aRequestLostWithTheConnectionIsNoSuccess) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  // Looks the oil up in the bag each time, since the first sale changes the stack.
  const auto put = [] {
    const i64 price = getItemPrice(oil, PRICE_COINS);
    the<PaiMaiController>().put(the<BagController>().getItemDataByTypeId(oil).front(), AskingPrice(price, 1));
  };
  put();
  step(0.3);
  dropTips(*this);
  put();
  // Comes before any step, so the second request gets no answer. disconnect() must drop its
  // success text, or the first listing, which looks new when sent again, would show it.
  dispatch(Event::EnterForeground{100});  // a connection that was away for that long is replaced at once
  step(1);
  EXPECT_EQ(the<PaiMaiController>().getMySaleItems().size(), 1u);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
}
TEST_F(AuctionHouse, twoQuickPressesBuyOneThing) {
  the<MainPlayData>().update(ROLEATTRIB_DIAMOND, 1'000'000);
  the<ViewManager>().open("PaiMaiPageChildView_1");
  click("PaiMaiPageChildView_1", "saleList.0.btn_buy");
  // Row 0 holds the next thing by now, so a second press meant for the first one would buy
  // something the player hasn't chosen.
  step(0.4);
  click("PaiMaiPageChildView_1", "saleList.0.btn_buy");  // too soon: buys nothing
  EXPECT_EQ(sent<c2s::buy_diamond_auction>().size(), 1u);
  step(1);
  click("PaiMaiPageChildView_1", "saleList.0.btn_buy");  // buys the next thing: sent() names only what is new
  EXPECT_EQ(sent<c2s::buy_diamond_auction>().size(), 1u);
}
TEST_F(AuctionHouse, goodsOnSaleCanBeTakenBack) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  const i64 owned = the<BagController>().getItemCount(oil);
  touchInBag(oil, twice);
  EXPECT_FALSE(the<ViewManager>().isOpened("ItemTipView"));
  // Raises the number from 1 to 2, which is why two are missing from the bag afterwards.
  click("PaiMaiPageChildView_2_ChildTip_1", "txt_buynum.btnMore");
  click("PaiMaiPageChildView_2_ChildTip_1", "btn_ok");
  step(0.3);
  EXPECT_EQ(the<BagController>().getItemCount(oil), owned - 2);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"上架成功"});
  const auto mine = the<PaiMaiController>().getMySaleItems();
  ASSERT_EQ(mine.size(), 1u);
  open(Open::PaiMaiPageChildView_2_ChildTip_2{mine[0]});
  click("PaiMaiPageChildView_2_ChildTip_2", "btn_ok");
  step(0.3);
  // Nobody has bid within this short time, so the server lets the player withdraw the goods. It
  // returns them silently, and the only tip is the one for the withdrawal.
  EXPECT_EQ(the<BagController>().getItemCount(oil), owned);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"商品下架成功"});
}
TEST_F(AuctionHouse, anEmptyNumberSellsNothing) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  touchInBag(oil, twice);
  auto& screen = the<Screen>();
  screen.editor.begin(&widget("PaiMaiPageChildView_2_ChildTip_1", "txt_buynum.num"));
  // Deletes the only digit, which leaves the field empty while it is still being edited.
  screen.editor.press(Editor::Key::Back);
  const Rect ok = widget("PaiMaiPageChildView_2_ChildTip_1", "btn_ok").getWorldRect();
  screen.touchBegan(ok.x + 5, ok.y + 5);
  step(0.1);
  screen.touchEnded(ok.x + 5, ok.y + 5);
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请输入数字"});
  EXPECT_TRUE(the<PaiMaiController>().getMySaleItems().empty());
  // The field shows 1 again after the refusal, but the same press must not have sold one.
  EXPECT_EQ(text("PaiMaiPageChildView_2_ChildTip_1", "txt_buynum.num"), "1");
}
TEST_F(AuctionHouse, theTipOfAnItemOffersToSellIt) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  touchInBag(oil, once);
  click("ItemTipView", "btnRight");
  EXPECT_TRUE(the<ViewManager>().isOpened("PaiMaiPageChildView_2_ChildTip_1"));
}
TEST_F(AuctionHouse, aBoundItemCannotBeSold) {
  Belongings own(session());
  Item bound{.item_type = sword, .grid = *own.freeCell()};
  bound.exdata.set(ITEM_FIELD_DATA_BIND, 1);
  own.put(bound);
  step(0.3);
  touchInBag(sword, twice);
  EXPECT_FALSE(the<ViewManager>().isOpened("PaiMaiPageChildView_2_ChildTip_1"));  // the window that asks for the price
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"该道具无法上架"});
}
TEST_F(AuctionHouse, aReturnedPieceKeepsItsImprovements) {
  giveMergedSword();
  auto& auction = the<PaiMaiController>();
  // Filters by the merged level, because the bag may hold other swords of the same type.
  const auto mergedSwords = [] {
    auto swords = the<BagController>().getItemDataByTypeId(sword);
    std::erase_if(swords, [](auto& item) { return item.exdata[ITEM_FIELD_DATA_MERGED_LEVEL] != mergedLevel; });
    return swords;
  };
  auction.put(mergedSwords().front(), AskingPrice(1, 1));
  step(0.3);
  ASSERT_EQ(mergedSwords().size(), 0u);
  TransportUtil::go(SYS_MALL, 9, 3);
  step(0.3);
  EXPECT_NE(text("PaiMaiPageChildView_2", "onList.0.lab_name").find("融合+3"), std::string::npos);
  // The server gives goods a new item_id when they are listed, so the id must come from the
  // listing and not from the bag.
  auction.cancel(auction.getMySaleItems().at(0).item.item_id);
  step(0.3);
  EXPECT_EQ(mergedSwords().size(), 1u);
}
TEST_F(AuctionHouse, aPieceIsComparedWithTheWornOne) {
  const auto touch = [this](i64 item_type) {
    the<ViewManager>().open("PaiMaiPageChildView_1");
    auto& rows = widget("PaiMaiPageChildView_1", "saleList").children;
    const auto shows = [&](auto& row) { return row->child("icon").child("icon").getIntParam("item_type") == item_type; };
    const auto row = std::ranges::find_if(rows, shows);
    // A failed ASSERT leaves only this lambda, not the test. It also keeps a missing row from
    // being clicked.
    ASSERT_TRUE(row != rows.end());
    click("PaiMaiPageChildView_1", ::text("saleList.%s.icon", row - rows.begin()));
  };
  const auto& all = the<PaiMaiController>().getIsOnSaleItemData();
  const auto isPiece = [](auto& each) { return judge_is_normal_equip(each.second.item.item_type); };
  const auto piece = std::ranges::find_if(all, isPiece);
  ASSERT_TRUE(piece != all.end());
  const i64 type = piece->second.item.item_type;
  touch(type);
  const auto worn = the<BagController>().getHasWearEquipByPos(getEquipPosByItemType(type));
  EXPECT_NE(text("ItemTipView", "worn.wornName").find(getItemName(worn->item_type)), std::string::npos);
  the<ViewManager>().close("ItemTipView");
  // Oil isn't equipment, so there is no worn piece to compare it with.
  touch(oil);
  EXPECT_FALSE(widget("ItemTipView", "worn").visible);
}
TEST_F(AuctionHouse, aReturnedPieceFitsTheNewHero) {
  // Computed anew at each call, so the result changes with the hero. The loop therefore keeps the
  // old type in `before`.
  const auto his = [this] { return pieceFor(heroOf(session()), POSITION_ARMOR, 7); };
  auto& auction = the<PaiMaiController>();
  auto& bag = the<BagController>();
  Belongings(session()).give(his());
  step(0.3);
  for (const i64 next : {Mage * 10 + Male, Taoist * 10 + Male}) {  // a hero of another sex, and one of another job
    const i64 before = his();
    auction.put(bag.getItemDataByTypeId(before).front(), AskingPrice(1, 1));
    step(0.3);
    // The hero changes while the piece is on sale. The server refits only pieces in the bag at
    // that moment, so this one must be refitted when it is handed back.
    send<c2s::resel_hero>(next);
    step(0.3);
    auction.cancel(auction.getMySaleItems().at(0).item.item_id);
    step(0.3);
    EXPECT_EQ(bag.getItemCount(before), 0);
    ASSERT_EQ(bag.getItemCount(his()), 1);
  }
}
TEST_F(AuctionHouse, sellersWithAFullBagArePaid) {
  goToTown();
  const i64 cell = giveMergedSword();
  auto& auction = the<PaiMaiController>();
  const auto held = the<BagController>().getItemDatasByPackageType();
  AskingPrice price(getItemPrice(sword, PRICE_COINS), 1);
  auction.put(held.at(cell), price);
  step(untilRivalBids);
  // The rest of the test needs a bid: without one the sword would return to the player, and the
  // full bag would hold the listing open.
  ASSERT_TRUE(auction.getMySaleItems().at(0).cur_price);
  // With the bag full, the listing must still end, because the sword goes to the bidder and the
  // player receives only diamonds.
  Belongings own(session());
  while (own.freeCell()) own.give(sword);
  const i64 before = diamonds();
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  EXPECT_TRUE(auction.getMySaleItems().empty());
  EXPECT_GT(diamonds(), before);
}
TEST_F(AuctionHouse, goodsWithABidCannotBeTakenBack) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  auto& auction = the<PaiMaiController>();
  auction.put(the<BagController>().getItemDataByTypeId(oil).front(), AskingPrice(getItemPrice(oil, PRICE_COINS), 1));
  step(untilRivalBids);
  const i64 before = diamonds();
  const Listing sold = auction.getMySaleItems().at(0);
  // A bid at the fixed price would have ended the listing, and there would be nothing left to
  // withdraw.
  EXPECT_LT(sold.cur_price, sold.fixed_price);
  auction.cancel(sold.item.item_id);
  step(0.3);
  EXPECT_EQ(tipsSeen(*this).back(), "已有人出价，无法下架");
  // After five seconds the controller forgets the refused withdrawal. Otherwise the end of the
  // listing would show its success text after the notice of the sale.
  step(5);                                   // until the client no longer waits for what was refused
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  EXPECT_EQ(diamonds(), before + sold.cur_price);
  EXPECT_EQ(tipsSeen(*this).back(), "祝福油已售出");
}
TEST_F(AuctionHouse, unsoldGoodsComeBackWithANotice) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  const i64 owned = the<BagController>().getItemCount(oil);
  auto& auction = the<PaiMaiController>();
  // Starts at ten times the item's price, with a lowest bid of five times. The leap of an hour
  // also makes the rival's bid due, and such bids are placed before listings end, so the goods
  // must be too dear for anybody to bid.
  auction.put(the<BagController>().getItemDataByTypeId(oil).front(), AskingPrice(10 * getItemPrice(oil, PRICE_COINS), 1));
  step(0.3);
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  EXPECT_EQ(the<BagController>().getItemCount(oil), owned);
  EXPECT_EQ(tipsSeen(*this).back(), "祝福油无人出价，已退回");
}
TEST_F(AuctionHouse, ownGoodsAreListedByTheirEnd) {
  Belongings(session()).give(oil, 2);
  step(0.3);
  auto& auction = the<PaiMaiController>();
  for (int n = 0; n < 2; ++n) {
    auction.put(the<BagController>().getItemDataByTypeId(oil).front(), AskingPrice(getItemPrice(oil, PRICE_COINS), 1));
    // The end of a listing is kept in whole seconds. Sales less than a second apart could share
    // one and leave their order untested.
    step(1.5);  // so that they end in different seconds
  }
  const auto mine = auction.getMySaleItems();
  ASSERT_EQ(mine.size(), 2u);
  EXPECT_LT(mine[0].timeout, mine[1].timeout);
}
TEST_F(AuctionHouse, nobodyPaysTheHighestPrice) {
  Belongings(session()).give(oil, 3);
  step(0.3);
  AskingPrice price(getItemPrice(oil, PRICE_COINS), 1);
  // Must come before the lowest price, whose share is taken of the fixed one.
  price.setFixedShare(1);  // as much as a player can ask
  price.setLowShare(1);    // the lowest bid is as high as the fixed price
  const i64 before = diamonds();
  the<PaiMaiController>().put(the<BagController>().getItemDataByTypeId(oil).front(), price);
  // The rival's turn comes and passes: ten times the item's price is more than payRivalsBid()
  // allows, and that rival doesn't try again.
  step(untilRivalBids);
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  EXPECT_EQ(diamonds(), before);
  EXPECT_TRUE(the<PaiMaiController>().getMySaleItems().empty());
}
TEST_F(AuctionHouse, ownGoodsThatThePlayerWatchesShowBothMarks) {
  auto& auction = the<PaiMaiController>();
  constexpr i64 blessingOil = 101;  // a WatchKind
  auction.setNoticeValue(blessingOil, 1);
  Belongings(session()).give(oil);
  step(0.3);
  // isWatched() leaves the player's own goods out of the notice on the main screen, yet their row
  // in the list still carries the watch mark.
  auction.put(the<BagController>().getItemDataByTypeId(oil).front(), AskingPrice(getItemPrice(oil, PRICE_COINS), 1));
  step(0.3);
  the<ViewManager>().open("PaiMaiPageChildView_1");
  const Widget& mine = widget("PaiMaiPageChildView_1", "saleList.0.myDes");
  const Widget& watched = widget("PaiMaiPageChildView_1", "saleList.0.noticeFlag");
  ASSERT_TRUE(mine.visible && watched.visible);
  // The common part of both rectangles is empty, so neither mark covers the other.
  EXPECT_TRUE((mine.getWorldRect() & watched.getWorldRect()).isEmpty());
}
TEST_F(AuctionHouse, otherPlayersAlwaysSellOil) {
  step(untilRivalBids);
  // Once the last of the others' listings ends, offerAnew() puts the whole set on sale again, with
  // new ids and a new hour.
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  EXPECT_TRUE(find(oil));
}
TEST_F(AuctionHouse, newGoodsReplaceTheLastOnes) {
  // The page is open during the change. The server sends the new goods before it deletes the last
  // old listing, so the page has something to show when it redraws.
  the<ViewManager>().open("PaiMaiPageChildView_1");
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  EXPECT_FALSE(widget("PaiMaiPageChildView_1", "noItemShow").visible);
}
TEST_F(AuctionHouse, aNoticeLeadsToWatchedGoodsOfOthers) {
  auto& auction = the<PaiMaiController>();
  constexpr i64 blessingOil = 101;  // a WatchKind
  auction.setNoticeValue(blessingOil, 1);
  // The choice goes to the server and comes back as module data, whose arrival makes the
  // controller search the listings again.
  step(0.3);
  ASSERT_TRUE(auction.getCacheNoticeItemData());
  EXPECT_EQ(auction.getCacheNoticeItemData()->item.item_type, BAG_ITEM_TYPE_ID_ZFY);
  the<ViewManager>().open("PaiMaiPageChildView_3_ChildTip_1");
  click("PaiMaiPageChildView_3_ChildTip_1", "btnGo");
  // Following the notice also clears it.
  EXPECT_FALSE(auction.getCacheNoticeItemData());
  EXPECT_TRUE(the<ViewManager>().isOpened("PaiMaiPageChildView_1"));
}
/// A notice must announce a better piece on sale even if the player has never chosen what to watch.
TEST_F(AuctionHouse, betterPiecesOnSaleAreAnnounced) {
  auto& auction = the<PaiMaiController>();
  Belongings own(session());
  // Passes a copy, since remove() changes the very package in which the original lies. With no
  // weapon worn, the best weapon for the hero's level counts as better, and the server offers it
  // with its next set of goods.
  own.remove(Item(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL).at(POSITION_WEAPON)), 1);
  getServer().calendar.ahead += Time::hour;  // all present listings end
  step(0.3);
  ASSERT_TRUE(auction.getCacheNoticeItemData());
  EXPECT_EQ(auction.getCacheNoticeItemData()->item.item_type,
            bestPieceFor(playerOf(session()), POSITION_WEAPON, the<MainPlayData>().getAllLevel()));
}
