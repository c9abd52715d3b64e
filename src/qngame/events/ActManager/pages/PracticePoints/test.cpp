#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/events/ActManager/pages/PracticePoints/PracticePoints.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, practicePointsAreSpentOnTheDrillGround) {
  beDay(1);
  go(49);
  const auto held = [this] { return moduleValue(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey); };
  const auto press = [this](const char* button) {
    click("ActSubType_49", button);
    step(0.1);
  };
  tipsSeen(*this);
  press("btnGo");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"练功点不足"});
  press("btnBuy");  // the first batch is free
  EXPECT_EQ(held(), 100);
  for (i64 price : {10, 20, 20}) {  // the price rises with the number of points already bought today
    const i64 before = Belongings(session()).money(Diamond);
    press("btnBuy");
    EXPECT_EQ(before - Belongings(session()).money(Diamond), price);
  }
  EXPECT_EQ(text("ActSubType_49", "btnBuy"), "已告罄");
  send<c2s::enter_material_fb>(i64(401), i64(1));
  step(0.3);
  go(49);
  press("btnGo");
  EXPECT_EQ(the<MainPlayData>().mapId, 401) << "the drill mustn't end a fight that has cost an entry";
  World(session()).leave();
  step(1);
  struct Visit {
    i64 points;  // drill points that the player has besides those of the event
    i64 turns, vip;
    i64 ground;  // the best ground that the player can enter
  };
  const auto enterWith = [&](const Visit& visit) {
    setTurns(session(), OfPlayer, visit.turns);
    setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {visit.vip});
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, visit.points);
    go(49);
    press("btnGo");
    EXPECT_EQ(the<MainPlayData>().mapId, visit.ground);
    World(session()).leave();
    step(1);
    the<ViewManager>().close("JiaoChangResultView");
  };
  enterWith({.points = 900, .turns = 1, .vip = 0, .ground = 523});  // a player can hold 1000 points: 100 of the event's 400 fit
  EXPECT_EQ(held(), 300);
  enterWith({.points = 900, .turns = 15, .vip = 0, .ground = 526});
  enterWith({.points = 100, .turns = 15, .vip = 1, .ground = 527});
  EXPECT_EQ(held(), 0);
}

TEST_F(Hall, leftoverPracticePointsBecomeExperience) {
  beDay(7);
  setModule(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey, 100);
  tipsSeen(*this);
  passDay();
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey), 0);
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "练功豪礼已结束，剩余的100练功点已化为经验"), 1);
}

/// The table may bring the event back, as after a merge. Its points must then be for sale again.
TEST_F(Hall, practicePointsAreSoldWheneverTheEventComesBack) {
  beDay(70);
  Act again = *hall.findAct(badgeOf(49));
  again.begin = Time::getZoreTime(myself().now());
  EXPECT_FALSE(PracticePoints(again).isSoldOut());
}
