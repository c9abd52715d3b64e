#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/LegendEquip/DivineSuit.h"
#include "qngame/growth/LegendEquip/PieceChains.h"
#include "qngame/growth/LegendEquip/SuitExchange.h"
#include "qngame/growth/LegendEquip/Supreme.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "seen.h"

namespace {
struct LegendPages : Playing {
  LegendPages() { login(Warrior, 300); }
  void wear(i64 type, PackageType package) {
    Belongings(session()).put({.item_type = type, .grid = getEquipPosByItemType(type), .package_type = package});
    step(0.5);
  }
  /// On that day since the server's opening, chooses a piece on the page and presses the button beside it.
  void pressOnDay(i64 day, std::string_view view, std::string_view piece, std::string_view button) {
    getServer().calendar.openDay = day;
    getServer().sendCalendar();
    step(0.5);
    the<ViewManager>().open(view);
    click(view, piece);
    dropTips(*this);
    click(view, button);
    step(0.3);
  }
  /// The levels that a page offers for a place.
  static std::string offered(const char* view, i64 place) {
    const auto& kind = *std::ranges::find(PieceChains::kinds, std::string_view(view), &PieceChains::Kind::view);
    std::string levels;
    for (auto& step : PieceChains({myself(), kind.hero}, kind).steps)
      if (PieceChains::chainOf(step.place) == place) levels += std::to_string(getEquipLevelByItemType(step.made)) + " ";
    return levels;
  }
};
}  // namespace

TEST_F(LegendPages, artifactsAreOfferedUpToTheLevelAboveTheWornOne) {
  constexpr i64 ofLevel4 = 7051040, ofLevel7 = 7051070, ofLevel15 = 7051150, place = 5;
  const std::string always = "2 3 4 5 ";         // whatever is worn; level 1 is made on another page
  EXPECT_EQ(offered("xiyouXY", place), always);  // nothing is worn there yet
  wear(ofLevel4, PACKAGE_TYPE_ZZZB);
  EXPECT_EQ(offered("xiyouXY", place), always);
  wear(ofLevel7, PACKAGE_TYPE_ZZZB);
  EXPECT_EQ(offered("xiyouXY", place), always + "6 7 8 ");
  wear(ofLevel15, PACKAGE_TYPE_ZZZB);  // the highest level
  EXPECT_EQ(offered("xiyouXY", place), always + "6 7 8 9 10 11 12 13 14 15 ");
}
TEST_F(LegendPages, ofRingsOnlyTheFirstAndTheNextLevelAreOffered) {
  constexpr i64 ofLevel1 = 4070010, ofLevel14 = 4070140, place = 7;
  EXPECT_EQ(offered("xiyouTJ", place), "1 ");  // nothing is worn there yet
  wear(ofLevel1, PACKAGE_TYPE_RING);
  EXPECT_EQ(offered("xiyouTJ", place), "1 2 ");
  wear(ofLevel14, PACKAGE_TYPE_RING);
  EXPECT_EQ(offered("xiyouTJ", place), "1 15 ");
}

/// The boss hall shows some artifacts as pieces for no job, and these can never be raised. Bosses must drop the ones for a job instead.
TEST_F(LegendPages, artifactsFromBossesCanBeRaised) {
  constexpr i64 rebirthBoss = 7660200, field = 105;
  std::set<i64> artifacts;
  for (int times = 0; times < 50; ++times) {
    World(session()).fight(field, std::array{Foes{rebirthBoss}});
    World(session()).beatFoes(deadly);
    for (auto& drop : session().character.temporary<WorldState>().drops)
      if (getNewItemType(drop.info.item_type) == ITEM_SORT_ZZZB) artifacts.insert(drop.info.item_type);
  }
  EXPECT_FALSE(artifacts.empty());
  for (i64 type : artifacts) EXPECT_TRUE(getItemUpgradeData(type)) << type;
}

/// The workshop makes dozens of artifacts at one press, and each fills a cell of the bag. Holding the button must be enough to merge them
/// all.
TEST_F(LegendPages, heldButtonMergesAllArtifacts) {
  constexpr i64 first = 7011010, fifth = 7011050, ofAnotherKind = 7021010;
  constexpr i64 inBag = 15;  // Another one is worn. An artifact of the fifth level takes 16 of the first.
  Belongings own(session());
  for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL))) own.remove(item, item.item_num);
  own.give(first, inBag);
  own.give(ofAnotherKind, 4);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {1});  // artifacts require the first class change
  the<ViewManager>().open("xiyouXY");
  step(0.5);
  const Rect at = widget("xiyouXY", "btnFusion").getWorldRect();
  const float x = at.x + at.width / 2;
  const float y = at.y + at.height / 2;
  const auto isFirstLevelMerged = [&] { return own.count(first) + own.count(ofAnotherKind) <= 1; };
  the<Screen>().touchBegan(x, y);
  for (int seconds = 0; seconds < 20 && !isFirstLevelMerged(); ++seconds) step(1);
  step(6);  // until the artifacts of higher levels are merged, too
  the<Screen>().touchEnded(x, y);
  EXPECT_EQ(own.packages().at(PACKAGE_TYPE_ZZZB).at(1).item_type, fifth);
  EXPECT_EQ(own.count(first), 0);
  EXPECT_LT(own.count(ofAnotherKind), 2);
  EXPECT_FALSE(the<ViewManager>().isOpened("GetWayView")) << "the player lacks nothing";
}

