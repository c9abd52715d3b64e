#include "core/ui/format.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/dungeons/PracticeRoom/constData/PracticeRoomConst.h"
#include "qngame/shared/Hud/HudController.h"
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
    me.vipLevel = now.vip;
  }
};
}  // namespace

TEST_F(DrillGround, thePageShowsTheGroundsAroundThePlayersLevel) {
  struct Case {
    Growth player;
    std::vector<i64> rows{};  // the grounds that the page shows, rows of DrillGroundData
    size_t chosen = 0;
  };
  for (auto& c : {Case{.player = {.level = 89}, .rows = {1, 2, 7}}, Case{.player = {.level = 150}, .rows = {2, 3, 7}},
                  Case{.player = {.turns = 1, .vip = 1}, .rows = {3, 4, 7}, .chosen = 2}, Case{.player = {.turns = 1}, .rows = {3, 4, 7}},
                  Case{.player = {.turns = 15, .vip = 1}, .rows = {6, 7}, .chosen = 1}}) {
    be(c.player);
    the<ViewManager>().open("PracticeRoomView");
    const auto count = i64(widget("PracticeRoomView", "pgvList").children.size());
    EXPECT_EQ(count, i64(c.rows.size())) << c.player.turns << "/" << c.player.level;
    for (size_t i = 0; i < c.rows.size(); ++i) {
      const auto* row = table<DrillGroundData>().find(c.rows[i]).operator->();
      EXPECT_EQ(widget("PracticeRoomView", ::text("pgvList.%s.picture", i)).picture, ::text("practiceroom_%s.png", row->name));
      EXPECT_EQ(widget("PracticeRoomView", ::text("pgvList.%s.select", i)).visible, i == c.chosen);
    }
    the<ViewManager>().close("PracticeRoomView");
  }
}
TEST_F(DrillGround, aPointASecondBecomesExperience) {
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
  EXPECT_FALSE(shows(99));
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
  EXPECT_EQ(text("JiaoChangResultView", "blabExp"), getFormatNum(value));
}
TEST_F(DrillGround, theDailyGiftIsWholeEvenNearTheLimit) {
  using namespace PracticeRoomConst;
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, Max_JingLi - 10);
  step(0.1);
  for (int press = 0; press < 2; ++press) send<c2s::take_daily_vim>();
  step(0.2);
  constexpr i64 all = Max_JingLi - 10 + AWARD_NUM;  // goes beyond the limit
  EXPECT_EQ(the<MainPlayData>().getJingLi(), all);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_EQ(the<MainPlayData>().getJingLi(), all);
  send<c2s::enter_drill_fround>(groundForVips);
  step(1.5);
  EXPECT_GE(the<MainPlayData>().getJingLi(), all - 2);
}
/// The page is part of two windows: an icon on the main screen opens one of them, the command that leads to training opens the other. The
/// command must find the page even while it is open in the first one.
TEST_F(DrillGround, theCommandForTrainingFindsThePage) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, PracticeRoomConst::Max_JingLi);
  step(0.3);
  the<ViewManager>().open("PracticeRoomBaseView");
  click("PracticeRoomView", "btn_award");
  click("PracticeRoomAwardView", "btn");
  step(0.3);
  click("QuestionView", "btnFirst");
  step(2);  // the character may have to walk a few steps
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
  login(Warrior, 50);
  for (const i64 percent : {80, 95}) {
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, PracticeRoomConst::Max_JingLi * percent / 100);
    step(0.3);
  }
  EXPECT_FALSE(comes("JingLiFullView"));
}
TEST_F(DrillGround, aWarningComesWhenTheStoreIsNearlyFull) {
  login(Warrior, 300);
  const auto fill = [this](i64 percent) {
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, PracticeRoomConst::Max_JingLi * percent / 100);
    step(0.3);
  };
  fill(80);
  World(session()).enterMap(601);  // this map is a dungeon
  fill(95);
  EXPECT_FALSE(comes("JingLiFullView"));
  World(session()).leave();
  EXPECT_TRUE(comes("JingLiFullView"));
  step(660);  // the warning closes if nobody answers: otherwise it would stay until the morning
  EXPECT_FALSE(isOpen("JingLiFullView"));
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
