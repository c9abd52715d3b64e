#include "core/ui/format.h"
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
constexpr i64 all = (i64(1) << 31) - 2;  // all stars of a chapter, or all thirty prizes of a list
constexpr i64 dailyBox = 0;              // all other boxes belong to chapters, and have their numbers
constexpr i64 badge = 100271000;         // of the heaven pass
constexpr i64 relicsBadge = 101800000;

struct HeavenPasses : Playing {
  HeavenPasses() {
    login(Warrior, 300);
    setClassStage(20);  // enough for the first two difficulties
    step(0.1);
  }
  /// Sets the stage of the player's class change, for which the levels of the heaven pass ask.
  void setClassStage(i64 stage) {
    server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {stage}});
    setModule(session(), MODULE_TYPE_TURNPOST, 1, stage);
  }
  static HeavenPass pass() { return HeavenPass(myself()); }
  void set(std::initializer_list<std::pair<i64, i64>> values) {
    for (auto [key, value] : values) setModule(session(), MODULE_TYPE_HEAVEN_PASS, key, value);
    step(0.1);
  }
  /// Makes sure that nothing but a full grail can light the badge.
  void takeAllButTheGrail() {
    // all prizes are taken, and the next difficulty needs one star more
    set({{HEAVEN_PASS_LEVELS, 100},
         {HEAVEN_PASS_RELICS, all},
         {HEAVEN_PASS_STAR_PRIZES, all},
         {HEAVEN_PASS_CHAPTER_BOXES, all},
         {HEAVEN_PASS_STARS, 299}});
    sendPassRequest(HEAVEN_PASS_BOX, dailyBox);
    the<ViewManager>().open("YCTGBaseView");
    the<setController>().setSetValue(SET_TYPE_YCTG_FLAG, pass().getUnlockSWLevel());  // the player has already seen the grail's new tier
  }
  /// Sets how many seconds ago the grail began to collect. It is full after twelve hours.
  void setCollectingTime(i64 seconds) {
    setModule(session(), MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_CLAIMED, i64(getServer().calendar.now()) - seconds);
  }
  static bool isBadgeLit() { return the<RedDotManager>().isRedById(badge); }
  void winFight() {
    for (int blows = 0; blows < 400 && World(session()).countFoes(); ++blows) {
      constexpr i64 damage = 50000;
      World(session()).beatFoes(damage);
      step(0.05);
    }
    step(timeToFall + 0.3);
  }
};
}  // namespace

