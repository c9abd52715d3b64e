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

TEST_F(LegendPages, chainsEndOneLevelAboveTheWornPiece) {
  const struct {
    i64 worn;
    PackageType package;
    const char *view, *offered;
  } cases[] = {
      {7051040, PACKAGE_TYPE_ZZZB, "xiyouXY", "2 3 4 5 "},
      {7051070, PACKAGE_TYPE_ZZZB, "xiyouXY", "2 3 4 5 6 7 8 "},
      {7051150, PACKAGE_TYPE_ZZZB, "xiyouXY", "2 3 4 5 6 7 8 9 10 11 12 13 14 15 "},
      {4070010, PACKAGE_TYPE_RING, "xiyouTJ", "1 2 "},  // of rings, only the first and the next level are offered
      {4070140, PACKAGE_TYPE_RING, "xiyouTJ", "1 15 "},
  };
  constexpr i64 ofArtifact = 5, ofRing = 7;  // places where nothing is worn yet
  EXPECT_EQ(offered("xiyouXY", ofArtifact), "2 3 4 5 ");
  EXPECT_EQ(offered("xiyouTJ", ofRing), "1 ");
  for (auto& c : cases) {
    wear(c.worn, c.package);
    EXPECT_EQ(offered(c.view, getEquipPosByItemType(c.worn)), c.offered) << c.worn;
  }
}

/// The boss hall shows some artifacts as pieces for no job, and these can never be raised. Bosses must leave the ones for a job instead.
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
  constexpr i64 first = 7011010, fifth = 7011050, heap = 15;  // heap: artifacts in the bag, besides the worn one
  constexpr i64 ofAnotherKind = 7021010;
  Belongings own(session());
  for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL))) own.remove(item, item.item_num);
  own.give(first, heap);
  own.give(ofAnotherKind, 4);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {1});  // artifacts require the first class change
  the<ViewManager>().open("xiyouXY");
  step(0.5);
  const Rect at = widget("xiyouXY", "btnFusion").getWorldRect();
  const float x = at.x + at.width / 2, y = at.y + at.height / 2;
  the<Screen>().touchBegan(x, y);
  for (int seconds = 0; seconds < 20 && own.count(first) + own.count(ofAnotherKind) > 1; ++seconds) step(1);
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
    size_t role, hero, supreme;
  } cases[] = {{2, 6, 6, 2}, {3, 10, 6, 2}, {4, 10, 10, 2}, {5, 16, 10, 2}, {8, 16, 16, 2}, {9, 16, 16, 2}, {10, 16, 16, 6}};
  for (auto& c : cases) {
    calendar.openDay = c.day;
    EXPECT_EQ(exchange(OfPlayer), c.role) << c.day;
    EXPECT_EQ(exchange(OfHero), c.hero) << c.day;
    EXPECT_EQ(supreme(), c.supreme) << c.day;
  }
  const auto& godRings = PieceChains::kinds[2];  // the rings of the places 3 to 6
  const auto lastGodRing = [&] { return PieceChains::chainOf(PieceChains({player}, godRings).steps.back().place); };
  EXPECT_EQ(lastGodRing(), 4);  // before the server's first merge, there are only two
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
    click("shenzhuanSH", ::text("equipList.%s", i));
    EXPECT_EQ(widget("shenzhuanSH", "btnFusion").flashing, steps[i].invites()) << i;
    EXPECT_EQ(text("shenzhuanSH", "btnFusion") == "前往兑换", !steps[i].item.item_id) << i;
  }
}

/// The button of a missing piece leads to its exchange, or names the day on which the exchange begins.
TEST_F(LegendPages, missingPieceLeadsToItsExchange) {
  const auto press = [&](i64 day) {
    getServer().calendar.openDay = day;
    getServer().sendCalendar();
    step(0.5);
    the<ViewManager>().open("shenzhuanSH2");
    click("shenzhuanSH2", "equipList.3");
    tipsSeen(*this);  // forgets earlier tips
    click("shenzhuanSH2", "btnFusion");
    step(0.3);
  };
  press(4);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"开服第5天可兑换"});
  EXPECT_FALSE(the<ViewManager>().isOpened("shenzhuanDH"));
  press(5);
  EXPECT_EQ(text("shenzhuanDH", "s_itemName"), getItemName(27040010));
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
TEST_F(LegendPages, raisedRingShowsItsNextLevel) {
  constexpr i64 shard = 60032003, first = 4010010, third = 4010030;
  Belongings own(session());
  ASSERT_TRUE(own.take(shard, own.count(shard)));
  own.give(shard, getItemUpgradeData(first)->req_num.front());
  step(0.5);
  the<ViewManager>().open("xiyouTJ");
  click("xiyouTJ", "btnFusion");
  step(0.5);
  EXPECT_EQ(text("xiyouTJ", "rlab_name"), getItemNameTxt(third));
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("xiyouTJ");
  EXPECT_EQ(text("xiyouTJ", "rlab_name"), getItemNameTxt(third)) << "also when the page opens again";
}

TEST_F(LegendPages, windowHidesTheBubbleAtItsButton) {
  auto& bubbles = the<VipActiveController>();
  the<ViewManager>().open("LegendEquipBaseView");
  EXPECT_FALSE(the<ViewManager>().isOpened("guide_ssz_view"));
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("HudTopView");
  const bool comesBack = bubbles.resultShowADLogic(BUTTON_SHENZHUANG);
  EXPECT_FALSE(comesBack);  // the window has closed the bubble for good
}
