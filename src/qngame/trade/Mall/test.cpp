#include <set>

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "presses.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"
#include "qngame/trade/Mall/BlackMarket.h"
#include "seen.h"

namespace {
struct GiftItemTypeData {
  std::span<const i64> item_types, item_nums;
};
/// A crystal is a gift that holds the same number of each thing, so that its price can be compared with theirs.
bool isCrystal(const GiftItemTypeData& gift) { return std::ranges::count(gift.item_nums, gift.item_nums[0]) == std::ssize(gift.item_nums); }
struct Mall : Playing {
  Mall() { login(Warrior, 300); }
  static bool turnTo(i64 page) { return TransportUtil::go(SYS_MALL, page); }
  static constexpr i64 yuanbaoPage = 3, badgePage = 4;  // named after the money that they take
  /// Makes today day `day` since the server opened, and day `mergeDay` since its last merge.
  static void setDay(i64 day, i64 merges = 0, i64 mergeDay = 0) {
    const double today = Time::getZoreTime(the<GameData>().getCurServerTime());
    const auto firstOf = [&](i64 days) { return i64(today) - (days - 1) * Time::day; };
    the<GameData>().setCalendar({.open = firstOf(day), .mergeCount = merges, .merge = merges ? firstOf(mergeDay) : 0});
  }
  /// Ids of a page's goods, in their order, on that day of the server.
  static List goodsOn(i64 page, i64 day, i64 merges = 0, i64 mergeDay = 0) {
    setDay(day, merges, mergeDay);
    List ids;
    for (auto& goods : getGoods(myself(), page)) ids.push_back(goods.row->id);
    return ids;
  }
  static bool isInSight(std::string_view goods) {
    return std::ranges::any_of(linesOf("newMallBaseView"), [&](auto& line) { return line.find(goods) != line.npos; });
  }
};
}  // namespace

TEST_F(Mall, goodsComeAndGoWithTheDays) {
  const std::set<i64> watched{16, 18, 19, 20, 21, 22, 23};  // other goods may be on sale, too
  const auto shelf = [&](i64 day) {
    List ids = goodsOn(yuanbaoPage, day);
    std::erase_if(ids, [&](i64 id) { return !watched.contains(id); });
    return ids;
  };
  EXPECT_EQ(shelf(1), (List{16, 19, 18}));
  EXPECT_EQ(shelf(7), (List{16, 20, 18}));
  EXPECT_EQ(shelf(15), (List{23, 22, 16, 20, 18}));
  EXPECT_EQ(shelf(16), (List{23, 22, 16, 21, 18}));
  EXPECT_EQ(goodsOn(blackMarketPage, 10), List()) << "it has no goods of its own, but offers some of fullPricePage";
}

TEST_F(Mall, moreIsOnSaleFromTheEighthDayAfterAMerge) {
  const auto goodsAfter = [](i64 merges, i64 mergeDay) {
    constexpr i64 day = 60;  // of the server
    return goodsOn(fullPricePage, day, merges, mergeDay).size();
  };
  const size_t beforeMerges = goodsAfter(0, 0);
  EXPECT_EQ(goodsAfter(1, 7), beforeMerges);
  EXPECT_GT(goodsAfter(1, 8), beforeMerges);
  EXPECT_EQ(goodsAfter(2, 1), goodsAfter(1, 8)) << "it stays on sale after the next merge";
}

TEST_F(Mall, linksLeadThereOnlyForGoodsOnSale) {
  constexpr i64 toYuanbaoPage = 38000004, toBadgePage = 38000005;
  constexpr i64 harness = 60036003;  // costs badges, and from day 15 on also yuanbao
  constexpr i64 blood = 60036701;    // costs badges, but only after a merge
  const auto leads = [](i64 thing, i64 link) {
    return std::ranges::count(TransportUtil::openLinks(getItemData(thing)->bottom_id, thing), link) > 0;
  };
  setDay(14);
  EXPECT_FALSE(leads(harness, toYuanbaoPage));
  EXPECT_TRUE(leads(harness, toBadgePage));
  EXPECT_FALSE(leads(blood, toBadgePage));
  the<TipController>().showTipsGetItem(blood);
  EXPECT_NE(text("GetWayView", "none").find("上古遗迹"), std::string::npos);  // the place whose bosses drop it
  setDay(15);
  EXPECT_TRUE(leads(harness, toYuanbaoPage));
  constexpr i64 merges = 1, mergeDay = 5;
  setDay(40, merges, mergeDay);
  EXPECT_TRUE(leads(blood, toBadgePage));
}

