#include "core/data/config.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/combat.h"
#include "localserver/dungeon.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/contests/Arena/constData/SuperKingRaceConst.h"
#include "qngame/contests/Arena/messages.h"
#include "qngame/contests/YaBiao/messages.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/Actor.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "seen.h"

namespace {
using namespace RiChangFuBenConst;
constexpr i64 materialMap = 401;          // the first material dungeon
constexpr i64 fullExperience = 72000000;  // of the first floor of the experience dungeon
enum RunKind { ForMaterials, ForExperience };

struct DailyDungeons : Playing {
  i64 map() const { return the<MainPlayData>().mapId; }
  i64 expCopy(i64 key) { return moduleValue(session(), MODULE_TYPE_EXP_COPY, key); }
  void set(ModuleType type, i64 key, i64 value) {
    setModule(session(), type, key, value);
    step(0.1);
  }
  /// Presses a button whose requests get lost on the way. To the page, this looks like a refusal. Returns how many were lost.
  int clickWithoutAnswer(std::string_view page, std::string_view button) {
    int lost = 0;
    const auto transmit = the<Network>().transmit;
    the<Network>().transmit = [&](const MessageInfo& info, const Bytes& bytes) {
      const bool endsTheWait = info.id == messageId<c2s::query_module_info>();  // the button can be pressed again after its answer
      if (endsTheWait)
        transmit(info, bytes);
      else
        ++lost;
    };
    click(page, button);
    step(3.5);  // some of these buttons close the curtain at the dungeon's entrance; it is open again by now
    the<Network>().transmit = transmit;
    return lost;
  }
  /// Checks that the fight has begun and the page has closed, then leads the player home.
  void expectFightInstead(const char* page, i64 home) {
    step(1.5);
    EXPECT_NE(map(), home) << page;
    EXPECT_FALSE(isOpen(page)) << page;
    World(session()).leave();
    step(4);
    the<ViewManager>().closeOtherView();
  }
  static i64 experience() {  // all that the player has gained since the first level
    const auto& me = the<MainPlayData>();
    i64 all = me.exp;
    for (i64 level = 1; level < me.level; ++level) all += expToNextLevel(level);
    return all;
  }
  /// Begins a run, and returns its boss; null if the boss has fallen before.
  Being* enterRun(RunKind run) {
    if (run == ForExperience) {
      dispatch(Event::NPCClicked{expNpc});
      click("LyfmView", "btn_enter");
    } else {
      constexpr i64 grade = 1;
      send<c2s::enter_material_fb>(materialMap, grade);
    }
    step(1);
    auto& beings = session().character.temporary<WorldState>().beings;
    const auto boss = std::ranges::find_if(beings, &Being::isBoss);
    return boss == beings.end() ? nullptr : &*boss;
  }
  /// Makes the enemies fall as fast as the player could beat them.
  void winFight() {
    const i64 dungeon = map();
    for (int blows = 0; blows < 400 && map() == dungeon && World(session()).countFoes(); ++blows) {
      constexpr i64 damage = 50'000;
      World(session()).beatFoes(damage);
      step(0.05);
    }
    step(timeToLoot + 0.5);
  }
};
}  // namespace