TEST_F(HeavenPasses, eachLevelHasThreeBitsForItsStars) {
  constexpr i64 firstChapter = 1, lowestThreeBits = 7;
  set({{firstChapter, lowestThreeBits}});  // the lowest bit of a chapter belongs to no level, the next three to its first level
  EXPECT_EQ(pass().getTheLvStarNum(1), 2);
  EXPECT_EQ(pass().getTheLvStarNum(2), 0);
}
TEST_F(HeavenPasses, eachDifficultyHasTenChaptersOfTenLevels) {
  EXPECT_EQ(viewName(100), "10-10");
  EXPECT_EQ(viewName(101), "1-1");
}
TEST_F(HeavenPasses, earlierDifficultiesHaveAllStarsAndLaterOnesNone) {
  constexpr i64 firstChapter = 1, ofNoLevel = 0b001, firstStar = 0b010, secondStar = 0b100;  // stars: those of the chapter's first level
  set({{firstChapter, ofNoLevel + firstStar + secondStar}, {HEAVEN_PASS_DIFFICULTY, 2}});
  EXPECT_EQ(pass().getTheLvStarNum(5), 3);
  EXPECT_EQ(pass().getTheLvStarNum(101), 2);  // the first level of the second difficulty
  EXPECT_EQ(pass().getTheLvStarNum(201), 0);
}
TEST_F(HeavenPasses, anUnknownDifficultyCountsAsTheHighest) {
  set({{HEAVEN_PASS_DIFFICULTY, 9}});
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
  constexpr i64 allButTheLast = (i64(1) << 30) - 2;
  set({{HEAVEN_PASS_STARS, 300}, {HEAVEN_PASS_LEVELS, 100}, {HEAVEN_PASS_STAR_PRIZES, allButTheLast}});
  EXPECT_TRUE(pass().checkCurDiffHaveAward());
  EXPECT_EQ(pass().getUnlockStage(), 0);
  constexpr i64 lastChapter = 10, lastPrize = 30;
  sendPassRequest(HEAVEN_PASS_STAR_PRIZE, lastChapter, lastPrize);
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
  constexpr i64 lastLevel = 300;
  constexpr i64 levelsBefore = lastLevel - 1;
  constexpr i64 lastChapter = 10;
  constexpr i64 threeStars = 0b111;
  constexpr i64 allButLastLevel = all & ~(threeStars << firstStarBit(lastLevel));
  // the player has all stars but the three of the last level; the stars of a chapter are stored by its number
  set({{HEAVEN_PASS_DIFFICULTY, YCTGConst::difficulties}, {HEAVEN_PASS_LEVELS, levelsBefore}, {HEAVEN_PASS_STARS, 3 * levelsBefore}});
  for (i64 chapter = 1; chapter < lastChapter; ++chapter) set({{chapter, all}});
  set({{lastChapter, allButLastLevel}});
  setClassStage(23);  // the last level asks for it

  const auto& prizes = nth(YCTGConst::DIFFICULTY, YCTGConst::difficulties);
  const i64 before = myself().owned(prizes.prize_types[0]);
  sendPassRequest(HEAVEN_PASS_FIGHT, lastLevel);
  step(0.5);
  winFight();
  EXPECT_EQ(pass().getCurDiffcultStarNum(), YCTGConst::STAGE_TOTAL_STAR_NUM);
  EXPECT_EQ(myself().owned(prizes.prize_types[0]), before + prizes.prize_nums[0]);
}
TEST_F(HeavenPasses, theNextDifficultyHasABadge) {
  constexpr i64 starsItNeeds = 300;
  set({{HEAVEN_PASS_LEVELS, 100},
       {HEAVEN_PASS_RELICS, all},
       {HEAVEN_PASS_STAR_PRIZES, all},
       {HEAVEN_PASS_CHAPTER_BOXES, all},
       {HEAVEN_PASS_STARS, starsItNeeds - 1}});
  sendPassRequest(HEAVEN_PASS_BOX, dailyBox);  // as long as this box waits, it lights the badge, too
  step(1);
  EXPECT_FALSE(isBadgeLit());
  set({{HEAVEN_PASS_STARS, starsItNeeds}});
  step(1);
  EXPECT_TRUE(isBadgeLit());
}
TEST_F(HeavenPasses, theNextLevelKeepsItsBadgeAfterALostConnection) {
  the<ViewManager>().open("YCTGBaseView");
  ASSERT_TRUE(widget("YCTGView", "levels.0").redDot);
  EXPECT_TRUE(widget("YCTGView", "levels.0").flashing);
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
TEST_F(HeavenPasses, theWayToTheClassChangeLeavesNoWindowBehind) {
  the<ViewManager>().open("YCTGBaseView");
  click("YCTGView", "levels.0");
  click("YCTGFightTips", "btnGoTo");
  ASSERT_TRUE(isOpen("ChangeJobBaseView"));
  the<ViewManager>().open("BagBaseView");
  for (auto window : {"YCTGBaseView", "YCTGFightTips", "ChangeJobBaseView"}) EXPECT_FALSE(isOpen(window)) << window;
}
TEST_F(HeavenPasses, aLevelIsFoughtWonAndLeft) {
  const i64 home = the<MainPlayData>().mapId;
  the<ViewManager>().open("YCTGBaseView");
  EXPECT_TRUE(widget("YCTGView", "levels.0").redDot);
  EXPECT_FALSE(widget("YCTGView", "levels.1").redDot);
  click("YCTGView", "levels.0");
  click("YCTGFightTips", "btnFight");
  step(1);
  constexpr i64 mapOfTheFirstChapter = 601;
  ASSERT_EQ(the<MainPlayData>().mapId, mapOfTheFirstChapter);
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
/// The result of a boss comes when the loot is taken. By then, the experience has raised the player's level.
TEST_F(HeavenPasses, theResultOfABossShowsTheExperienceThatThePlayerGot) {
  constexpr i64 boss = 10, listed = 1'000'000;
  the<ConfigManager>().replace(
      "HeavenPassData",
      ::text("level:i\treq_type:i\treq_level:i\tmap_id:i\tmon_type:i\tmon_num:i\tprize_types:l\tprize_nums:l\tdrop_show:l\t"
             "unlockStr:s\texp_per_secs:i\n%s\t17\t4\t601\t6010010\t1\t%s\t%s\t\t\t20000\n",
             boss, TASK_PRIZE_TYPE_EXP, listed));
  set({{HEAVEN_PASS_LEVELS, boss - 1}});
  const i64 level = session().character.level;
  const i64 received = getAwardNum(TASK_PRIZE_TYPE_EXP, listed);
  sendPassRequest(HEAVEN_PASS_FIGHT, boss);
  step(1);
  winFight();
  step(3.2);
  EXPECT_GT(session().character.level, level);
  const auto shows = [&](auto& line) { return line.find(getFormatNum(received)) != line.npos; };
  EXPECT_TRUE(std::ranges::any_of(linesOf("YCTGSuccess"), shows)) << received;
}
TEST_F(HeavenPasses, aRelicGivesWhatItsPageSays) {
  const auto attack = [] { return the<MainPlayData>().attributes[Attr::atk_addition]; };
  constexpr i64 levelOfTheRelic = 30;
  constexpr double twoPercent = 200;  // the attribute is in ten-thousandths
  set({{HEAVEN_PASS_LEVELS, levelOfTheRelic - 1}});
  const double before = attack();
  sendPassRequest(HEAVEN_PASS_FIGHT, levelOfTheRelic);
  step(0.5);
  winFight();
  ASSERT_EQ(pass().passed(), levelOfTheRelic);
  EXPECT_EQ(attack(), before) << "the relic waits to be unlocked";
  EXPECT_TRUE(the<RedDotManager>().isRedById(relicsBadge));
  the<ViewManager>().open("YCTGUnlockView");
  click("YCTGUnlockView", "relics.1.btnUnlock");
  send<c2s::unlock_relic>(i64(2));  // a second press
  send<c2s::unlock_relic>(i64(3));  // its level is still to come
  step(0.6);
  EXPECT_EQ(attack(), before + twoPercent);
  EXPECT_NE(text("YCTGUnlockView", "relics.1.gives").find("2%"), std::string::npos) << text("YCTGUnlockView", "relics.1.gives");
  EXPECT_TRUE(widget("YCTGUnlockView", "relics.1.unlock_flag").visible);
  EXPECT_FALSE(widget("YCTGUnlockView", "relics.2.unlock_flag").visible);
}
/// In earlier versions, a relic counted as soon as its level was won. Players of that time must not lose what their relics gave.
TEST_F(HeavenPasses, formerPlayersKeepTheirRelics) {
  set({{HEAVEN_PASS_LEVELS, 120}, {HEAVEN_PASS_RELICS, 0}});
  const auto gain = [] { return the<MainPlayData>().attributes[Attr::hp_addition]; };
  const double without = gain();
  line().cut();
  step(6);  // until the player has entered the game again
  EXPECT_EQ(gain(), without + 200);
  EXPECT_FALSE(pass().canUnlockRelic());
}
TEST_F(HeavenPasses, theResultLeadsToTheNextLevelButNotFromAnotherMap) {
  sendPassRequest(HEAVEN_PASS_FIGHT, 1);
  step(0.5);
  click("HudLeaveView", "btnLeave");
  winFight();
  step(4.2);                                      // until the result has led on
  EXPECT_TRUE(World(session()).countFoes() > 0);  // the enemies of the second level
  EXPECT_TRUE(isOpen("QuestionView")) << "the player may still want to leave";
  winFight();
  World(session()).enterMap(mainTown);
  step(6);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
}
TEST_F(HeavenPasses, aPlayerWhoLeavesIsNotTakenToTheNextLevel) {
  const i64 home = the<MainPlayData>().mapId;
  sendPassRequest(HEAVEN_PASS_FIGHT, 1);
  step(0.5);
  World(session()).beatFoes(deadly);
  step(0.5);
  send<c2s::leave_map>();
  step(1);
  EXPECT_TRUE(isOpen("YCTGSuccess"));
  step(8);
  EXPECT_FALSE(isOpen("YCTGSuccess"));
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
TEST_F(HeavenPasses, aPlayerWhoGoesToABossStaysThere) {
  constexpr i64 boss = 3810200, landOfTheBoss = 381;
  sendPassRequest(HEAVEN_PASS_FIGHT, 1);
  step(0.3);
  World(session()).beatFoes(deadly);
  step(0.3);
  send<c2s::enter_personal_boss_map>(boss);
  step(2);
  ASSERT_TRUE(isOpen("YCTGSuccess"));
  step(6);  // until the result has closed by itself
  EXPECT_EQ(the<MainPlayData>().mapId, landOfTheBoss);
}
TEST_F(HeavenPasses, aBeatenPlayerReturnsToTheirHunt) {
  constexpr i64 field = 105;
  World(session()).enterMap(field);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  sendPassRequest(HEAVEN_PASS_FIGHT, 1);
  step(0.5);
  World(session()).hurtPlayer(deadly);
  step(2);
  ASSERT_TRUE(isOpen("YCTGFail"));
  step(10);  // the window closes by itself
  EXPECT_EQ(the<MainPlayData>().mapId, field);
  EXPECT_FALSE(World(session()).isBeaten());
  EXPECT_FALSE(the<AIController>().isNoAI());
}
TEST_F(HeavenPasses, theGrailCollectsForTwelveHours) {
  auto& server = getServer();
  const i64 now = i64(server.calendar.now());
  const i64 rate = table<HeavenPassData>().find(1)->exp_per_secs;
  struct Grail {
    i64 stored = 0;         // what it held when its rate last changed; later experience is added to this
    i64 emptiedAt = 0;      // twelve hours after this, it is full
    i64 rateChangedAt = 0;  // from then on, it has collected at its present rate
  };
  const auto contentsOf = [&](const Grail& grail) {
    setModule(session(), MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_STORED, grail.stored);
    setModule(session(), MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_CLAIMED, grail.emptiedAt);
    setModule(session(), MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_CHANGED, grail.rateChangedAt);
    step(0.1);
    return pass().getYCTGHookExpNum();
  };
  set({{HEAVEN_PASS_LEVELS, 1}});
  EXPECT_EQ(contentsOf({}), 0);
  EXPECT_EQ(pass().getHavePassTimeByLastTime(), 0);  // without a time from which it collects, the grail stays empty
  const i64 collected = contentsOf({.stored = 500, .emptiedAt = now - 5 * Time::hour, .rateChangedAt = now - 2 * Time::hour});
  EXPECT_NEAR(double(collected), double(500 + 2 * Time::hour * rate), double(5 * rate));
  EXPECT_EQ(contentsOf({.emptiedAt = now - 20 * Time::hour}), 12 * Time::hour * rate);
  EXPECT_EQ(pass().getHavePassTimeByLastTime(), 12);
}
TEST_F(HeavenPasses, aFullGrailHasABadgeUntilItIsEmptied) {
  takeAllButTheGrail();
  const auto expectLit = [this](bool isLit) {
    step(1);
    EXPECT_EQ(widget("YCTGView", "expBottle").flashing, isLit);
    EXPECT_EQ(isBadgeLit(), isLit);
  };
  setCollectingTime(11 * Time::hour);
  expectLit(false);
  setCollectingTime(13 * Time::hour);
  expectLit(true);
  click("YCTGView", "expBottle");
  click("YCTGExpBottle", "btnGet");
  expectLit(false);
}
TEST_F(HeavenPasses, theBadgeIsLitAtTheMomentWhenTheGrailIsFull) {
  takeAllButTheGrail();
  goToTown();  // in the town, nothing changes but the time
  setCollectingTime(12 * Time::hour - 60);
  step(30);
  EXPECT_FALSE(isBadgeLit());
  step(45);
  EXPECT_TRUE(isBadgeLit());
}
TEST_F(HeavenPasses, rivalsProgressAsFastAsThePlayer) {
  for (auto [day, stars] : {std::pair<i64, i64>{1, 90}, {8, 180}, {35, 540}, {64, 840}}) {  // the stars of a player who plays an hour a day
    set({{HEAVEN_PASS_STARS, stars}});
    const i64 place = rankOf(session(), RANK_TYPE_HEAVEN_PASS, day);
    EXPECT_TRUE(place > 1 && place < 20) << "day " << day << ": " << place;
  }
}
TEST_F(HeavenPasses, onlyBoxesOfPassedChaptersOpen) {
  the<ViewManager>().open("YCTGDayBoxAwardView");
  EXPECT_FALSE(widget("YCTGDayBoxAwardView", "btnGet").enabled);
  the<ViewManager>().close("YCTGDayBoxAwardView");
  set({{HEAVEN_PASS_LEVELS, 19}});  // two chapters: each has ten levels, and the tenth may be left out
  for (i64 box : {dailyBox, i64(1), i64(2), i64(3)}) sendPassRequest(HEAVEN_PASS_BOX, box);
  step(0.3);
  EXPECT_EQ(pass()[HEAVEN_PASS_CHAPTER_BOXES], 0b110) << "one bit for each opened box: those of chapters 1 and 2";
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
  constexpr i64 forTheBest = 300;
  for (i64 passed : {forTheBest - 1, forTheBest}) {
    set({{HEAVEN_PASS_LEVELS, passed}});
    the<ViewManager>().open("YCTGDayBoxAwardView");
    EXPECT_EQ(text("YCTGDayBoxAwardView", "next_str").empty(), passed == forTheBest);
    the<ViewManager>().close("YCTGDayBoxAwardView");
  }
}
TEST_F(HeavenPasses, aHelperWeakensTheBossOfOneFight) {
  const auto lifeOfBoss = [&] {
    sendPassRequest(HEAVEN_PASS_FIGHT, 5);
    step(0.5);
    const i64 life = the<SceneController>().getActors(ACTOR_MONSTER).at(0)->getMaxHp();
    send<c2s::leave_map>();
    step(0.5);
    return life;
  };
  set({{HEAVEN_PASS_LEVELS, 4}});
  updateAttributes(session());
  const i64 alone = lifeOfBoss();
  sendPassRequest(HEAVEN_PASS_HELP);
  step(0.1);
  getServer().calendar.ahead += Time::day;  // the promised help must survive midnight
  getServer().sendCalendar();
  sendPassRequest(HEAVEN_PASS_HELP);  // a second request doesn't use up the help
  EXPECT_LT(lifeOfBoss(), alone);
  EXPECT_TRUE(HeavenPass(myself()).mayAskForHelp());  // the player may ask again, as the last request was made yesterday
  EXPECT_EQ(lifeOfBoss(), alone);                     // without a new request, nobody helps
}
/// The guards of all levels have the same monster level, so their loot must depend on the player's turns of reincarnation. From six turns
/// on, there is new gear at every second turn.
TEST_F(HeavenPasses, guardsLeaveGearThatSuitsThePlayer) {
  constexpr i64 guard = 6020001, turns = 16;
  constexpr i64 turn = 10000;  // a required level is turns * 10000 + level
  setTurns(session(), OfPlayer, turns);
  World(session()).sweep(std::array{Foes{.monster = guard, .num = 60}});
  i64 best = 0;
  for (auto& [cell, item] : Belongings(session()).packages().at(PACKAGE_TYPE_NORMAL))
    if (getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT) best = std::max(best, getItemData(item.item_type)->level_require);
  EXPECT_GE(best, (turns - 2) * turn);
  EXPECT_LE(best, turns * turn);
}