TEST_F(Mall, lackingHonourShowsWhereItIsWon) {
  setDay(2);
  the<TipController>().showTipsGetItem(i64(Honor));
  EXPECT_EQ(text("GetWayView", "none"), "跨服王者争霸开服第8天开启");
  setDay(8);
  the<TipController>().showTipsGetItem(i64(Honor));
  click("GetWayView", "ways.0");
  EXPECT_TRUE(isOpen("kuaFuJJBaseView"));
}

TEST_F(Mall, lackingMoneyOfAnyPageShowsWhereItIsWon) {
  setDay(15);  // when the last page opens
  std::set<i64> moneys;
  for (auto& goods : table<MallItemData>().all()) moneys.insert(goods.price_type);
  for (const i64 money : moneys) {
    the<TipController>().showTipsGetItem(money);
    EXPECT_FALSE(widget("GetWayView", "none").visible) << getItemName(money);
  }
}

TEST_F(Mall, aLinkScrollsToItsGoods) {
  constexpr i64 feathers = 60036004, toBadgePage = 38000005;
  the<TipController>().showSources(feathers);
  const List ways = TransportUtil::openLinks(getItemData(feathers)->bottom_id, feathers);
  const auto way = std::ranges::find(ways, toBadgePage);
  ASSERT_NE(way, ways.end());
  click("GetWayView", ::text("ways.%s", way - ways.begin()));
  EXPECT_TRUE(isInSight(getItemName(feathers)));
}

TEST_F(Mall, linksOfGrowthPagesScrollToWhatTheirStepTakes) {
  struct Page {
    const char *view, *button;
    i64 material;
  };
  for (auto& page : {Page{"ShengXiaoEquipView", "getAccess", 60036101}, {"SpiritInjectionView", "rb_access", 60280001}}) {
    the<ViewManager>().open(page.view);
    click(page.view, page.button);
    click("GetWayView", "ways.1");  // the mall; ways.0 leads to bosses
    EXPECT_TRUE(isInSight(getItemName(page.material))) << page.view;
  }
}

/// Only after a merge does the mall sell what the creator's equipment takes.
TEST_F(Mall, growthPagesDontLeadThereBeforeItSellsWhatTheirStepTakes) {
  setDay(16);
  the<ViewManager>().open("PanGuEquipChildView_3");
  click("PanGuEquipChildView_3", "getAccess");
  EXPECT_TRUE(widget("GetWayView", "ways").children.empty());
}

TEST_F(Mall, aLinkToAGemScrollsToItsKind) {
  constexpr i64 topaz = 50030100;  // of level 1; the mall only sells higher ones
  the<TipController>().showSources(topaz);
  click("GetWayView", "ways.0");
  EXPECT_TRUE(isInSight("黄玉"));
}

/// If a thing is sold for several kinds of money, a link to it shows the price in the money that buys most of it.
TEST_F(Mall, aLinkShowsThePriceThatBuysMost) {
  constexpr i64 mountPill = 60021031;
  using Prices = std::vector<std::string>;
  const auto pricesInSight = [&] {
    step(0.3);
    turnTo(fullPricePage);
    dispatch(Event::WayTaken{mountPill});  // as by a link to the pill: the page scrolls to it
    std::string all;
    for (auto& line : linesOf("mallPageView")) all += plainText(line) + "\n";
    Prices prices{"4500 元宝", "150 钻石"};
    std::erase_if(prices, [&](auto& price) { return all.find(price) == all.npos; });
    return prices;
  };
  Belongings own(session());
  for (auto money : {Diamond, YuanBao}) ASSERT_TRUE(own.spend(money, own.money(money)));
  own.give(YuanBao, 45000);  // enough for ten pills
  own.give(Diamond, 75);     // worth five pills, as ten cost 150
  EXPECT_EQ(pricesInSight(), Prices{"4500 元宝"});
  own.give(Diamond, 300);  // now the diamonds are worth 25 pills
  EXPECT_EQ(pricesInSight(), Prices{"150 钻石"});
}