TEST_F(DailyDungeons, theCurtainSendsOneRequestAndOpensInTheDungeon) {
  login(Warrior, 300);
  auto& fuben = the<RiChangFuBenController>();
  int first = 0, last = 0;
  fuben.showFubenEnterEffect({.func = [&] { ++first; }});
  step(0.3);
  fuben.showFubenEnterEffect({.func = [&] { ++last; }, .level = 7});  // a second call while the curtains are closing
  step(0.7);
  EXPECT_EQ(first, 0);
  EXPECT_EQ(last, 1);
  World(session()).enterMap(expMap);
  step(0.3);
  EXPECT_EQ(text("FubenEnterEffect", "levelFnt"), "第7层");
  step(2.2);
  EXPECT_FALSE(isOpen("FubenEnterEffect"));

  fuben.showFubenEnterEffect({.func = [&] { ++first; }});  // a call from inside the dungeon
  step(1);
  EXPECT_EQ(first, 0);
  EXPECT_EQ(tipsSeen(*this).size(), 1u);
}
TEST_F(DailyDungeons, theCurtainOpensAgainIfThePlayerDoesNotArrive) {
  login(Warrior, 300);
  // The curtain closes for half a second, and then waits two seconds for an arrival that never comes.
  the<RiChangFuBenController>().showFubenEnterEffect({.func = [] {}});
  step(2.3);
  EXPECT_TRUE(isOpen("FubenEnterEffect"));
  step(0.4);
  EXPECT_FALSE(isOpen("FubenEnterEffect"));
}
TEST_F(DailyDungeons, aPageClosesOnArrivalAndStaysWithoutAnAnswer) {
  login(Warrior, 300);
  goToTown();
  set(MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, 100);
  const i64 home = map();
  for (auto [page, button] : {std::pair("MaterialFuben", "tiaozhan"),
                              {"HeroTowerView", "btnChallenge"},
                              {"PracticeRoomView", "btnGo"},
                              {"BossGRView", "btnChallenge"}}) {
    the<ViewManager>().open(page);
    const int lostRequests = clickWithoutAnswer(page, button);
    EXPECT_GT(lostRequests, 0) << page;
    EXPECT_TRUE(isOpen(page)) << page;
    click(page, button);
    expectFightInstead(page, home);
  }
}
/// If the server answers late, a page that stayed open would hide that the fight has begun.
TEST_F(DailyDungeons, aPageAlsoClosesAfterALateArrival) {
  login(Warrior, 300);
  goToTown();
  set(MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, 100);
  const i64 home = map();
  for (auto [page, button] : {std::pair("MaterialFuben", "tiaozhan"), {"PracticeRoomView", "btnGo"}, {"BossGRView", "btnChallenge"}}) {
    the<ViewManager>().open(page);
    {
      const HeldLine line;
      click(page, button);
      step(12);  // usually, a page waits only five seconds for the arrival
      EXPECT_TRUE(isOpen(page)) << page;
    }
    expectFightInstead(page, home);
  }
}
TEST_F(DailyDungeons, aRunThatThePlayerLeavesEarlyIsNotCounted) {
  login(Warrior, 300);
  enterRun(ForExperience);
  World(session()).leave();
  step(3);
  EXPECT_EQ(expCopy(EXP_COPY_USED), 0);
}
TEST_F(DailyDungeons, experienceIsEarnedClaimedAndSwept) {
  login(Warrior, 300);
  const i64 home = map();
  dispatch(Event::NPCClicked{expNpc});
  EXPECT_EQ(text("LyfmView", "btn_enter"), "立即挑战");
  click("LyfmView", "btn_enter");
  step(1);
  ASSERT_EQ(map(), expMap);
  winFight();
  EXPECT_EQ(map(), home);
  ASSERT_TRUE(isOpen("LyfmResultView"));
  EXPECT_FALSE(widget("LyfmResultView", "btn_reset").visible);  // the run has earned all experience of the floor
  EXPECT_EQ(expCopy(EXP_COPY_HIGHEST), 1);
  EXPECT_EQ(expCopy(EXP_COPY_EARNED), fullExperience);
  step(2);  // until the floor's name at the entrance has disappeared
  click("LyfmResultView", "btnClose");
  constexpr i64 priceOfDouble = 18888;
  const i64 yuanbao = Belongings(session()).money(YuanBao);
  const i64 before = experience();
  click("LyfmRewardView", "rows.1.img_btn");
  step(1);
  EXPECT_GE(experience() - before, 2 * fullExperience);
  EXPECT_EQ(expCopy(EXP_COPY_EARNED), 0);
  EXPECT_EQ(Belongings(session()).money(YuanBao), yuanbao - priceOfDouble);
  EXPECT_TRUE(isOpen("LyfmView"));  // the player has runs left
  send<c2s::user_sao_dang_exp_fb>(highestCleared);
  step(0.5);
  EXPECT_TRUE(isOpen("LyfmResultView"));
  send<c2s::user_sao_dang_exp_fb>(highestCleared);  // refused, since it would replace the experience that waits
  step(0.5);
  EXPECT_EQ(expCopy(EXP_COPY_USED), 2);
}
/// The page must wait for the server's answer, even for a late one, before it leads on.
TEST_F(DailyDungeons, aLateAnswerStillSettlesTheRun) {
  login(Warrior, 300);
  for (auto [page, button] : {std::pair("LyfmRewardView", "rows.0.img_btn"),
                              {"LyfmResultView", "btn_reset"},
                              {"ExpFubenResultView", "btnClose"},
                              {"ExpFubenResultView", "btn_reset"}}) {
    set(MODULE_TYPE_EXP_COPY, EXP_COPY_FLOOR, 1);
    set(MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED, 1);
    the<ViewManager>().open(page);
    step(0.5);
    {
      const HeldLine line;
      click(page, button);
      step(3);
    }
    step(2);
    EXPECT_EQ(expCopy(EXP_COPY_EARNED), 0) << page;
    EXPECT_FALSE(isOpen(page)) << page << " " << button;
    EXPECT_FALSE(isOpen("LyfmRewardView")) << page << " " << button << ": it offers experience that is gone";
    EXPECT_TRUE(isOpen("LyfmView")) << page << " " << button;
    the<ViewManager>().closeOtherView();
  }
}
/// If the answer is lost, the client learns at the next login that the experience has been claimed.
TEST_F(DailyDungeons, aLostAnswerStillSettlesTheRun) {
  login(Warrior, 300);
  for (auto [page, button] : {std::pair("LyfmRewardView", "rows.0.img_btn"), {"ExpFubenResultView", "btnClose"}}) {
    set(MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED, 1);
    the<ViewManager>().open(page);
    step(0.5);
    click(page, button);
    step(0.05);  // the server has given the experience
    line().cut();
    step(7);
    EXPECT_EQ(expCopy(EXP_COPY_EARNED), 0) << page;
    EXPECT_FALSE(isOpen("LyfmRewardView")) << page << ": it offers experience that is gone";
    EXPECT_TRUE(isOpen("LyfmView")) << page;
    the<ViewManager>().closeOtherView();
  }
}
/// Players who repeat a run instead of claiming its experience get the first run back. Yesterday's run isn't among the used runs of today,
/// so their number must not fall below 0.
TEST_F(DailyDungeons, repeatingYesterdaysRunGivesNoFurtherRunForToday) {
  login(Warrior, 300);
  set(MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED, 1);  // experience from yesterday, which the player hasn't claimed
  constexpr bool wasAsked = true;                 // the player has confirmed that they want to repeat the run
  send<c2s::exp_copy_change>(wasAsked);
  step(0.3);
  EXPECT_EQ(expCopy(EXP_COPY_EARNED), 0);
  EXPECT_EQ(expCopy(EXP_COPY_USED), 0);
}
TEST_F(DailyDungeons, bothDungeonsAreListedAmongTheWaysToGrowStronger) {
  login(Warrior, 300);
  for (auto [name, window] : {std::pair{"经验副本", "LyfmView"}, {"材料副本", "RCFubenBaseView"}}) {
    the<ViewManager>().openNow("GetStrongerView");
    auto& ways = widget("GetStrongerView", "ways").children;
    const auto way = std::ranges::find(ways, name, [](auto& row) { return *row->child("name").text; });
    ASSERT_NE(way, ways.end()) << name;
    (*way)->child("btnGo").clicked();
    step(3);
    EXPECT_TRUE(isOpen(window)) << name;
  }
}
TEST_F(DailyDungeons, nothingIsSweptBeforeTheFirstVictory) {
  login(Warrior, 50);  // too weak to fight on the first floor, so that the button could only sweep
  the<ViewManager>().open("LyfmView");
  EXPECT_FALSE(widget("LyfmView", "btn_enter").enabled);
}
/// The page shows four of the 15 floors, so its list begins with floor 12 at the latest.
TEST_F(DailyDungeons, theListOfFloorsFollowsTheHighestOne) {
  login(Warrior, 300);
  for (auto [highest, first] : {std::pair<i64, std::string>{0, "第1层"}, {9, "第9层"}, {13, "第12层"}, {15, "第12层"}}) {
    set(MODULE_TYPE_EXP_COPY, EXP_COPY_HIGHEST, highest);
    the<ViewManager>().open("LyfmView");
    EXPECT_NE(text("LyfmView", "pgv1.0.lot").find(first), std::string::npos) << highest;
    the<ViewManager>().close("LyfmView");
  }
}
TEST_F(DailyDungeons, bothPagesSweepIfTheNextFloorIsOutOfReach) {
  login(Warrior, 300);
  setTurns(session(), OfPlayer, 21);  // the eleventh floor asks for 25
  set(MODULE_TYPE_EXP_COPY, EXP_COPY_HIGHEST, 10);
  the<ViewManager>().open("LyfmView");
  EXPECT_EQ(text("LyfmView", "btn_enter"), "一键扫荡");
  the<ViewManager>().open("ExpFuben");
  EXPECT_TRUE(widget("ExpFuben", "saodangBtn").visible);
  EXPECT_FALSE(widget("ExpFuben", "fightStart").visible);
}
TEST_F(DailyDungeons, theWayToAFloorClosesOtherWindows) {
  login(Warrior, 300);
  the<ViewManager>().open("RoleBaseView");
  the<ViewManager>().open("ExpFuben");
  click("ExpFuben", "fightStart");
  step(2);
  EXPECT_EQ(map(), expMap);
  EXPECT_FALSE(isOpen("RoleBaseView"));
}
TEST_F(DailyDungeons, materialsAreWonOnceAndThenSwept) {
  login(Warrior, 300);
  dispatch(Event::NPCClicked{materialNpc});
  EXPECT_EQ(text("MaterialFuben", "tiaozhan"), "前往挑战");
  click("MaterialFuben", "tiaozhan");
  step(1);
  ASSERT_EQ(map(), materialMap);
  winFight();
  EXPECT_TRUE(isOpen("DungeonResultView"));
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MATERIAL_BOSS, materialMap), 1);
  the<ViewManager>().close("DungeonResultView");
  set(MODULE_TYPE_SCZL, sponsorshipForSweeps, 1);
  the<RiChangFuBenController>().exitFuben();  // opens the page again
  EXPECT_EQ(text("MaterialFuben", "tiaozhan"), "一键扫荡");
  step(1);  // so short a fight ends before the curtain has opened, which would still cover the button
  click("MaterialFuben", "tiaozhan");
  step(0.5);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MATERIAL_BOSS, materialMap), 2);
}
/// A sweep uses up a run, so it must also give the boss's drops.
TEST_F(DailyDungeons, aSweepAlsoBringsTheLootOfTheBoss) {
  login(Warrior, 300);
  goToTown();
  const i64 runsOfToday = materialMap;  // the key that counts them
  set(MODULE_TYPE_MATERIAL_BOSS, clearedGradeKey(materialMap), 1);
  set(MODULE_TYPE_MATERIAL_BOSS, runsOfToday, 0);
  set(MODULE_TYPE_SCZL, sponsorshipForSweeps, 1);
  set(MODULE_TYPE_EXP_COPY, EXP_COPY_HIGHEST, 1);
  for (const RunKind run : {ForMaterials, ForExperience}) {
    const auto& bag = the<BagController>().getItemDatasByPackageType();
    const i64 bossesBefore = moduleValue(session(), MODULE_TYPE_ACHIEVEMENT, BossesKilled);
    const i64 experienceBefore = experience();
    const size_t itemsBefore = bag.size();
    const size_t itemsOfABoss = 3;
    if (run == ForExperience)
      send<c2s::user_sao_dang_exp_fb>(highestCleared);
    else
      send<c2s::user_sd_material_fb>(materialMap, i64(1));
    step(0.3);
    EXPECT_EQ(moduleValue(session(), MODULE_TYPE_ACHIEVEMENT, BossesKilled), bossesBefore + 1);
    EXPECT_GT(experience(), experienceBefore);
    EXPECT_GE(bag.size(), itemsBefore + itemsOfABoss);
  }
}
/// The bosses of the daily dungeons grow with the player. Players who come each day would soon be too strong for fixed ones.
TEST_F(DailyDungeons, noBossFallsAtTheFirstBlow) {
  login(Warrior, 300);
  for (const RunKind run : {ForMaterials, ForExperience}) {
    const Being* boss = enterRun(run);
    ASSERT_TRUE(boss);
    EXPECT_GT(double(boss->info.max_hp), 5 * mightOf(session(), OfPlayer).attack());
    World(session()).leave();
    step(4);
  }
}
/// A run that the player leaves early isn't counted. If its boss stood there again, the player could kill it every half minute, all day.
TEST_F(DailyDungeons, afterTheBossAnEarlyLeaverMeetsOnlyTheGuards) {
  login(Warrior, 300);
  for (const RunKind run : {ForMaterials, ForExperience}) {
    const auto used = [&] {
      return run == ForExperience ? expCopy(EXP_COPY_USED) : moduleValue(session(), MODULE_TYPE_MATERIAL_BOSS, materialMap);
    };
    Being* boss = enterRun(run);
    ASSERT_TRUE(boss);
    Combat(session()).hurt(*boss, session().character.id, deadly, DAMAGE_NORMAL);
    step(0.5);
    send<c2s::leave_map>();
    step(4);
    EXPECT_EQ(used(), 0);
    EXPECT_FALSE(enterRun(run));
    winFight();
    EXPECT_EQ(used(), 1) << "the second visit ends the same run, and brings its prize";
    the<ViewManager>().closeOtherView();
    set(MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED, 0);  // no new run begins while experience waits to be claimed
    EXPECT_TRUE(enterRun(run)) << "a new run has its boss again";
    send<c2s::leave_map>();
    step(4);
  }
}
/// 重新挑战 gives the run back. If its boss stood there again, players who let its guards win could kill the boss all day.
TEST_F(DailyDungeons, aRepeatedRunHasNoBossIfItHasFallen) {
  login(Warrior, 300);
  Being* boss = enterRun(ForExperience);
  ASSERT_TRUE(boss);
  Combat(session()).hurt(*boss, session().character.id, deadly, DAMAGE_NORMAL);
  World(session()).hurtPlayer(deadly);
  step(timeToFall + 1);
  click("LyfmResultView", "btn_reset");
  step(1);
  EXPECT_EQ(expCopy(EXP_COPY_USED), 0);
  EXPECT_FALSE(enterRun(ForExperience));
  winFight();
  EXPECT_EQ(expCopy(EXP_COPY_EARNED), fullExperience);
  the<ViewManager>().closeOtherView();
  constexpr i64 single = 1;  // the multiple that is free
  send<c2s::take_copy_exp>(single);
  step(1);
  EXPECT_TRUE(enterRun(ForExperience)) << "a new run has its boss again";
}
TEST_F(DailyDungeons, anOpenPageLetsThePlayerInAtTheNewLevel) {
  login(Warrior, 60);
  the<ViewManager>().open("MaterialFuben");
  EXPECT_FALSE(widget("MaterialFuben", "tiaozhan").enabled);
  EXPECT_FALSE(widget("MaterialFuben", "tiaozhan").flashing);
  the<MainPlayData>().update(ROLEATTRIB_LEVEL, 85);
  step(0.1);
  EXPECT_TRUE(widget("MaterialFuben", "tiaozhan").enabled);
  EXPECT_TRUE(widget("MaterialFuben", "tiaozhan").flashing);
}
TEST_F(DailyDungeons, theMainScreenShowsRunsThatAreLeft) {
  const auto isShown = [] { return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::materials) == 1; };
  const auto& fuben = the<RiChangFuBenController>();
  login(Warrior, 60);
  EXPECT_FALSE(isShown());
  login(Warrior, 300);
  setTurns(session(), OfPlayer, 20);  // some of the dungeons ask for turns of reincarnation
  step(0.1);
  for (auto& [type, map] : fuben.getStaticData()) {
    EXPECT_TRUE(isShown()) << map;
    set(MODULE_TYPE_MATERIAL_BOSS, map, fuben.getAllCount(type));
  }
  EXPECT_FALSE(isShown());
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_TRUE(isShown());
}
/// The victory must count even if the player doesn't wait for the loot, or loses the connection.
TEST_F(DailyDungeons, aVictoryCountsHoweverThePlayerLeaves) {
  login(Warrior, 300);
  for (i64 fights = 1; fights <= 2; ++fights) {
    send<c2s::enter_material_fb>(materialMap, i64(1));
    step(0.3);
    ASSERT_EQ(map(), materialMap);
    World(session()).beatFoes(deadly);
    step(0.3);
    if (fights == 1)
      send<c2s::leave_map>();
    else
      line().cut();
    step(5);
    EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MATERIAL_BOSS, materialMap), fights);
    EXPECT_TRUE(isOpen("DungeonResultView"));
    the<ViewManager>().close("DungeonResultView");
  }
}
/// Players may pay for the next boss while the last fight's loot is still being gathered. The end of that fight must not lead them out.
TEST_F(DailyDungeons, theEndOfAFightDoesNotEndTheNextOne) {
  constexpr i64 boss = 3810200, landOfTheBoss = 381;
  login(Warrior, 300);
  send<c2s::enter_material_fb>(materialMap, i64(1));
  step(0.5);
  World(session()).beatFoes(deadly);
  step(0.5);
  send<c2s::enter_personal_boss_map>(boss);
  step(1);
  EXPECT_EQ(map(), landOfTheBoss);
  EXPECT_TRUE(isOpen("DungeonResultView"));
}
/// A touch on a way elsewhere must not lose the price of the entry. After the victory, the player is free to go.
TEST_F(DailyDungeons, onlyTheExitLeadsOutOfAFight) {
  getServer().calendar.set(20261224'200500);  // a war has just begun
  login(Warrior, 300);
  setTurns(session(), OfPlayer, SuperKingRaceConst::WZDT_OPEN_LEVEL);
  step(1.1);
  const i64 home = map();
  auto& scene = the<SceneController>();
  const std::pair<std::string, std::function<void()>> ways[] = {
      {"to somebody in the town", [&] { scene.mainPlayerMoveToByGrid(mainTown, {50, 50}); }},
      {"to a field's bosses", [] { send<c2s::enter_boss_map>(i64(104)); }},
      {"to an escort", [] { send<c2s::start_escort>(i64(1)); }},
      {"to the kings", [] { send<c2s::enter_supreme_map>(); }},
      {"to a war", [] { send<c2s::join_night_battle>(); }}};
  for (auto& [name, go] : ways) {
    World(session()).enterMap(home);
    setModule(session(), MODULE_TYPE_MATERIAL_BOSS, materialMap, 0);  // the player has used no run today
    send<c2s::enter_material_fb>(materialMap, i64(1));
    step(0.3);
    dropTips(*this);
    go();
    step(0.3);
    EXPECT_EQ(map(), materialMap) << name;
    EXPECT_EQ(tipsSeen(*this).size(), 1u) << name;
    EXPECT_TRUE(!scene.canNotMove() || scene.getMainPlayerVo()->HavaStatuBit(STATUS_STUN)) << name;  // a blow may have stunned the player
    World(session()).beatFoes(deadly);
    go();
    step(0.3);
    EXPECT_NE(map(), materialMap) << name;
  }
}
TEST_F(DailyDungeons, bossLandsHaveAnExitToo) {
  login(Warrior, 300);
  EXPECT_FALSE(widget("HudLeaveView", "btnLeave").visible);
  constexpr i64 bossLand = 1051;
  World(session()).enterMap(bossLand);
  step(4);
  EXPECT_NE(ask(Ask::getAIState{}), AI_STATA_NONE);
  click("HudLeaveView", "btnLeave");
  click("QuestionView", "btnFirst");
  step(0.3);
  EXPECT_EQ(map(), mainTown);
  EXPECT_EQ(ask(Ask::getAIState{}), AI_STATA_NONE);  // in the town, the character doesn't hunt
}
/// If the player answered the question after the dungeon's end, it would lead them out of the land to which they have just returned.
TEST_F(DailyDungeons, theQuestionWhetherToLeaveClosesWithTheDungeon) {
  login(Warrior, 300);
  const i64 bossLand = 1051;
  World(session()).enterMap(bossLand);
  step(1);
  send<c2s::enter_material_fb>(materialMap, i64(1));
  step(1);
  ASSERT_EQ(map(), materialMap);
  click("HudLeaveView", "btnLeave");
  ASSERT_TRUE(isOpen("QuestionView"));
  World(session()).beatFoes(deadly);
  for (int i = 0; i < 30 && map() == materialMap; ++i) step(1);
  EXPECT_EQ(map(), bossLand);
  EXPECT_FALSE(isOpen("QuestionView"));
}
TEST_F(DailyDungeons, theExitLeadsBackToTheFormerPlace) {
  login(Warrior, 300);
  const i64 home = map();
  constexpr i64 heroTower = 436;
  World(session()).enterMap(heroTower);
  step(0.3);
  click("HudLeaveView", "btnLeave");
  click("QuestionView", "btnFirst");
  step(0.5);
  EXPECT_EQ(map(), home);
  EXPECT_FALSE(widget("HudLeaveView", "btnLeave").visible);
}
TEST_F(DailyDungeons, aRunForExperienceBringsAFewLevels) {
  login(Warrior, 1);
  EXPECT_TRUE(raiseLevels(session(), OfPlayer, 79));
  gainExperience(session(), table<ExpFuBenData>().find(1)->total_exp);
  step(0.1);
  EXPECT_GT(session().character.level, 82);
  EXPECT_LT(session().character.level, 90);
}
