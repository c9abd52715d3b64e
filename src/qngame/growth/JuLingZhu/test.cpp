#include "core/ask/corequestions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "playing.h"
#include "qngame/growth/JuLingZhu/JuLingZhuController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct ExpBeads : Playing {
  static constexpr i64 firstBead = 35010010, secondBead = firstBead + 10;
  static constexpr i64 gainOfFirstBead = 1389;  // experience a second
  static constexpr i64 jade = 60018001;         // better beads are made with it
  void passTime(double seconds) {
    getServer().calendar.ahead += seconds;
    getServer().sendCalendar();
    step(0.3);
  }
  void give(i64 item) {
    Belongings(session()).give(item);
    step(0.3);
  }
  void wear(i64 bead) {
    give(bead);
    the<BagController>().equipPutOn(the<BagController>().getItemDataByTypeId(bead).front());
    step(0.3);
  }
  static bool offers(HudIcon icon) { return std::ranges::count(the<HudController>().tipIcons(), icon); }
  static ExpBead now() { return ExpBead(myself()); }
  /// Makes the next better bead out of one in the bag, as the workshop does.
  void makeBetter(i64 bead) {
    const auto idOf = [](i64 item) { return the<BagController>().getItemDataByTypeId(item).front().item_id; };
    const i64 times = 1;
    send<c2s::item_formula>(bead + 10, List{idOf(bead), idOf(jade)}, times, bool(OfPlayer));
    step(0.3);
  }
};
}  // namespace