TEST_F(Mall, aSecondPressOnASlowConnectionBuysNothing) {
  Belongings(session()).give(YuanBao, 90000000);
  const auto pressThreeTimes = [this](const char* window) {
    ASSERT_TRUE(the<ViewManager>().isOpened(window));
    takeSent();
    const HeldLine line;  // until this function ends, no answer comes
    for (int press = 0; press < 3 && the<ViewManager>().isOpened(window); ++press) {
      the<Screen>().click(widget(window, "btnBuy"));
      step(1);
    }
    EXPECT_TRUE(the<ViewManager>().isOpened(window)) << "the open window shows that it isn't done yet";
  };

  open(Open::MallBuyView{.page = fullPricePage, .id = 1});
  pressThreeTimes("MallBuyView");
  EXPECT_EQ(sent<c2s::mall_buy>().size(), 1u);
  step(0.2);
  EXPECT_FALSE(the<ViewManager>().isOpened("MallBuyView"));

  constexpr i64 stone = 60020001;
  open(Open::QuickBuyView{.item_type = stone, .count = 1});
  pressThreeTimes("QuickBuyView");
  EXPECT_EQ(sent<c2s::quick_buy>().size(), 1u);
  step(0.2);
  EXPECT_FALSE(the<ViewManager>().isOpened("QuickBuyView"));
}
TEST_F(Mall, aRefusedPurchaseLetsThePlayerChooseAnotherAmount) {
  Belongings own(session());
  ASSERT_TRUE(own.spend(Diamond, own.money(Diamond)));
  step(0.2);
  dropTips(*this);
  open(Open::MallBuyView{.page = fullPricePage, .id = 1});
  click("MallBuyView", "btnBuy");
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"钻石不足"});
  EXPECT_TRUE(isOpen("MallBuyView"));
}
/// Many players touch a button twice. In a scrolled list, the button of the popup may come to just where that of the list was touched.
TEST_F(Mall, aSecondTouchOutOfHabitBuysNothing) {
  goToTown();
  Belongings(session()).give(Diamond, 1000000);
  step(1);
  const auto diamonds = [this] { return Belongings(session()).money(Diamond); };
  const i64 before = diamonds();
  turnTo(fullPricePage);
  open(Open::MallBuyView{.page = fullPricePage, .id = getGoods(myself(), fullPricePage).front().row->id});
  const Rect buy = widget("MallBuyView", "btnBuy").getWorldRect();
  the<ViewManager>().close("MallBuyView");
  constexpr auto belowThePopup = "goods.5.btnBuy";  // in the second row and column
  auto& list = widget("mallPageView", "goods");
  list.scrollTo(widget("mallPageView", belowThePopup).getWorldRect().y - buy.y);
  const auto touch = [&] {
    the<Screen>().touchBegan(buy.x + buy.width / 2, buy.y + buy.height / 2);
    step(0.05);
    the<Screen>().touchEnded(buy.x + buy.width / 2, buy.y + buy.height / 2);
    step(0.6);
  };
  touch();
  ASSERT_TRUE(isOpen("MallBuyView"));
  touch();
  EXPECT_EQ(diamonds(), before);
  step(1);
  touch();
  EXPECT_LT(diamonds(), before) << "by now the player has seen the popup";
}
TEST_F(Mall, aChainIsBoughtPieceByPiece) {
  Belongings(session()).give(Badge, 50000);
  step(1);
  const auto isRedDotLit = [] { return the<RedDotManager>().isRedById(100124000); };
  EXPECT_TRUE(isRedDotLit());  // nothing else tells players that they can spend their badges
  EXPECT_TRUE(turnTo(badgePage));
  const auto isFlashing = [&](int piece) { return widget("mallPageView", ::text("goods.%s.btnBuy", piece)).flashing; };
  EXPECT_TRUE(isFlashing(0));
  EXPECT_FALSE(isFlashing(1)) << "only the next piece of the chain glows";

  const auto badges = [] { return the<MainPlayData>().getPlayerMoneyByType(Badge); };
  const i64 atFirst = badges();
  const auto buy = [&](int piece) {
    click("mallPageView", ::text("goods.%s.btnBuy", piece));
    if (the<ViewManager>().isOpened("MallBuyView")) click("MallBuyView", "btnBuy");
    step(0.5);
  };
  buy(1);
  EXPECT_EQ(badges(), atFirst) << "piece 0 has to be bought first";
  buy(0);
  EXPECT_EQ(badges(), atFirst - 5000);
  buy(1);
  EXPECT_EQ(badges(), atFirst - 18000);
  constexpr i64 idOfFirstPiece = 7;
  send<c2s::mall_buy>(badgePage, idOfFirstPiece, 1);
  step(0.2);
  EXPECT_EQ(badges(), atFirst - 18000) << "each piece is sold only once";
  buy(2);
  EXPECT_EQ(badges(), atFirst - 41000);

  step(0.5);
  EXPECT_FALSE(isRedDotLit()) << "the fourth piece costs more than is left";
  Belongings(session()).give(Badge, 50000);
  step(0.5);
  EXPECT_TRUE(isRedDotLit());
  constexpr i64 fifthPattern = 20010050;  // better than the fourth, which is the next one for sale
  for (auto package : {PACKAGE_TYPE_LWZB, PACKAGE_TYPE_HERO_LWZB})
    Belongings(session()).put({.item_type = fifthPattern, .grid = getEquipPosByItemType(fifthPattern), .package_type = package});
  step(1);
  EXPECT_FALSE(isRedDotLit()) << "player and hero wear better patterns than the mall sells next";
}