TEST_F(LegendPages, olderServersOfferMore) {
  const ServerPlayer player(session());
  auto& calendar = session().server.calendar;
  const auto exchange = [&](bool hero) { return SuitExchange({player, hero}, SuitExchange::kinds[hero]).steps.size(); };
  const auto supreme = [&] { return Supreme({player}, Supreme::kinds[0]).steps.size(); };
  const struct {
    i64 day;
    size_t forPlayer, forHero, supreme;  // how many pieces are offered on that day of the server
  } cases[] = {
      {.day = 2, .forPlayer = 6, .forHero = 6, .supreme = 2},    {.day = 3, .forPlayer = 10, .forHero = 6, .supreme = 2},
      {.day = 4, .forPlayer = 10, .forHero = 10, .supreme = 2},  {.day = 5, .forPlayer = 16, .forHero = 10, .supreme = 2},
      {.day = 8, .forPlayer = 16, .forHero = 16, .supreme = 2},  {.day = 9, .forPlayer = 16, .forHero = 16, .supreme = 2},
      {.day = 10, .forPlayer = 16, .forHero = 16, .supreme = 6},
  };
  for (auto& c : cases) {
    calendar.openDay = c.day;
    EXPECT_EQ(exchange(OfPlayer), c.forPlayer) << c.day;
    EXPECT_EQ(exchange(OfHero), c.forHero) << c.day;
    EXPECT_EQ(supreme(), c.supreme) << c.day;
  }
}
TEST_F(LegendPages, twoMoreGodRingsComeWithTheFirstMerge) {
  const ServerPlayer player(session());
  auto& calendar = session().server.calendar;
  const auto& godRings = PieceChains::kinds[2];  // the rings of the places 3 to 6
  const auto lastGodRing = [&] { return PieceChains::chainOf(PieceChains({player}, godRings).steps.back().place); };
  EXPECT_EQ(lastGodRing(), 4);
  calendar.mergeCount = 1;
  calendar.mergeDay = 1;
  EXPECT_EQ(lastGodRing(), 6);
}

/// If a piece is missing, its button only leads to the exchange, no matter how much material the player has.
TEST_F(LegendPages, buttonOfAMissingPieceDoesNotFlash) {
  const auto& guardians = DivineSuit::kinds[2];  // those of the page shenzhuanSH
  const auto suit = [&] { return DivineSuit({myself()}, guardians); };
  for (auto& piece : suit().steps)
    for (auto& demand : piece.demands)
      if (demand.itemtype) Belongings(session()).give(demand.itemtype, demand.need);
  step(0.5);
  the<ViewManager>().open("shenzhuanSH");
  const auto steps = suit().steps;
  ASSERT_TRUE(std::ranges::any_of(steps, [](auto& piece) { return !piece.item.item_id; }));
  for (size_t i = 0; i < steps.size(); ++i) {
    const bool isMissing = !steps[i].item.item_id;
    click("shenzhuanSH", ::text("equipList.%s", i));
    EXPECT_EQ(widget("shenzhuanSH", "btnFusion").flashing, !isMissing && steps[i].invites()) << i;
    EXPECT_EQ(text("shenzhuanSH", "btnFusion") == "前往兑换", isMissing) << i;
  }
}

/// The button of a missing piece leads to its exchange, or names the day on which the exchange begins.
TEST_F(LegendPages, missingPieceLeadsToItsExchange) {
  pressOnDay(4, "shenzhuanSH2", "equipList.3", "btnFusion");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"开服第5天可兑换"});
  EXPECT_FALSE(the<ViewManager>().isOpened("shenzhuanDH"));
  pressOnDay(5, "shenzhuanSH2", "equipList.3", "btnFusion");
  EXPECT_EQ(text("shenzhuanDH", "s_itemName"), getItemName(27040010));
}