TEST_F(ExpBeads, beadFillsUpAndIsEmptied) {
  login(Warrior, 300);
  EXPECT_EQ(now().held, 0);
  wear(firstBead);
  the<ViewManager>().open("JuLingZhuView");
  click("JuLingZhuView", "btnGet");
  EXPECT_TRUE(sent<c2s::take_item_exp>().empty());  // the bead doesn't hold enough yet

  constexpr i64 seconds = 72, full = 120000000;
  passTime(seconds);
  EXPECT_NEAR(double(now().held), seconds * gainOfFirstBead, 2 * gainOfFirstBead);
  passTime(2 * Time::day);
  EXPECT_EQ(now().held, full);
  wear(secondBead);  // the new bead keeps the experience, and has more room
  EXPECT_EQ(now().most, 126096000);
  EXPECT_GE(now().held, full);

  const i64 exp = the<MainPlayData>().exp;
  const i64 level = the<MainPlayData>().level;
  the<ViewManager>().open("JuLingZhuView");
  click("JuLingZhuView", "btnGet");
  step(0.3);
  EXPECT_TRUE(the<MainPlayData>().exp != exp || the<MainPlayData>().level > level);
  EXPECT_LT(now().held, ExpBead::EXP_CAN_GET);
}
TEST_F(ExpBeads, iconComesBackAnHourAfterALookAtTheBead) {
  login(Warrior, 300);
  EXPECT_FALSE(offers(ChatViewTips::JuLingZhu));
  wear(firstBead);
  EXPECT_TRUE(offers(ChatViewTips::JuLingZhu));
  the<ViewManager>().open("JuLingZhuView");
  the<ViewManager>().close("JuLingZhuView");
  step(0.1);
  EXPECT_FALSE(offers(ChatViewTips::JuLingZhu));
  getServer().calendar.ahead += Time::hour + 1;
  getServer().sendCalendar();
  step(11);  // badges and offers look at the clock every ten seconds
  EXPECT_TRUE(offers(ChatViewTips::JuLingZhu));
}
TEST_F(ExpBeads, madeBeadIsPutOnAndTakesOverTheExperience) {
  login(Warrior, 300);
  const auto improveNewBead = [&](i64 bead) {
    give(bead);
    Belongings(session()).give(jade, 10);
    step(0.3);
    makeBetter(bead);
  };
  improveNewBead(firstBead);
  ASSERT_EQ(now().level, 2) << "the second bead should be worn";

  passTime(Time::hour);
  const i64 heldBySecond = now().held;
  EXPECT_GT(heldBySecond, ExpBead::EXP_CAN_GET);

  improveNewBead(secondBead);
  ASSERT_EQ(now().level, 3) << "the third bead should be worn";
  EXPECT_NEAR(double(now().held), double(heldBySecond), double(heldBySecond) / 1000);
}
TEST_F(ExpBeads, newBeadStaysInTheBagUntilItCanBeWorn) {
  login(Warrior, 79);  // without a turn of reincarnation, which beads require
  give(firstBead);
  Belongings(session()).give(jade, 2);
  step(0.3);
  makeBetter(firstBead);
  EXPECT_EQ(now().level, 0);  // no bead is worn
  EXPECT_EQ(the<BagController>().getItemCount(secondBead), 1);
}
TEST_F(ExpBeads, workshopOffersToTakeTheWornBeadOff) {
  login(Warrior, 300);
  wear(firstBead);
  Belongings(session()).give(jade, 2);
  TransportUtil::go(SYS_BAG, 5, 6);  // the workshop's beads
  click("FurnacePropFusion", "right.btnFusion");
  click("GetWayView", "ways.0");
  step(0.3);
  click("FurnacePropFusion", "right.btnFusion");
  step(0.3);
  EXPECT_EQ(now().level, 2);
}
/// The workshop makes a better bead only out of one in the bag, so the worn bead must be taken off first.
TEST_F(ExpBeads, beadThatWasTakenOffKeepsItsExperience) {
  login(Warrior, 300);
  wear(firstBead);
  passTime(Time::hour);
  const i64 held = now().held;
  ASSERT_GT(held, ExpBead::EXP_CAN_GET);
  the<ViewManager>().open("JuLingZhuView");
  click("JuLingZhuView", "bead");
  click("ItemTipView", "btnRight");
  step(0.3);
  ASSERT_EQ(now().level, 0);
  Belongings(session()).give(jade, 2);
  passTime(Time::hour);  // nobody wears the bead during this hour
  makeBetter(firstBead);
  ASSERT_EQ(now().level, 2);                                           // the new bead has been put on
  EXPECT_NEAR(double(now().held), double(held), double(held) / 1000);  // worn beads gain a little with each step() of this test
}
TEST_F(ExpBeads, windowSellsABeadAndPutsItOn) {
  login(Warrior, 79);  // without a turn of reincarnation, which beads require
  the<ViewManager>().open("JuLingZhuView");
  click("JuLingZhuView", "btnGet");
  EXPECT_FALSE(isOpen("QuickBuyView"));
  setTurns(session(), OfPlayer, 1);
  step(0.3);
  click("JuLingZhuView", "btnGet");
  EXPECT_TRUE(isOpen("QuickBuyView"));
  the<ViewManager>().close("QuickBuyView");
  give(firstBead);
  click("JuLingZhuView", "btnGet");
  step(0.3);
  EXPECT_EQ(now().level, 1);
}
TEST_F(ExpBeads, membersEmptyTheBeadMoreOften) {
  login(Warrior, 300);
  wear(firstBead);
  const auto setVip = [&](i64 vip) {
    setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {vip});
    step(0.2);
  };
  setVip(0);
  const auto emptyOnce = [&] {
    passTime(120);  // until the bead holds enough
    send<c2s::take_item_exp>();
    step(0.2);
  };
  const auto emptyAll = [&] {
    i64 times = 0;
    for (; now().usesLeft; ++times) emptyOnce();
    emptyOnce();
    EXPECT_GE(now().held, ExpBead::EXP_CAN_GET) << "the server allows it more often than the page says";
    return times;
  };
  EXPECT_EQ(emptyAll(), 10);
  setVip(3);
  EXPECT_EQ(emptyAll(), 4);  // on the same day
  passTime(Time::day);
  EXPECT_EQ(now().usesLeft, 14);
}
TEST_F(ExpBeads, pillIsOfferedWithinItsLevels) {
  struct Case {
    i64 level, pill;
    bool hero, fits;
  };
  login(Warrior, 120);
  const auto fits = [](i64 pill, bool hero) { return isCanUseJingyanZsItem(myself(), pill, hero); };
  for (auto& c : {Case{119, 60014201, OfPlayer, false}, Case{120, 60014201, OfPlayer, true}, Case{200, 60014204, OfPlayer, false},
                  Case{201, 60014204, OfPlayer, true}, Case{140, 60014301, OfHero, true}, Case{141, 60014301, OfHero, false},
                  Case{141, 60014302, OfHero, true}, Case{141, 60014302, OfPlayer, false}}) {
    server(s2c::role_attrib{c.hero, {ROLEATTRIB_LEVEL}, {c.level}});
    EXPECT_EQ(fits(c.pill, c.hero), c.fits) << c.level << " " << c.pill;
  }
}
TEST_F(ExpBeads, pillRaisesByTenLevels) {
  constexpr i64 pill = 60014201, heroPill = 60014301;
  login(Warrior, 130);
  give(heroPill);
  const i64 power = the<MainHeroData>().fight;
  EXPECT_TRUE(offers(ChatViewTips::JingyanZs2));
  the<HudController>().OnTipIconClicked(ChatViewTips::JingyanZs2);
  click("HeroJingyanZsView", "btnSure");
  step(0.3);
  EXPECT_EQ(the<MainHeroData>().level, 140);
  EXPECT_GT(the<MainHeroData>().fight, power);
  EXPECT_EQ(the<MainPlayData>().level, 130);
  give(pill);
  the<HudController>().OnTipIconClicked(ChatViewTips::JingyanZs1);
  click("JingyanZsView", "btnSure");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().level, 140);
  EXPECT_EQ(Belongings(session()).count(pill), 0);
  EXPECT_FALSE(offers(ChatViewTips::JingyanZs1));
}
/// A look at the bead hides its icon for an hour, but not from a player who logs in afterwards on the same device.
TEST_F(ExpBeads, nextPlayerIsOfferedTheBead) {
  login(Warrior, 300);
  wear(firstBead);
  the<ViewManager>().open("JuLingZhuView");
  step(0.3);

  ask(Ask::onBackLogin{});
  login(Warrior, 300);  // this test's server has only one character, which stands for the next player, too, and still wears the bead
  step(1);
  EXPECT_TRUE(offers(ChatViewTips::JuLingZhu));
}