TEST_F(Mall, aPageScrollsToGlowingGoods) {
  constexpr i64 firstOfChain = 7, bought = 12;  // each piece of the chain can be bought only after the one before
  Belongings(session()).give(Badge, 5'000'000);
  const auto lookAt = [&](i64 page) {
    EXPECT_TRUE(turnTo(page));
    step(0.5);
  };
  const auto shows = [&](i64 id) {
    const std::string name = getItemName(findGoods(myself(), badgePage, id)->row->item_type);
    return std::ranges::any_of(linesOf("mallPageView"), [&](auto& line) { return line.find(name) != line.npos; });
  };
  lookAt(auctionPage);
  widget("mallPageView", "goods").scrollTo(3000);  // far down; all pages share this list
  lookAt(badgePage);
  EXPECT_TRUE(shows(firstOfChain)) << "the first piece of the chain glows";
  for (i64 piece = 0; piece < bought; ++piece) {
    send<c2s::mall_buy>(badgePage, firstOfChain + piece, 1);
    step(0.2);
  }
  lookAt(auctionPage);
  lookAt(badgePage);
  EXPECT_TRUE(shows(firstOfChain + bought)) << "now the next piece glows";
}

TEST_F(Mall, dailyLimitsEndAtMidnight) {
  constexpr i64 daily = 1, once = 7;
  Belongings(session()).give(Badge, 50000);
  const auto left = [](i64 id) { return findGoods(myself(), badgePage, id)->left; };
  const i64 each = left(daily);
  turnTo(badgePage);
  for (i64 id : {daily, once}) send<c2s::mall_buy>(badgePage, id, i64(1));
  step(0.3);
  EXPECT_EQ(left(daily), each - 1);
  unrollLists(the<ViewManager>().getOpenedUI("mallPageView")->root());
  std::string shown;
  for (auto& line : linesOf("mallPageView")) shown += line;
  EXPECT_NE(shown.find(::text("今日限购：%s", each - 1)), std::string::npos);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_EQ(left(daily), each);
  EXPECT_EQ(left(once), 0);
}

/// In links, page 9 is the auction. If a page of the mall had this number, too, no link could lead to it.
TEST_F(Mall, linksReachEachPageByItsNumber) {
  i64 tab = 0;
  for (auto& page : table<MallData>().all()) {
    turnTo(page.id);
    EXPECT_EQ(dynamic_cast<TabView&>(*the<ViewManager>().getOpenedUI("newMallBaseView")).getPageIndex(), ++tab) << page.title;
  }
}

TEST_F(Mall, theYuanbaoAuctionHasItsOwnPage) {
  EXPECT_TRUE(TransportUtil::go(SYS_MALL, 9, 2));
  EXPECT_FALSE(widget("mallPaiMaiView", "none").visible);
  EXPECT_EQ(text("mallPaiMaiView", "purse").find("元宝"), 0u);
}