/// Supreme pieces are won in the activity hall, from the server's second day on. The prize draw that is open before has none.
TEST_F(LegendPages, missingSupremePieceLeadsToTheDrawThatHasIt) {
  pressOnDay(1, "LegendRxView", "equip_items.1", "btnHC");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"热血寻宝尚未开启"});
  EXPECT_FALSE(isOpen("TlbyBaseView"));
  pressOnDay(2, "LegendRxView", "equip_items.1", "btnHC");
  EXPECT_TRUE(isOpen("ActSubTypeRXQB"));
}

/// The page shows the price of the next level, but not which turn of reincarnation it requires. If only the turn is missing, a press on the
/// button must name it.
TEST_F(LegendPages, refusalNamesTheLevelThatThePageDoesNotShow) {
  constexpr i64 hatOfLevel14 = 11110140, stone = 60032006;
  wear(hatOfLevel14, PACKAGE_TYPE_RXSZ);
  Belongings(session()).give(stone, 200);
  step(0.5);
  the<ViewManager>().open("LegendRxView");
  EXPECT_EQ(text("LegendRxView", "nextPiece.condition").find("等级需求"), std::string::npos);
  dropTips(*this);
  click("LegendRxView", "btnHC");
  step(0.3);
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), "等级不足，无法合成");
  step(2.5);  // above a window there is room for one message, so the second one comes later
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), "等级需求：9转");
}

TEST_F(LegendPages, incompleteSupremeSuitIsShownAtItsFirstLevel) {
  constexpr i64 weaponOfLevel15 = 11110150, hatOfLevel5 = 11140050;
  wear(weaponOfLevel15, PACKAGE_TYPE_RXSZ);
  wear(hatOfLevel5, PACKAGE_TYPE_RXSZ);
  the<ViewManager>().open("RxSuitTipView");
  const auto words = text("RxSuitTipView", "suits.blocks.0.suitDesc");
  EXPECT_NE(words.find("至尊套装·五阶"), words.npos) << words;
}

/// A worn ring is raised, not made again. After that, the page offers the ring's next level.
TEST_F(LegendPages, pressRaisesTheWornRing) {
  constexpr i64 shard = 60032003, first = 4010010;  // first: the ring that the player wears from the start
  Belongings(session()).give(shard, 200);
  step(0.5);
  the<ViewManager>().open("xiyouTJ");
  for (i64 level = 2; level <= 4; ++level) {
    click("xiyouTJ", "btnFusion");
    step(0.5);
    EXPECT_EQ(getEquipLevelByItemType(the<BagController>().getHasWearEquipByPos(1, PACKAGE_TYPE_RING)->item_type), level);
    the<ViewManager>().close("GainedView");
  }
  EXPECT_EQ(the<BagController>().getItemCount(first), 0);
}
TEST_F(LegendPages, firstRingIsMadeAgainOnlyIfAnotherPieceTakesIt) {
  constexpr i64 first = 4010010;  // the player wears it from the start
  const auto isMadeAgain = [] {
    const auto& kind = PieceChains::kinds[0];
    return PieceChains({myself()}, kind).steps.front().isReady();
  };
  Belongings(session()).give(60032003, 200);
  step(0.5);
  EXPECT_FALSE(isMadeAgain());
  the<ConfigManager>().replace("ItemUpgradeData", ::text("itemtype:i\ttarget_itemtype:i\treq_id:l\treq_num:l\treq_level:i\tspend_money:i\n"
                                                         "4020010\t4020020\t%s\t1\t0\t0",
                                                         first));
  EXPECT_TRUE(isMadeAgain());
}
/// Once the first ring has become the second, the page offers the third.
TEST_F(LegendPages, raisedRingShowsItsNextLevel) {
  constexpr i64 shard = 60032003, first = 4010010, third = 4010030;
  Belongings own(session());
  ASSERT_TRUE(own.take(shard, own.count(shard)));
  own.give(shard, getItemUpgradeData(first)->req_num.front());
  step(0.5);
  the<ViewManager>().open("xiyouTJ");
  click("xiyouTJ", "btnFusion");
  step(0.5);
  EXPECT_EQ(text("xiyouTJ", "rlab_name"), getItemName(third));
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("xiyouTJ");
  EXPECT_EQ(text("xiyouTJ", "rlab_name"), getItemName(third)) << "also when the page opens again";
}

/// A bubble at the button of this window invites the player to it. Once the player has opened the window, the bubble must not come any
/// more.
TEST_F(LegendPages, openingTheWindowEndsTheBubbleAtItsButton) {
  auto& bubbles = the<VipActiveController>();
  the<ViewManager>().open("LegendEquipBaseView");
  EXPECT_FALSE(the<ViewManager>().isOpened("guide_ssz_view"));
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("HudTopView");
  const bool isBubbleShown = bubbles.resultShowADLogic(BUTTON_SHENZHUANG);  // would show it if the player hadn't opened the window
  EXPECT_FALSE(isBubbleShown);
}
