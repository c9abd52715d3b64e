#include "heldline.h"
#include "localserver/recharge.h"
#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"
#include "qngame/events/ActManager/pages/LuckyEggs/LuckyEggs.h"
#include "qngame/events/ActManager/pages/LuckySpin/LuckySpin.h"
#include "qngame/events/ActManager/pages/Turntable/Turntable.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, eggShowsItsPrizeAfterTheShellHasFallen) {
  beDay(15);
  recharge(session(), greatPayment);
  go(20);
  const auto isSeen = [this] { return widget("ActSubType_20", "eggList.3.itemParent").visible; };
  const auto left = text("ActSubType_20", "releaseStr");
  click("ActSubType_20", "eggList.3");
  step(0.3);
  EXPECT_FALSE(isSeen());
  step(1);
  EXPECT_TRUE(isSeen());
  EXPECT_NE(text("ActSubType_20", "releaseStr"), left);
}
TEST_F(Hall, smashedEggStaysBrokenUntilTheAnswer) {
  beDay(15);
  recharge(session(), greatPayment);
  go(20);
  const auto picture = [this] { return std::string(widget("ActSubType_20", "eggList.3.eggItem").picture); };
  const auto whole = picture();
  {
    const HeldLine line;
    click("ActSubType_20", "eggList.3");
    step(0.9);  // longer than the shell takes to fall
    EXPECT_NE(picture(), whole);
  }
  step(0.2);
  EXPECT_TRUE(widget("ActSubType_20", "eggList.3.itemParent").visible);
}
/// The eggs' numbers are stored from certain keys on. If those keys were too close together, one number would stand for an egg and for
/// payments: a player who pays would find that egg broken.
TEST_F(Hall, eachEggHasItsOwnNumber) {
  for (const i64 merges : {0, 1}) {
    beDay(1, merges);
    for (const Act& act : std::vector(hall.getActs())) {
      if (act.view != "ActSubType_20") continue;
      std::set<i64> numbers{act.keys[LuckyEggs::Paid], act.keys[LuckyEggs::Smashed]};
      for (i64 egg = 1; egg <= LuckyEggs::size; ++egg)
        for (auto place : {LuckyEggs::Types, LuckyEggs::Nums}) numbers.insert(act.keys[place] + egg);
      EXPECT_EQ(std::ssize(numbers), 2 + 2 * LuckyEggs::size) << act.title;
    }
  }
}
/// When a page closes, the server must use up the strokes, throws and spins that the player has earned. Otherwise they would be lost.
TEST_F(Hall, unusedPlaysAreMadeWhenTheirPageCloses) {
  struct Case {
    std::string_view view;
    i64 lastDay, merges;
    bool (*canPlay)(const Act& act);
  };
  for (auto& [view, day, merges, canPlay] : {Case{"ActSubType_20", 21, 0, [](auto& act) { return LuckyEggs(act).smashes > 0; }},
                                             {"ActSubType_110", 28, 0, [](auto& act) { return bool(DiceBoard(act).canGo()); }},
                                             {"ActSubType_24", 7, 1, [](auto& act) { return Turntable(act).wheels.front().isReady(); }},
                                             {"ActSubType_118", 11, 0, [](auto& act) { return LuckySpin(act).spins > 0; }}}) {
    SCOPED_TRACE(view);
    beDay(day, merges);
    const auto acts = hall.getActs();
    const auto act = std::ranges::find_if(acts, [&](auto& each) { return each.view == view && each.open; });
    ASSERT_NE(act, acts.end());
    recharge(session(), greatPayment);
    countHunts(session(), 20);
    step(0.1);
    EXPECT_TRUE(canPlay(*act));
    const auto before = wealthOf(session());
    passDay();
    EXPECT_FALSE(canPlay(*act));
    EXPECT_NE(wealthOf(session()), before);
  }
}