TEST_F(Mall, uselessPiecesComeWithAWarning) {
  constexpr i64 ofWarriors = 26, ofMages = 38, ofTaoists = 50;  // the same zodiac piece for each job, at one price
  constexpr i64 turnsAsked = 10;
  const auto warningFor = [&](i64 id) {
    open(Open::MallBuyView{auctionPage, id});
    return plainText(text("MallBuyView", "doubt"));
  };
  const auto wear = [&](i64 id) {
    const i64 type = findGoods(myself(), auctionPage, id)->row->item_type;
    Belongings(session()).put({.item_type = type, .grid = getEquipPosByItemType(type), .package_type = *packageOf(ITEM_SORT_SXZB)});
    step(0.2);
  };
  for (const bool hero : {false, true}) setTurns(session(), hero, turnsAsked);
  step(0.2);
  EXPECT_EQ(warningFor(ofWarriors), "");
  EXPECT_EQ(warningFor(ofMages), "");  // the hero is a mage
  EXPECT_EQ(warningFor(ofTaoists), "该装备不适合您穿戴");
  wear(ofWarriors);
  EXPECT_EQ(warningFor(ofWarriors), "战力不高于已穿戴的装备");
  setAttributes(session(), OfPlayer, {ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL}, {60, 0});
  step(0.2);
  EXPECT_EQ(warningFor(ofWarriors), ::text("需要%s转", turnsAsked));
}

TEST_F(Mall, itsTablesFitTogether) {
  const auto keysOf = [](std::string_view table) {
    std::set<i64> keys;
    for (const auto row : the<ConfigManager>().sheet(table).getRows()) keys.insert(row.key);
    return keys;
  };
  for (auto& page : table<MallData>().all()) {
    std::set<i64> ids, orders;
    for (auto& row : table<MallItemData>().group(page.id)) {
      EXPECT_TRUE(ids.insert(row.id).second) << page.id << " " << row.id << " stands twice";
      EXPECT_TRUE(orders.insert(row.order).second) << page.id << " " << row.id << " has the order " << row.order << " of another one";
    }
    for (auto& row : table<MallItemData>().group(page.id)) {
      EXPECT_TRUE(!row.req_order_buy || ids.contains(row.req_order_buy)) << page.id << " " << row.id;
      EXPECT_GT(row.price_nums, 0) << page.id << " " << row.id << " costs nothing";
    }
    if (page.id == fullPricePage) EXPECT_EQ(keysOf("BlackMarketData"), ids);
    if (page.id == auctionPage) EXPECT_EQ(keysOf("AuctionData"), ids);
  }
}

TEST_F(Mall, anItemHasOnePriceInEachMoneyOnAllPages) {
  std::map<i64, std::map<i64, double>> prices;  // of one piece: prices[item][money]
  for (auto& page : table<MallData>().all())
    for (auto& row : table<MallItemData>().group(page.id)) {
      const double price = double(row.price_nums) / double(row.item_nums);
      const auto known = prices[row.item_type].emplace(row.price_type, price).first;  // the price on the first page that sells it
      EXPECT_EQ(known->second, price) << page.id << " " << row.id;
    }
}

/// No offer may cost much more than the same thing does elsewhere in the mall: players who take the first one that they see would pay far
/// too much. A crystal is compared with the things in it, and yuanbao with diamonds; the popup that sells what is lacking counts, too.
TEST_F(Mall, nothingCostsMuchMoreThanElsewhere) {
  constexpr double yuanbaoOfADiamond = 300;
  std::map<List, std::set<double>> prices;  // by thing, or by the things in a crystal: what one of each costs, in diamonds
  constexpr i64 treasuresPage = 7;
  for (i64 page : {fullPricePage, yuanbaoPage, treasuresPage})
    for (auto& row : table<MallItemData>().group(page)) {
      const auto gift = table<GiftItemTypeData>().find(row.item_type);
      const bool holdsThings = gift && isCrystal(*gift);
      const List things = holdsThings ? List(gift->item_types.begin(), gift->item_types.end()) : List{row.item_type};
      const double diamonds = double(row.price_nums) / (row.price_type == YuanBao ? yuanbaoOfADiamond : 1);
      prices[things].insert(diamonds / double(row.item_nums * (holdsThings ? gift->item_nums[0] : 1)));
    }
  for (auto& [things, asked] : prices) {
    if (const auto offer = BagController::getQuickBuyOffer(things[0]); things.size() == 1 && offer.price) asked.insert(double(offer.price));
    EXPECT_LE(*asked.rbegin(), *asked.begin() * 1.5) << getItemName(things[0]);
  }
}

