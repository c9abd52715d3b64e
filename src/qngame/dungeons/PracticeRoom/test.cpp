#include "core/ui/format.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/dungeons/PracticeRoom/constData/PracticeRoomConst.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"
#include "seen.h"

namespace {
constexpr i64 firstGround = PracticeRoomConst::firstMap, groundForVips = PracticeRoomConst::lastMap;

struct DrillGround : Playing {
  struct Growth {
    i64 turns = 0, level = 0, vip = 0;
  };
  static void be(const Growth& now) {
    auto& me = the<MainPlayData>();
    me.metemLevel = now.turns;
    me.level = now.level;
    me.update(ROLEATTRIB_VIP_LEVEL, now.vip);
  }
  void fillStoreTo(i64 percent) {
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, PracticeRoomConst::Max_JingLi * percent / 100);
    step(0.3);
  }
};
}  // namespace

TEST_F(DrillGround, thePageShowsTheGroundsAroundThePlayersLevel) {
  constexpr i64 forVips = 7;
  const struct Case {
    Growth player;
    std::vector<i64> shown;  // rows of DrillGroundData
    i64 selected;            // one of them
  } cases[] = {
      {.player = {.level = 89}, .shown = {1, 2, forVips}, .selected = 1},
      {.player = {.level = 150}, .shown = {2, 3, forVips}, .selected = 2},
      {.player = {.turns = 1, .vip = 1}, .shown = {3, 4, forVips}, .selected = forVips},
      {.player = {.turns = 1}, .shown = {3, 4, forVips}, .selected = 3},
      {.player = {.turns = 15, .vip = 1}, .shown = {6, forVips}, .selected = forVips},
  };
  for (auto& c : cases) {
    be(c.player);
    the<ViewManager>().open("PracticeRoomView");
    EXPECT_EQ(widget("PracticeRoomView", "pgvList").children.size(), c.shown.size()) << c.player.turns << "/" << c.player.level;
    for (size_t i = 0; i < c.shown.size(); ++i) {
      const auto ground = table<DrillGroundData>().find(c.shown[i]);
      EXPECT_EQ(widget("PracticeRoomView", ::text("pgvList.%s.picture", i)).picture, ::text("practiceroom_%s.png", ground->name));
      EXPECT_EQ(widget("PracticeRoomView", ::text("pgvList.%s.select", i)).visible, c.shown[i] == c.selected);
    }
    the<ViewManager>().close("PracticeRoomView");
  }
}
TEST_F(DrillGround, theButtonIsNoLongerGreyOnceThePlayerIsAMember) {
  login(Warrior, 300);
  be({.turns = 1});
  fillStoreTo(100);
  the<ViewManager>().open("PracticeRoomView");
  click("PracticeRoomView", "pgvList.2");  // the ground for VIPs
  const Widget& button = widget("PracticeRoomView", "btnGo");
  EXPECT_TRUE(button.grey);
  be({.turns = 1, .vip = 1});
  EXPECT_FALSE(button.grey);
}
TEST_F(DrillGround, theDrillEndsOnceAllPointsAreUsedUp) {
  login(Warrior, 300);
  const i64 home = the<MainPlayData>().mapId;
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, 3);
  step(0.1);
  the<ViewManager>().open("PracticeRoomView");
  click("PracticeRoomView", "btnGo");
  step(1.2);
  ASSERT_EQ(the<MainPlayData>().mapId, groundForVips);
  step(4);
  EXPECT_EQ(the<MainPlayData>().getJingLi(), 0);
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_TRAINING_SPENT), 3);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  EXPECT_NE(text("JiaoChangResultView", "rlabSpend").find(">3</font>练功点"), std::string::npos);
  the<ViewManager>().close("JiaoChangResultView");
  the<ViewManager>().open("PracticeRoomView");
  click("PracticeRoomView", "btnGo");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"练功点不足，无法进入"});
}
TEST_F(DrillGround, theMainScreenShowsUnusedPoints) {
  login(Warrior, 300);
  const auto shows = [this](i64 points) {
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, points);
    step(0.1);
    return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::drillPoints) == 1;
  };
  EXPECT_FALSE(shows(99));  // too few to remind the player
  EXPECT_TRUE(shows(100));
  the<ViewManager>().open("PracticeRoomView");
  click("PracticeRoomView", "auto_red");  // switches the reminder off
  EXPECT_FALSE(shows(100));
}
TEST_F(DrillGround, aPointIsWorthWhatThePagePromises) {
  login(Warrior, 300);
  setTurns(session(), OfPlayer, 12);  // each turn of reincarnation makes a point worth more
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, 1);
  step(0.1);
  const i64 value = the<PracticeRoomController>().getAwardExp(PracticeRoomController::getLgfConfByMap(groundForVips).base_exp);
  send<c2s::enter_drill_fround>(groundForVips);
  step(3);
  EXPECT_EQ(text("JiaoChangResultView", "blabExp"), std::to_string(value));
}
/// Only the daily gift may lead beyond the limit. Neither a second gift nor the points that each new day brings may change that number.
TEST_F(DrillGround, theDailyGiftIsWholeEvenNearTheLimit) {
  using namespace PracticeRoomConst;
  constexpr i64 before = Max_JingLi - 10;
  constexpr i64 withGift = before + AWARD_NUM;
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, before);
  step(0.1);
  send<c2s::take_daily_vim>();
  send<c2s::take_daily_vim>();  // refused: there is one gift a day
  step(0.2);
  EXPECT_EQ(the<MainPlayData>().getJingLi(), withGift);

  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_EQ(the<MainPlayData>().getJingLi(), withGift);

  send<c2s::enter_drill_fround>(groundForVips);
  step(1.5);
  EXPECT_GE(the<MainPlayData>().getJingLi(), withGift - 2);  // the ground uses up a point each second
}
/// The page is part of two windows: an icon on the main screen opens one of them, the command that leads to training opens the other. The
/// command must find the page even while it is open in the first one.
TEST_F(DrillGround, theCommandForTrainingFindsThePage) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, PracticeRoomConst::Max_JingLi);
  step(0.3);
  the<ViewManager>().open("PracticeRoomBaseView");
  click("PracticeRoomView", "btn_award");
  click("PracticeRoomAwardView", "btn");  // has no room for more points, and asks whether the player wants to train
  step(0.3);
  click("QuestionView", "btnFirst");  // yes: this runs the command
  step(2);                            // the character may have to walk a few steps
  auto* page = the<ViewManager>().getOpenedUI("PracticeRoomView");
  ASSERT_TRUE(page);
  EXPECT_EQ(page->getWindow().getName(), "ChallengelBaseView");
  EXPECT_TRUE(page->isShow());
}
TEST_F(DrillGround, theForecastCountsOnlyLevelsThatAreReached) {
  constexpr i64 level = 100;
  be({.level = level});
  auto& room = the<PracticeRoomController>();
  const auto levelsFor = [&](i64 points) { return room.getPreExpAndLevel(firstGround, points).levels; };
  const i64 valueOfPoint = room.getAwardExp(PracticeRoomController::getLgfConfByMap(firstGround).base_exp);
  the<MainPlayData>().exp = expToNextLevel(level) - valueOfPoint;
  EXPECT_EQ(levelsFor(0), 0);
  EXPECT_EQ(levelsFor(1), 0);
  ++the<MainPlayData>().exp;
  EXPECT_EQ(levelsFor(1), 1);
  EXPECT_GT(levelsFor(1'000'000'000'000), 1);  // the forecast ends with the table of levels
}
TEST_F(DrillGround, noWarningComesBeforeThePlayerMayTrain) {
  login(Warrior, 50);  // the drill ground opens at level 90
  fillStoreTo(80);
  fillStoreTo(95);  // players who may train are warned when the store rises above 90%
  EXPECT_FALSE(comes("JingLiFullView"));
}
/// The warning that the store is nearly full waits until the player is out of the dungeon. If nobody answers, it closes by itself, so that
/// it doesn't hold up an absent player until the morning.
TEST_F(DrillGround, theWarningNeitherDisturbsADungeonNorStaysForever) {
  constexpr i64 dungeon = 601;
  login(Warrior, 300);
  fillStoreTo(80);
  World(session()).enterMap(dungeon);
  fillStoreTo(95);
  EXPECT_FALSE(comes("JingLiFullView"));
  World(session()).leave();
  EXPECT_TRUE(comes("JingLiFullView"));
  step(660);
  EXPECT_FALSE(isOpen("JingLiFullView"));
}
TEST_F(DrillGround, aWarningThatWaitedForAWindowComesAfterTheDungeon) {
  constexpr i64 dungeon = 601;
  login(Warrior, 300);
  fillStoreTo(80);
  the<ViewManager>().open("JingJieBaseView");
  fillStoreTo(95);  // the warning waits until the window is closed
  World(session()).enterMap(dungeon);
  step(0.3);
  the<ViewManager>().close("JingJieBaseView");
  EXPECT_FALSE(comes("JingLiFullView"));
  World(session()).leave();
  EXPECT_TRUE(comes("JingLiFullView"));
}
TEST_F(DrillGround, noWarningComesOnADrillGround) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, PracticeRoomConst::Max_JingLi - PracticeRoomConst::AWARD_NUM);
  step(0.3);
  the<ViewManager>().open("PracticeRoomBaseView");
  click("PracticeRoomView", "btn_award");
  click("PracticeRoomAwardView", "btn");  // the gift fills the store, but the warning waits until all windows are closed
  step(0.3);
  the<ViewManager>().close("PracticeRoomAwardView");
  click("PracticeRoomView", "btnGo");
  step(3);
  ASSERT_TRUE(the<PracticeRoomController>().isInJiaoChangMap());
  EXPECT_FALSE(comes("JingLiFullView"));
}
