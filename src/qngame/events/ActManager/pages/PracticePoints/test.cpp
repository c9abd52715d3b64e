#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/events/ActManager/pages/PracticePoints/PracticePoints.h"
#include "qngame/events/ActManager/testHall.h"

namespace {
constexpr i64 pageOfPoints = 49;
/// The page on its first day. Its four batches of points cost 0, 10, 20 and 20 diamonds.
struct PracticePage : Hall {
  PracticePage() {
    beDay(1);
    openPage();
  }
  void openPage() { go(pageOfPoints); }
  void press(const char* button) {
    click("ActSubType_49", button);
    step(0.1);
  }
  void takeAllPoints() {
    for (int batch = 0; batch < 4; ++batch) press("btnBuy");
    ASSERT_EQ(held(), 400);
  }
  i64 held() { return moduleValue(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey); }
};
}  // namespace

TEST_F(PracticePage, firstBatchIsFreeAndTheOthersGetDearer) {
  dropTips(*this);
  press("btnGo");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"练功点不足"});
  press("btnBuy");  // takes the free batch
  EXPECT_EQ(held(), 100);
  for (i64 price : {10, 20, 20}) {
    const i64 before = Belongings(session()).money(Diamond);
    press("btnBuy");
    EXPECT_EQ(before - Belongings(session()).money(Diamond), price);
  }
  EXPECT_EQ(text("ActSubType_49", "btnBuy"), "已告罄");
}
TEST_F(PracticePage, drillEndsNoFightThatHasCostAnEntry) {
  takeAllPoints();
  constexpr i64 materialDungeon = 401;
  send<c2s::enter_material_fb>(materialDungeon, i64(1));
  step(0.3);
  openPage();
  press("btnGo");
  EXPECT_EQ(the<MainPlayData>().mapId, materialDungeon);
}
/// The drill takes place on the best ground that is open to the player. It uses up only the points that the player has room for.
TEST_F(PracticePage, pointsAreSpentOnTheBestDrillGround) {
  takeAllPoints();
  struct Visitor {
    i64 points;  // drill points that the player has besides those of the event
    i64 turns, vip;
  };
  const auto groundFor = [&](const Visitor& who) {
    setTurns(session(), OfPlayer, who.turns);
    setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {who.vip});
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, who.points);
    openPage();
    press("btnGo");
    const i64 ground = the<MainPlayData>().mapId;
    World(session()).leave();
    step(1);
    the<ViewManager>().close("JiaoChangResultView");
    return ground;
  };
  constexpr i64 middleGround = 523, highGround = 526, groundForVips = 527;
  EXPECT_EQ(groundFor({.points = 900, .turns = 1, .vip = 0}), middleGround);
  EXPECT_EQ(held(), 300);  // a player can hold 1000 points: 100 of the event's 400 fit
  EXPECT_EQ(groundFor({.points = 900, .turns = 15, .vip = 0}), highGround);
  EXPECT_EQ(groundFor({.points = 100, .turns = 15, .vip = 1}), groundForVips);
  EXPECT_EQ(held(), 0);
}

TEST_F(Hall, leftoverPracticePointsBecomeExperience) {
  beDay(7);
  setModule(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey, 100);
  dropTips(*this);
  passDay();
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey), 0);
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "练功豪礼已结束，剩余的100练功点已化为经验"), 1);
}

/// The table may bring the event back, as after a merge. Its points must then be for sale again.
TEST_F(Hall, practicePointsAreSoldWheneverTheEventComesBack) {
  beDay(70);  // long after the event
  Act again = *hall.findAct(badgeOf(pageOfPoints));
  again.begin = Time::getZoreTime(myself().now());
  EXPECT_FALSE(PracticePoints(again).isSoldOut());
}