TEST_F(Mall, theBlackMarketIsCheaper) {
  step(0.1);
  ASSERT_TRUE(turnTo(blackMarketPage));
  const auto offers = BlackMarket(myself()).offers;
  ASSERT_EQ(offers.size(), size_t(blackMarketPlaces));
  for (auto& offer : offers) {
    EXPECT_LT(offer.price, offer.row->price_nums) << offer.row->id;
    constexpr i64 leastPercent = 55;  // of the usual price
    EXPECT_GE(offer.price * 100, offer.row->price_nums * leastPercent) << offer.row->id;
  }
}

TEST_F(Mall, theBlackMarketSellsEachOfferOnceUntilItIsRefreshed) {
  step(0.1);
  ASSERT_TRUE(turnTo(blackMarketPage));
  const auto firstOffer = [] { return BlackMarket(myself()).offers.front(); };
  const auto owned = [](const BlackMarket::Offer& offer) { return myself().owned(offer.row->price_type); };
  Belongings(session()).give(Diamond, 1000000);
  Belongings(session()).give(YuanBao, 1000000);
  step(0.1);
  const auto first = firstOffer();
  const i64 before = owned(first);
  click("BlackMarketView", "goods.0.btnBuy");
  step(0.2);
  EXPECT_EQ(owned(first), before);  // the page asks first
  click("QuestionView", "btnFirst");
  step(0.2);
  EXPECT_EQ(owned(first), before - first.price);
  send<c2s::buy_on_black_market>(first.place);
  step(0.2);
  EXPECT_EQ(owned(first), before - first.price);  // a place sells only once

  const i64 diamonds = myself().owned(Diamond);
  for (const std::string_view next : {"今日免费刷新：2次", "今日免费刷新：1次", "刷新花费：50钻石"}) {  // three refreshes of a day are free
    click("BlackMarketView", "btnRefresh");
    step(0.2);
    EXPECT_FALSE(firstOffer().isSold);
    EXPECT_EQ(myself().owned(Diamond), diamonds);
    EXPECT_EQ(text("BlackMarketView", "left"), next);
  }
  click("BlackMarketView", "btnRefresh");
  click("QuestionView", "btnFirst");
  step(0.2);
  EXPECT_FALSE(firstOffer().isSold);
  EXPECT_EQ(myself().owned(Diamond), diamonds - 50);
  EXPECT_EQ(text("BlackMarketView", "left"), "刷新花费：50钻石");
}

TEST_F(Mall, aSilencedQuestionAboutYuanbaoStillComesForDiamonds) {
  for (Money money : {Diamond, YuanBao}) Belongings(session()).give(money, 1000000);
  the<ViewManager>().open("BlackMarketView");
  const auto cardFor = [](Money money) {
    constexpr i64 inSight = 8;  // without scrolling
    const auto offers = BlackMarket(myself()).offers;
    const auto card =
        std::ranges::find_if(offers, [=](auto& o) { return !o.isSold && o.place <= inSight && o.row->price_type == i64(money); });
    return card == offers.end() ? "" : ::text("goods.%s.btnBuy", card - offers.begin());
  };
  for (int draws = 0; draws < 50 && (cardFor(YuanBao).empty() || cardFor(Diamond).empty()); ++draws) {
    send<c2s::refresh_black_market>();
    step(0.2);
  }
  click("BlackMarketView", cardFor(YuanBao));
  click("QuestionView", "check");
  click("QuestionView", "btnFirst");
  step(0.5);
  const i64 diamonds = myself().owned(Diamond);
  click("BlackMarketView", cardFor(Diamond));
  step(0.5);
  EXPECT_TRUE(isOpen("QuestionView"));
  EXPECT_EQ(myself().owned(Diamond), diamonds);
}
