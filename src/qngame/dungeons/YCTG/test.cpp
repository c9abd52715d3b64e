#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/Rank/server.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/YCTG/HeavenPass.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"

namespace {
struct HeavenPasses : Playing {
  HeavenPasses() {
    login(Warrior, 300);
    server(s2c::role_attrib{false, {ROLEATTRIB_TURNPOST_LEVEL}, {20}});
    setModule(session(), MODULE_TYPE_TURNPOST, 1, 20);
    step(0.1);
  }
  static HeavenPass pass() { return HeavenPass(myself()); }
  void set(std::initializer_list<std::pair<i64, i64>> values) {
    for (auto [key, value] : values) setModule(session(), MODULE_TYPE_HEAVEN_PASS, key, value);
    step(0.1);
  }
  void winFight() {
    for (int blows = 0; blows < 400 && World(session()).countFoes(); ++blows) {
      World(session()).beatFoes(50000);
      step(0.05);
    }
    step(timeToFall + 0.3);
  }
};
}  // namespace

TEST_F(HeavenPasses, eachLevelHasThreeBitsForItsStars) {
  set({{1, 7}});
  EXPECT_EQ(pass().getTheLvStarNum(1), 2);
  EXPECT_EQ(pass().getTheLvStarNum(2), 0);
  EXPECT_EQ(viewName(100), "10-10");
  EXPECT_EQ(viewName(101), "1-1");
  set({{HEAVEN_PASS_DIFFICULTY, 2}});  // earlier difficulties have all stars, later ones have none
  EXPECT_EQ(pass().getTheLvStarNum(5), 3);
  EXPECT_EQ(pass().getTheLvStarNum(101), 2);
  EXPECT_EQ(pass().getTheLvStarNum(201), 0);
  set({{HEAVEN_PASS_DIFFICULTY, 9}});  // a difficulty that no server should send
  EXPECT_EQ(pass().difficulty(), YCTGConst::difficulties);
}
TEST_F(HeavenPasses, theTenthLevelOfAChapterMayBeLeftOut) {
  for (auto [passed, last] : {std::pair<i64, i64>{0, 1}, {8, 9}, {9, 11}, {10, 11}}) {
    set({{HEAVEN_PASS_LEVELS, passed}});
    EXPECT_TRUE(pass().mayFight(last)) << passed;
    EXPECT_FALSE(pass().mayFight(last + 1)) << passed;
  }
}
TEST_F(HeavenPasses, theNextDifficultyAsksForAllStarsAndGivesTheirPrizes) {
  set({{HEAVEN_PASS_STARS, 300}, {HEAVEN_PASS_LEVELS, 100}, {HEAVEN_PASS_STAR_PRIZES, (i64(1) << 30) - 2}});
  EXPECT_TRUE(pass().checkCurDiffHaveAward());
  EXPECT_EQ(pass().getUnlockStage(), 0);
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_STAR_PRIZE), i64(10), i64(30));
  step(0.3);
  EXPECT_EQ(pass().getUnlockStage(), 2);
  constexpr i64 firstBox = 60371002;
  const i64 before = myself().owned(firstBox);
  the<ViewManager>().open("YCTGDiffSelect");
  click("YCTGDiffSelect", "difficultList.1");
  step(0.3);
  EXPECT_GE(myself().owned(firstBox), before + 5);  // the player also gets the unopened boxes of the chapters
  EXPECT_EQ(pass().difficulty(), 2);
  EXPECT_EQ(pass().getCurDiffcultStarNum(), 0);
  EXPECT_FALSE(pass().checkCurDiffHaveAward());
}
TEST_F(HeavenPasses, theLastDifficultyPaysWithItsLastStar) {
  constexpr i64 all = (i64(1) << 31) - 2, ofTheLast = i64(7) << 28;
  set({{HEAVEN_PASS_DIFFICULTY, YCTGConst::difficulties}, {HEAVEN_PASS_LEVELS, 299}, {HEAVEN_PASS_STARS, 897}});
  for (i64 chapter = 1; chapter <= 10; ++chapter) set({{chapter, chapter < 10 ? all : all & ~ofTheLast}});
  server(s2c::role_attrib{false, {ROLEATTRIB_TURNPOST_LEVEL}, {23}});
  setModule(session(), MODULE_TYPE_TURNPOST, 1, 23);
  const auto& prizes = nth(YCTGConst::DIFFICULTY, YCTGConst::difficulties);
  const i64 before = myself().owned(prizes.prize_types[0]);
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(300), i64(0));
  step(0.5);
  winFight();
  EXPECT_EQ(pass().getCurDiffcultStarNum(), YCTGConst::STAGE_TOTAL_STAR_NUM);
  EXPECT_EQ(myself().owned(prizes.prize_types[0]), before + prizes.prize_nums[0]);
}
TEST_F(HeavenPasses, theNextDifficultyHasABadge) {
  constexpr i64 all = (i64(1) << 31) - 2;
  set({{HEAVEN_PASS_LEVELS, 100}, {HEAVEN_PASS_STAR_PRIZES, all}, {HEAVEN_PASS_CHAPTER_BOXES, all}, {HEAVEN_PASS_STARS, 299}});
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_BOX), i64(0), i64(0));
  step(1);
  const auto calls = [] { return the<RedDotManager>().isRedById(100271000); };
  EXPECT_FALSE(calls());
  set({{HEAVEN_PASS_STARS, 300}});
  step(1);
  EXPECT_TRUE(calls());
}
TEST_F(HeavenPasses, theNextLevelKeepsItsBadgeAfterALostConnection) {
  the<ViewManager>().open("YCTGBaseView");
  ASSERT_TRUE(widget("YCTGView", "levels.0").redDot);
  line().cut();
  step(6);
  EXPECT_TRUE(widget("YCTGView", "levels.0").redDot);
}
TEST_F(HeavenPasses, aPrizeOutOfReachIsShownWithoutCelebration) {
  the<ViewManager>().open("YCTGBaseView");
  click("YCTGView", "prizes.0");
  EXPECT_TRUE(isOpen("AwardPreview"));
  EXPECT_FALSE(isOpen("xunBaoAwardResult"));
}
TEST_F(HeavenPasses, aLevelIsFoughtWonAndLeft) {
  const i64 home = the<MainPlayData>().mapId;
  the<ViewManager>().open("YCTGBaseView");
  EXPECT_TRUE(widget("YCTGView", "levels.0").redDot);
  EXPECT_FALSE(widget("YCTGView", "levels.1").redDot);
  click("YCTGView", "levels.0");
  click("YCTGFightTips", "btnFight");
  step(1);
  ASSERT_EQ(the<MainPlayData>().mapId, 601);
  EXPECT_NE(text("HudLeaveView", "stateText").find("/10 ★★★"), std::string::npos) << text("HudLeaveView", "stateText");
  winFight();
  EXPECT_FALSE(widget("HudLeaveView", "state").visible);
  EXPECT_EQ(pass().passed(), 1);
  EXPECT_EQ(pass().getTheLvStarNum(1), 3);
  ASSERT_TRUE(isOpen("YCTGSuccess"));
  step(2);
  click("YCTGSuccess", "exitBtn");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  EXPECT_FALSE(isOpen("YCTGSuccess"));
}
TEST_F(HeavenPasses, aRelicGivesWhatItsPageSays) {
  const auto attack = [] { return the<MainPlayData>().attributes[Attr::atk_addition]; };
  set({{HEAVEN_PASS_LEVELS, 29}});
  const double before = attack();
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(30), i64(0));
  step(0.5);
  winFight();
  ASSERT_EQ(pass().passed(), 30);
  EXPECT_EQ(attack(), before + 200);
  the<ViewManager>().open("YCTGUnlockView");
  EXPECT_NE(text("YCTGUnlockView", "relics.1.gives").find("2%"), std::string::npos) << text("YCTGUnlockView", "relics.1.gives");
  EXPECT_TRUE(widget("YCTGUnlockView", "relics.1.unlock_flag").visible);
  EXPECT_FALSE(widget("YCTGUnlockView", "relics.2.unlock_flag").visible);
}
TEST_F(HeavenPasses, theResultLeadsToTheNextLevelButNotFromAnotherMap) {
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(1), i64(0));
  step(0.5);
  click("HudLeaveView", "btnLeave");
  winFight();
  step(4.2);
  EXPECT_TRUE(World(session()).countFoes() > 0);  // the enemies of the second level
  EXPECT_TRUE(isOpen("QuestionView")) << "the player may still want to leave";
  winFight();
  World(session()).enterMap(mainTown);
  step(6);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
}
TEST_F(HeavenPasses, aPlayerWhoLeavesIsNotTakenToTheNextLevel) {
  const i64 home = the<MainPlayData>().mapId;
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(1), i64(0));
  step(0.5);
  World(session()).beatFoes(i64(1) << 50);
  step(0.5);
  send<c2s::leave_map>();
  step(1);
  EXPECT_TRUE(isOpen("YCTGSuccess"));
  step(8);
  EXPECT_FALSE(isOpen("YCTGSuccess"));
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
TEST_F(HeavenPasses, aPlayerWhoGoesToABossStaysThere) {
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(1), i64(0));
  step(0.3);
  World(session()).beatFoes(i64(1) << 50);
  step(0.3);
  send<c2s::enter_personal_boss_map>(3810200);
  step(2);
  ASSERT_TRUE(isOpen("YCTGSuccess"));
  step(6);
  EXPECT_EQ(the<MainPlayData>().mapId, 381);
}
TEST_F(HeavenPasses, aBeatenPlayerReturnsToTheirHunt) {
  World(session()).enterMap(105);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(1), i64(0));
  step(0.5);
  World(session()).hurtPlayer(i64(1) << 50);
  step(2);
  ASSERT_TRUE(isOpen("YCTGFail"));
  step(10);  // the window closes by itself
  EXPECT_EQ(the<MainPlayData>().mapId, 105);
  EXPECT_FALSE(World(session()).isBeaten());
  EXPECT_FALSE(the<AIController>().isNoAI());
}
TEST_F(HeavenPasses, theGrailCollectsForTwelveHours) {
  auto& server = getServer();
  const i64 now = i64(server.calendar.now());
  const i64 rate = table<HeavenPassData>().find(1)->exp_per_secs;
  const auto idle = [&](i64 stored, i64 claimed, i64 changed) {
    for (auto [key, value] : {std::pair<i64, i64>{1, stored}, {2, claimed}, {3, changed}})
      setModule(session(), MODULE_TYPE_ONHOOK_EXP, key, value);
    step(0.1);
    return pass().getYCTGHookExpNum();
  };
  set({{HEAVEN_PASS_LEVELS, 1}});
  EXPECT_EQ(idle(0, 0, 0), 0);
  EXPECT_EQ(pass().getHavePassTimeByLastTime(), 0);  // the grail has never been emptied, so it hasn't begun to collect
  EXPECT_NEAR(double(idle(500, now - 5 * Time::hour, now - 2 * Time::hour)), double(500 + 2 * Time::hour * rate), double(5 * rate));
  EXPECT_EQ(idle(0, now - 20 * Time::hour, 0), 12 * Time::hour * rate);
  EXPECT_EQ(pass().getHavePassTimeByLastTime(), 12);
}
TEST_F(HeavenPasses, aFullGrailHasABadgeUntilItIsEmptied) {
  constexpr i64 all = (i64(1) << 31) - 2;
  set({{HEAVEN_PASS_LEVELS, 100}, {HEAVEN_PASS_STAR_PRIZES, all}, {HEAVEN_PASS_CHAPTER_BOXES, all}, {HEAVEN_PASS_STARS, 299}});
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_BOX), i64(0), i64(0));
  the<ViewManager>().open("YCTGBaseView");
  the<setController>().setSetValue(SET_TYPE_YCTG_FLAG, pass().getUnlockSWLevel());
  const auto callsAfter = [&](i64 hours) {
    setModule(session(), MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_CLAIMED, i64(getServer().calendar.now()) - hours * Time::hour);
    step(1);
    EXPECT_EQ(widget("YCTGView", "expBottle").flashing, hours >= 12);
    return the<RedDotManager>().isRedById(100271000);
  };
  EXPECT_FALSE(callsAfter(11));
  EXPECT_TRUE(callsAfter(13));
  click("YCTGView", "expBottle");
  click("YCTGExpBottle", "btnGet");
  step(1);
  EXPECT_FALSE(the<RedDotManager>().isRedById(100271000));
  EXPECT_FALSE(widget("YCTGView", "expBottle").flashing);

  goToTown();  // in the town, nothing changes but the time
  setModule(session(), MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_CLAIMED, i64(getServer().calendar.now()) - 12 * Time::hour + 60);
  step(30);
  EXPECT_FALSE(the<RedDotManager>().isRedById(100271000));
  step(45);
  EXPECT_TRUE(the<RedDotManager>().isRedById(100271000));
}
TEST_F(HeavenPasses, rivalsProgressAsFastAsThePlayer) {
  for (auto [day, stars] : {std::pair<i64, i64>{1, 90}, {8, 180}, {35, 540}, {64, 840}}) {  // the stars of a player who plays an hour a day
    set({{HEAVEN_PASS_STARS, stars}});
    const i64 place = rankOf(session(), RANK_TYPE_HEAVEN_PASS, day);
    EXPECT_TRUE(place > 1 && place < 20) << "day " << day << ": " << place;
  }
}
TEST_F(HeavenPasses, eachBoxOpensOnce) {
  the<ViewManager>().open("YCTGDayBoxAwardView");
  EXPECT_FALSE(widget("YCTGDayBoxAwardView", "btnGet").enabled);
  the<ViewManager>().close("YCTGDayBoxAwardView");
  set({{HEAVEN_PASS_LEVELS, 19}});
  for (i64 chapter : {0, 1, 2, 3}) send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_BOX), chapter, i64(0));
  step(0.3);
  EXPECT_EQ(pass()[HEAVEN_PASS_CHAPTER_BOXES], 6);
  EXPECT_EQ(pass().dayBox(), Claim::Taken);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"宝箱不可领取"});
}
TEST_F(HeavenPasses, theNextDailyBoxComesAtMidnight) {
  set({{HEAVEN_PASS_LEVELS, 19}, {HEAVEN_PASS_DAY_BOX, Time::yyyymmdd(getServer().calendar.now())}});
  for (auto view : {"YCTGView", "YCTGDayBoxAwardView"}) the<ViewManager>().open(view);
  step(0.2);
  EXPECT_FALSE(widget("YCTGView", "btnDayBox").redDot);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_TRUE(widget("YCTGView", "btnDayBox").redDot);
  EXPECT_TRUE(widget("YCTGDayBoxAwardView", "btnGet").enabled);
}
TEST_F(HeavenPasses, theBestDailyBoxAnnouncesNoBetterOne) {
  for (i64 passed : {299, 300}) {
    set({{HEAVEN_PASS_LEVELS, passed}});
    the<ViewManager>().open("YCTGDayBoxAwardView");
    EXPECT_EQ(text("YCTGDayBoxAwardView", "next_str").empty(), passed == 300);
    the<ViewManager>().close("YCTGDayBoxAwardView");
  }
}
TEST_F(HeavenPasses, helpersAlsoTakeOnHalfOfABoss) {
  const auto lifeOfBoss = [&] {
    send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_FIGHT), i64(5), i64(0));
    step(0.5);
    const i64 life = the<SceneController>().getActors(ACTOR_MONSTER).at(0)->getMaxHp();
    send<c2s::leave_map>();
    step(0.5);
    return life;
  };
  set({{HEAVEN_PASS_LEVELS, 4}});
  tellFight(session());
  const i64 alone = lifeOfBoss();
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_HELP), i64(0), i64(0));
  step(0.1);
  getServer().calendar.ahead += Time::day;  // the promised help must survive midnight
  getServer().sendCalendar();
  send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_HELP), i64(0), i64(0));  // a second request doesn't use up the help
  EXPECT_LT(lifeOfBoss(), alone);
  EXPECT_TRUE(HeavenPass(myself()).hasHelp());
  EXPECT_EQ(lifeOfBoss(), alone);  // the help comes only once
}
/// The guards of all levels have the same monster level, so their loot must depend on the player's turns of reincarnation. From six turns
/// on, there is new gear at every second turn.
TEST_F(HeavenPasses, guardsLeaveGearThatSuitsThePlayer) {
  constexpr i64 guard = 6020001, turn = 10000, turns = 16;
  setTurns(session(), OfPlayer, turns);
  World(session()).sweep(std::array{Foes{guard, 60}});
  i64 best = 0;
  for (auto& [cell, item] : Belongings(session()).packages().at(PACKAGE_TYPE_NORMAL))
    if (getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT) best = std::max(best, getItemData(item.item_type)->level_require);
  EXPECT_GE(best, (turns - 2) * turn);
  EXPECT_LE(best, turns * turn);
}
