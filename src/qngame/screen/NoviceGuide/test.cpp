#include "closeall.h"
#include "core/ask/corequestions.h"
#include "core/data/config.h"
#include "give.h"
#include "later.h"
#include "localserver/activities.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/growth/Pet/messages.h"
#include "qngame/screen/NoviceGuide/Forecasts.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/Moments.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Task/taskController.h"
#include "seen.h"

namespace {
constexpr i64 feast = 13;                         // 钻石盛宴, an event of the day
constexpr i64 passion = 16;                       // 激情泡点, another one
constexpr i64 passionHasBegun = 20261223'200010;  // for ten seconds
constexpr i64 trialTask = 100006, trialMap = 426;
constexpr i64 packetTask = 100007, weaponTask = 100010;  // these bring a red packet, and a weapon for some minutes
constexpr double reconnecting = 6;                       // seconds after which the client has the connection again, and all data

struct Guides : Playing {
  NoviceController& guide = the<NoviceController>();
  GuidePause& pause = the<GuidePause>();
  SystemNotices& notices = the<SystemNotices>();
  ForecastController& forecasts = the<ForecastController>();
  /// Whether the finger points at the button's lower right, where it doesn't cover the button's text.
  bool pointsAt(const Rect& button) {
    const Widget& finger = widget("guide_arrow_view", "fingerNode");
    const Rect tip = finger.getWorldRect();
    return finger.isShown() && tip.x > button.x + button.width / 2 && tip.x < button.x + button.width &&
           tip.y > button.y + button.height / 2 && tip.y < button.y + button.height;
  }
  /// Ends all other events of this hour, since they would invite the player as well.
  void holdOnly(i64 event, i64 moment) {
    getServer().calendar.set(moment);
    for (auto& other : getAllActivityShowData(Activity_Type_Limit))
      if (other->liveness_id != event) endEarly(session(), other->liveness_id);
    getServer().sendCalendar();
    step(0.2);
  }
  /// Makes that task the player's only one, as far as the client knows.
  void haveTask(i64 task, TaskState state = TASKSTATE_ING, i64 done = 0) {
    session().character.part<PlayerTask>() = {};  // progress of a demon-slaying task would bring the server's own main task, too
    server(s2c::task_info{{task}, {state}, {done}});
  }
  void doTasksBefore(i64 last) {
    for (i64 task = mainTaskOf(session()); task < last; ++task) {
      const auto req = getTaskReqData(task);
      countForTask(session(), req.type, req.id, req.num);
      send<c2s::task_event>(task);
      step(0.1);
    }
  }
};

struct Forecasts : Guides {
  /// Replaces the forecasts by five. System 1 is announced from day 3 on and opens on day 5. Systems 4 and 5 both open on day 21. Systems 2
  /// and 3 are never announced: one asks for a merged server, the other for a level that nobody has.
  Forecasts() {
    the<ConfigManager>().replace("NewPlayingNotice",
                                 "id:i\tlevel:i\tmerge_count:i\tnotice_day:i\topen_day:i\tdesc:s\ticon:s\tsys_id:s\n"
                                 "1\t0\t0\t3\t5\n"
                                 "2\t0\t1\t1\t9\n"
                                 "3\t990000\t0\t1\t9\n"
                                 "4\t0\t0\t20\t21\n"
                                 "5\t0\t0\t20\t21\n");
    login(Warrior, 300);
  }
  void beDay(i64 openDay) {
    getServer().calendar.openDay = openDay;
    getServer().sendCalendar();
    step(0.1);
  }
};

struct Opens : Playing {
  /// Replaces the notices by four. 1 asks for the player's level 50, 2 has no preview (effect), 32 asks for the hero's level 90, and 33 for
  /// the server's fourth day.
  Opens() {
    the<ConfigManager>().replace(
        "OpenSystemNotice",
        "id:i\treq_start_days:i\ttype:i\tlevel:i\teffect:v\tintension:i\tjump_id:i\tguide:i\thudId:i\tguide_tips:s\t"
        "name:s\ticon:s\ticon2:s\tname_pic:s\tdes_pic:s\titem_types:l\titem_nums:l\n"
        "1\t1\t1\t50\t\"a.jpg\"\t0\t1\t0\t0\n"
        "2\t1\t2\t10\t0\t0\t2\t0\t0\n"
        "32\t0\t2\t90\t\"c.jpg\"\t0\t3\t0\t0\n"
        "33\t4\t1\t20\t\"d.jpg\"\t0\t4\t0\t0\n");
  }
  List order(const std::vector<Notice>& notices) {
    List ids;
    for (auto& notice : notices) ids.push_back(notice->id);
    return ids;
  }
};
}  // namespace

TEST_F(Opens, areAnnouncedInOrder) {
  EXPECT_EQ(order(Openings::getNoticeCfg()), (List{32, 1, 2, 33}));
  EXPECT_EQ(order(Openings::listed()), (List{32, 1, 33}));  // 2 has no preview
}
/// The first opening whose reward waits is picked. If no reward waits, the next opening is.
TEST_F(Opens, theFirstWaitingRewardIsPicked) {
  Numbers of32, ofAll;       // the flags of rewards that were taken
  of32.set(1, -2147483648);  // the highest of the 32 flags in the first number
  ofAll.set(1, -1);
  ofAll.set(2, 1);
  const auto picked = [](const PlayerProgress& who) -> i64 {
    const auto place = Openings::firstToShow(who);
    return place ? Openings::listed()[*place]->id : 0;
  };
  // 32 opens at the hero's level 90, 1 at the player's level 50, and 33 at level 20 on the server's fourth day
  EXPECT_EQ(picked({.level = 49, .heroLevel = 89, .day = 1}), 32) << "nothing is open, and 32 comes first";
  EXPECT_EQ(picked({.level = 50, .heroLevel = 89, .day = 1}), 1) << "only 1 is open";
  EXPECT_EQ(picked({.level = 60, .heroLevel = 90, .day = 1}), 32) << "32 and 1 are open";
  EXPECT_EQ(picked({.level = 20, .heroLevel = 90, .day = 4, .taken = of32}), 33) << "33 is open, and 1 isn't";
  EXPECT_EQ(picked({.level = 19, .heroLevel = 90, .day = 3, .taken = of32}), 1) << "neither 1 nor 33 is open";
  EXPECT_EQ(picked({.level = 99, .heroLevel = 99, .day = 9, .taken = ofAll}), 0) << "no reward is left";
}

/// Old accounts may have saved the guide tags as numbers of material dungeons, and the other way round. The login must put them right:
/// otherwise, players would see old announcements again.
TEST_F(Guides, oldAccountsGetNoSecondAnnouncement) {
  constexpr i64 forging = 5000010, dungeon = 401;
  login(Warrior, 20);
  auto& modules = getServer().character.part<Modules>().player;
  modules[MODULE_TYPE_GUIDE_TAG] = {};
  modules[MODULE_TYPE_MATERIAL_BOSS] = {};
  modules[MODULE_TYPE_GUIDE_TAG].set(dungeon, 2);
  modules[MODULE_TYPE_MATERIAL_BOSS].set(forging, 1);
  restart();
  login(Warrior, 20);
  EXPECT_TRUE(the<NoviceController>().hasGuide(forging));
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MATERIAL_BOSS, dungeon), 2);
}

TEST_F(Guides, theFingerIsThereOnlyWhileItsButtonIsInSight) {
  login(Warrior, 100);
  the<ViewManager>().open("JingJieBaseView");
  step(0.3);
  const Widget& finger = widget("guide_arrow_view", "fingerNode");
  const Rect button = widget("JingJieView", "act_btn").getWorldRect();
  EXPECT_TRUE(finger.isShown());
  EXPECT_TRUE(pointsAt(button));
  click("JingJieView", "getPic");
  step(0.3);
  EXPECT_FALSE(finger.isShown());               // the list of ways covers the button
  the<ViewManager>().close("JingJieBaseView");  // without a touch on the button
  EXPECT_FALSE(isOpen("guide_arrow_view"));
}
/// Only VIPs may claim experience threefold. After the first run, the guide gives it to everybody.
TEST_F(Guides, theFingerLeadsToTheThreefoldPrize) {
  constexpr i64 keeper = 10313, levelForDungeon = 80;
  login(Warrior, 1);
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, levelForDungeon - 1));
  goToTown();
  dispatch(Event::NPCClicked{keeper});
  click("LyfmView", "btn_enter");
  step(1);
  for (int blows = 0; blows < 400 && World(session()).countFoes(); ++blows) {
    World(session()).beatFoes(50'000);
    step(0.05);
  }
  step(timeToLoot + 0.5);

  const auto followFinger = [this](const char* view, const char* button) {
    step(0.5);
    EXPECT_TRUE(pointsAt(widget(view, button).getWorldRect())) << view;
    click(view, button);
  };
  followFinger("LyfmResultView", "btnClose");
  followFinger("LyfmRewardView", "rows.2.img_btn");  // claims the threefold prize
  step(0.2);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED), 0);  // nothing is left to claim
  EXPECT_GT(session().character.level, levelForDungeon + 10);
  EXPECT_FALSE(isOpen("guide_arrow_view"));
}
TEST_F(Guides, closingAPageLetsAutoBattleGoOn) {
  login(Warrior, 300);
  World(session()).enterMap(mainTown);
  step(0.5);
  for (const bool losesLine : {false, true}) {
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    the<ViewManager>().open("PetBaseView");
    step(0.5);
    EXPECT_TRUE(the<AIController>().isNoAI());
    if (losesLine) {
      line().cut();
      step(reconnecting);
    }
    the<ViewManager>().close("PetBaseView");
    EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_KILLLMONSTER) << losesLine;
  }
}
TEST_F(Guides, aTaskThatOpensAWindowStartsNoFightInTheTown) {
  login(Warrior, 20);
  constexpr i64 enhancement = 100011;
  constexpr MapCell besideABeast{44, 95};
  doTasksBefore(enhancement);
  World(session()).enterMap(mainTown, besideABeast);
  step(0.5);
  click("HudMainTaskView", "task");
  step(0.5);
  EXPECT_TRUE(isOpen("ForgingBaseView"));
  EXPECT_NE(the<AIController>().getAIStata(), AI_STATA_KILLLMONSTER);
}
TEST_F(Guides, theFingerAvoidsDisabledButtons) {
  login(Warrior, 65);
  the<ViewManager>().open("PetBaseView");
  step(0.5);
  EXPECT_TRUE(widget("PetView", "act_btn").isShown());
  EXPECT_FALSE(isOpen("guide_arrow_view"));
  EXPECT_NE(text("PetView", "reqStr").find("65级/80级"), std::string::npos) << text("PetView", "reqStr");
}
/// No badge stands for the first pet. A bubble announces it as soon as the player may have it, and leads to its page.
TEST_F(Guides, aBubbleAnnouncesTheFirstPet) {
  constexpr i64 pet = 2000001;
  const auto announced = [] {
    const auto notice = the<SystemNotices>().getBubbleTipCfg();
    return notice ? notice->jump_id : 0;
  };
  const auto enterAtLevel = [&](i64 level) {
    login(Warrior, level);
    setModule(session(), MODULE_TYPE_GUIDE_TAG, pet, 0);
    step(0.2);
  };
  enterAtLevel(79);
  EXPECT_EQ(announced(), 0);
  enterAtLevel(80);
  EXPECT_EQ(announced(), pet);

  TransportUtil::go(SYS_PET, 2);  // the beasts, another page of the window with pets
  step(0.2);
  EXPECT_EQ(announced(), pet);
  the<ViewManager>().close("PetBaseView");
  TransportUtil::go(SYS_PET, 1);
  step(0.2);
  EXPECT_EQ(announced(), 0) << "the player has found the page";
  the<ViewManager>().close("PetBaseView");

  TransportUtil::jump(pet);
  EXPECT_TRUE(isOpen("PetView"));
  setModule(session(), MODULE_TYPE_GUIDE_TAG, pet, 0);
  getServer().character.part<s2c::user_pet_data>().level = 1;  // a pet from before this notice existed
  restart();
  login(Warrior, 80);
  EXPECT_FALSE(the<SystemNotices>().getBubbleTipCfg());
}
TEST_F(Guides, aTurnOutOfReachLeadsToExperience) {
  constexpr i64 fifthTurn = 103301, ashPlain = 118;
  login(Warrior, 65);
  haveTask(fifthTurn);
  EXPECT_NE(text("HudMainTaskView", "des").find("80级"), std::string::npos);
  the<AIController>().setAIState(AI_STATA_NONE);
  click("HudMainTaskView", "task");
  EXPECT_TRUE(isOpen("zhuanshengTip"));
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_KILLLMONSTER);  // among monsters, the character fights on
  click("zhuanshengTip", "tip2");
  EXPECT_EQ(tipsSeen(*this).back(), "80级开启");  // the level that the experience dungeon asks for
  goToTown();
  the<ViewManager>().openNow("zhuanshengTip");
  EXPECT_EQ(text("zhuanshengTip", "go"), "前往灰烬原打怪");
  click("zhuanshengTip", "go");
  step(3);
  EXPECT_EQ(World(session()).getMap(), ashPlain);
  EXPECT_NE(the<AIController>().getAIStata(), AI_STATA_NONE);
  EXPECT_FALSE(widget("HudMainTaskView", "task").flashing);
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 15));
  step(0.1);
  EXPECT_TRUE(widget("HudMainTaskView", "task").flashing);  // the player now has the level for the turn
}
TEST_F(Guides, theLevelForALaterTurnIsAnnounced) {
  login(Warrior, 100);
  closePopups();
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  EXPECT_FALSE(comes("zhuanshengTip"));                // this character has made eight turns, and the ninth asks for level 160
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 199));  // the turn also asks for combat power, which comes with these levels
  step(0.5);
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  ASSERT_TRUE(comes("zhuanshengTip"));
  EXPECT_EQ(text("zhuanshengTip", "go"), "前往转生");
  click("zhuanshengTip", "go");
  EXPECT_TRUE(isOpen("RoleMetemView"));
}
/// A player who only hunts is still at an early main task, so no task has told them of the first turn of reincarnation. The popup must do
/// that, once.
TEST_F(Guides, theFirstTurnIsAnnouncedOnceAfterEachStart) {
  constexpr i64 scorpions = 100029;
  for (const i64 level : {79, 90}) {  // the first turn asks for level 80
    restart();
    login(Warrior, level);
    haveTask(scorpions);
    for (const bool isFirst : {true, false}) {
      ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
      ASSERT_EQ(comes("zhuanshengTip"), isFirst) << level;
      the<ViewManager>().close("zhuanshengTip");
    }
  }
}
TEST_F(Guides, theTipForALaterTurnShowsWhatItOpens) {
  login(Warrior, 100);  // this character has made eight turns
  the<ViewManager>().openNow("zhuanshengTip");
  EXPECT_FALSE(widget("zhuanshengTip", "first").visible);                             // these icons are for the first turn
  EXPECT_NE(text("zhuanshengTip", "opens").find("10转后可挑战"), std::string::npos);  // the ninth turn opens nothing
}
/// The player may have gone to the other map to fight, and the tip must not cover the fight.
TEST_F(Guides, theTipForATurnClosesOnAnotherMap) {
  login(Warrior, 100);
  the<ViewManager>().openNow("zhuanshengTip");
  ASSERT_TRUE(isOpen("zhuanshengTip"));
  World(session()).enterMap(mainTown);
  step(0.5);
  EXPECT_FALSE(isOpen("zhuanshengTip"));
}
// A player who reads a guide needs a pause: stopRoute() begins it, and startToDoTask() ends it.
TEST_F(Guides, aPauseInterruptsNeitherFightsNorHunts) {
  login(Warrior, 100);
  auto& ai = the<AIController>();
  ai.setAIState(AI_STATA_TASK);
  pause.stopRoute();
  EXPECT_EQ(ai.getAIStata(), AI_STATA_KILLLMONSTER) << "among monsters, the character must defend itself";

  World(session()).fight(105, {});  // a field without monsters
  step(0.5);
  ai.setAIState(AI_STATA_ALL_MAP_HUNTER);
  pause.stopRoute();
  EXPECT_FALSE(ai.isNoAI()) << "the hunt must go on to where monsters are";
}
TEST_F(Guides, autoBattleInTheTownGoesOnAfterAPause) {
  login(Warrior, 100);
  World(session()).enterMap(mainTown);
  step(0.5);
  auto& ai = the<AIController>();
  ai.setAIState(AI_STATA_KILLLMONSTER);
  const Widget& goal = widget("HudMainTaskView", "des");
  pause.stopRoute();
  EXPECT_TRUE(pause.isGuidingNovice());
  EXPECT_TRUE(ai.isNoAI());
  EXPECT_FALSE(goal.visible) << "the guide asks for the player's attention";
  pause.startToDoTask();
  EXPECT_FALSE(pause.isGuidingNovice());
  EXPECT_TRUE(goal.visible);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_KILLLMONSTER);

  pause.stopRoute();
  dispatch(Event::MapChange{105});
  pause.startToDoTask();
  EXPECT_TRUE(ai.isNoAI()) << "on another map, there is nothing to continue";
}
/// Players press the middle of the task panel. It folds to its name in the moment in which a guide appears.
TEST_F(Guides, aTouchWhereTheTaskPanelWasLeadsOn) {
  login(Warrior, 1);
  haveTask(100015);
  const Rect panel = widget("HudMainTaskView", "task").getWorldRect();
  const float x = panel.x + panel.width / 2, y = panel.y + panel.height / 2;
  pause.stopRoute();
  step(0.5);
  ASSERT_FALSE(widget("HudMainTaskView", "task").getWorldRect().has(x, y));
  the<AIController>().setAIState(AI_STATA_NONE);
  the<Screen>().touchBegan(x, y);
  the<Screen>().touchEnded(x, y);
  step(0.5);
  EXPECT_EQ(the<AIController>().getPlan(), AI_STATA_TASK);
}
/// A touch on a monster or a thing interrupts the hunt. If a pause begins just then, the character must not stand idle afterwards.
TEST_F(Guides, anInterruptedHuntGoesOnAfterAPause) {
  login(Warrior, 100);
  World(session()).fight(105, {});  // a field without monsters
  step(1);
  auto& ai = the<AIController>();
  for (const AIStata touched : {AI_STATA_KILLLTARGET, AI_STATA_GET_DROP}) {
    ai.setAIState(touched, {.then = AI_STATA_ALL_MAP_HUNTER});
    pause.stopRoute();
    step(2);
    pause.startToDoTask();
    step(3);
    EXPECT_EQ(ai.getAIStata(), AI_STATA_ALL_MAP_HUNTER);
  }
}
/// When the player outgrows a field, auto-battle goes to another one, at the very level that opens a system. After that system's popup, an
/// old task must not lead the player off to stand idle in the town.
TEST_F(Guides, aHuntInANewFieldGoesOnAfterAPause) {
  constexpr i64 talk = 100008, field = 102, next = 105;
  login(Warrior, 20);
  auto& ai = the<AIController>();
  haveTask(talk, TASKSTATE_WANCHENG);
  World(session()).enterMap(field);
  step(1);
  ai.setAIState(AI_STATA_ALL_MAP_HUNTER);
  pause.stopRoute();  // as when the popup opens
  World(session()).enterMap(next);
  step(1);
  ai.setAIState(AI_STATA_ALL_MAP_HUNTER);
  pause.startToDoTask();  // as when the popup closes
  EXPECT_EQ(ai.getAIStata(), AI_STATA_ALL_MAP_HUNTER);
}
/// A new task can open a window of its own. It mustn't do so while the player is reading another one.
TEST_F(Guides, aNewTaskAfterAPauseReplacesNoWindow) {
  constexpr i64 scorpions = 100029, forging = 100030;
  login(Warrior, 50);
  constexpr i64 fieldOfTheTask = 114;
  World(session()).enterMap(fieldOfTheTask);
  step(1);
  haveTask(scorpions);
  click("HudMainTaskView", "task");
  step(2);
  pause.stopRoute();
  pause.startToDoTask();
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_TASK);
  the<ViewManager>().open("BagBaseView");
  haveTask(forging);
  step(6);  // enough for a task to open its window
  EXPECT_TRUE(isOpen("BagBaseView"));
}
TEST_F(Guides, aTaskThatIsOnlyATalkIsDoneByItself) {
  constexpr i64 talkToMerchant = 100008;
  login(Warrior, 1);
  haveTask(talkToMerchant, TASKSTATE_WANCHENG);
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_TASK);
}
TEST_F(Guides, aNewTaskIsShownDuringAPauseButWaitsForItsEnd) {
  constexpr i64 talkToMerchant = 100008, talkToSmith = 100001;
  login(Warrior, 1);
  haveTask(talkToMerchant, TASKSTATE_WANCHENG);
  the<AIController>().setAIState(AI_STATA_NONE);
  pause.stopRoute();
  haveTask(talkToSmith, TASKSTATE_WANCHENG);
  EXPECT_FALSE(text("guide_text_tip", "txtBG.s_guideTxt").empty());
  EXPECT_TRUE(the<AIController>().isNoAI());
}

TEST_F(Guides, experiencedPlayersSeeNoAnnouncements) {
  login(Warrior, 300);
  step(1);
  EXPECT_FALSE(isOpen("guide_force_open"));
  EXPECT_FALSE(isOpen("guide_bubble_tip"));
}
/// An opening is announced once. Auto-battle pauses until the window to which the popup leads is closed.
TEST_F(Guides, anOpeningLeadsIntoItsWindow) {
  login(Warrior, 1);
  step(0.5);
  EXPECT_FALSE(isOpen("guide_force_open"));
  the<MainPlayData>().update(ROLEATTRIB_LEVEL, 20);
  ASSERT_TRUE(comes("guide_force_open"));
  const auto announced = notices.getForceNoticeSys();
  ASSERT_EQ(announced->guide, AFTER_POPUP_JUMP);
  click("guide_force_open", "imgbg");
  EXPECT_FALSE(isOpen("guide_force_open"));
  EXPECT_TRUE(guide.hasGuide(announced->jump_id));
  EXPECT_TRUE(pause.isGuidingNovice());
  the<ViewManager>().closeAllTopUI();
  EXPECT_FALSE(pause.isGuidingNovice());
}
/// The popup hides for as long as the player fights a boss.
TEST_F(Guides, theTaskPanelIsFoldedOnlyWhileAnAnnouncementIsInSight) {
  login(Warrior, 1);
  the<MainPlayData>().update(ROLEATTRIB_LEVEL, 20);
  ASSERT_TRUE(comes("guide_force_open"));
  const Widget& goal = widget("HudMainTaskView", "des");
  EXPECT_FALSE(goal.visible);
  the<ViewManager>().hide("guide_force_open");
  EXPECT_TRUE(goal.visible);
  the<ViewManager>().show("guide_force_open");
  EXPECT_FALSE(goal.visible);
}
/// Players who want to hunt on must not see the same announcement again and again.
TEST_F(Guides, escapeDismissesAnAnnouncementForGood) {
  login(Warrior, 1);
  step(0.5);
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  the<MainPlayData>().update(ROLEATTRIB_LEVEL, 20);
  ASSERT_TRUE(comes("guide_force_open"));
  step(0.5);
  dispatch(Event::KeyReleased{escapeKey});
  EXPECT_FALSE(isOpen("guide_force_open"));
  EXPECT_FALSE(isOpen("ForgingBaseView"));
  EXPECT_FALSE(widget("HudMenuView", "menu").visible);
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_ALL_MAP_HUNTER);
  the<MainPlayData>().update(ROLEATTRIB_LEVEL, 21);
  EXPECT_FALSE(comes("guide_force_open"));
}
TEST_F(Guides, aTaskDoesNotCallBackPlayersOnTheWayToABoss) {
  login(Taoist, 50);
  constexpr i64 scorpions = 100029, bossHall = 39000001, itsNotice = 4;
  haveTask(scorpions);
  const auto setOutFrom = [&](auto openHall) {
    click("HudMainTaskView", "task");
    step(3);
    ASSERT_EQ(the<AIController>().getAIStata(), AI_STATA_TASK);
    openHall();
    step(2);
    const std::string mapOfBoss = text("BossMapView", "openMapList.0.mapName");
    click("BossMapView", "openMapList.btnGoto");
    step(2);
    EXPECT_EQ(getScene(the<MainPlayData>().mapId)->name, mapOfBoss);
    EXPECT_FALSE(the<AIController>().isNoAI());
  };
  setOutFrom([] { TransportUtil::jump(bossHall); });
  setOutFrom([this] {
    open(Open::guide_force_open{.notice = itsNotice});
    ASSERT_TRUE(comes("guide_force_open"));
    click("guide_force_open", "imgbg");
  });
}
/// Between two packs of monsters, the task may lead the player on just when the player presses the button for the boss.
TEST_F(Guides, noTaskReplacesTheWayToABoss) {
  login(Taoist, 50);
  constexpr i64 scorpions = 100029, bossHall = 39000001;
  for (int n = 1; n <= 60; ++n) {
    closeAll();
    haveTask(scorpions);
    click("HudMainTaskView", "task");
    step(3);
    TransportUtil::jump(bossHall);
    step(2);
    World(session()).beatFoes(deadly);
    step(0.07 + 0.04 * n);  // each round presses the button a little later, to meet that moment
    const std::string mapOfBoss = text("BossMapView", "openMapList.0.mapName");
    click("BossMapView", "openMapList.btnGoto");
    step(1);
    EXPECT_EQ(getScene(the<MainPlayData>().mapId)->name, mapOfBoss) << n;
  }
}
TEST_F(Guides, anAnnouncementEndsWhenThePlayerOpensTheSystem) {
  login(Warrior, 1);
  step(0.5);
  const auto visit = [this](const char* window) {
    the<ViewManager>().open(window);
    step(0.5);
    the<ViewManager>().close(window);
    step(1);
  };
  the<MainPlayData>().update(ROLEATTRIB_LEVEL, 20);
  ASSERT_TRUE(comes("guide_force_open"));
  visit("ForgingBaseView");
  EXPECT_FALSE(isOpen("guide_force_open"));
  setTurns(session(), OfPlayer, 2);  // this turn also opens pets
  for (const auto [name, window] : {std::pair("战宠", "PetView"), {"绝学", "JueXueBaseView"}}) {
    ASSERT_TRUE(comes("guide_bubble_tip"));
    EXPECT_NE(text("guide_bubble_tip", "s_tip").find(name), std::string::npos);
    visit(window);
  }
  EXPECT_FALSE(isOpen("guide_bubble_tip"));
  EXPECT_FALSE(pause.isGuidingNovice());
}
TEST_F(Guides, usingASystemCancelsItsAnnouncement) {
  constexpr i64 pet = 2000001, arts = 7000001;
  login(Warrior, 300);
  for (const i64 tag : {pet, arts}) setModule(session(), MODULE_TYPE_GUIDE_TAG, tag, 0);
  step(0.2);
  TransportUtil::go(SYS_JUEXUE);  // opens the page of the arts
  step(0.2);
  ASSERT_TRUE(notices.getBubbleTipCfg());
  EXPECT_EQ(notices.getBubbleTipCfg()->jump_id, pet);
  the<ViewManager>().close("JueXueBaseView");
  TransportUtil::jump(pet);
  step(0.2);
  EXPECT_FALSE(notices.getBubbleTipCfg());
}
TEST_F(Guides, anOpeningIsRewardedOnce) {
  login(Warrior, 300);
  the<ViewManager>().open("guide_all_nocite");
  ASSERT_EQ(text("guide_all_nocite", "btn_KeepOn"), "领取奖励");
  const auto first = Openings::firstToShow(notices.playersProgress());
  click("guide_all_nocite", "btn_KeepOn");
  step(0.2);
  const auto next = Openings::firstToShow(notices.playersProgress());
  EXPECT_TRUE(Openings::isTaken(*Openings::listed()[*first], notices.playersProgress()));
  EXPECT_NE(first, next);
  send<c2s::take_system_open_reward>(Openings::listed()[*first]->id);
  step(0.2);
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), "已经领取过了");
}
/// The hunt goes on behind the window, and a newcomer soon rises to the next level.
TEST_F(Guides, aNewLevelKeepsTheSystemThatThePlayerReadsAbout) {
  login(Warrior, 49);
  the<ViewManager>().open("guide_all_nocite");
  click("guide_all_nocite", "pageview.3");
  const std::string chosen = text("guide_all_nocite", "name");
  EXPECT_EQ(text("guide_all_nocite", "pageview.4.level"), "50级开启");
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  step(0.5);
  EXPECT_EQ(text("guide_all_nocite", "pageview.4.level"), "已开启");
  EXPECT_EQ(text("guide_all_nocite", "name"), chosen);
}
/// When the player gets a hero, the notice on the main screen must offer the reward for that. Until then it shows the next system to open,
/// since this player has taken all other rewards.
TEST_F(Guides, theHerosOpeningHasAReward) {
  constexpr i64 opensTheHero = 7;
  login(Warrior, 70);
  for (auto& notice : Openings::listed())
    if (notice->id != opensTheHero) send<c2s::take_system_open_reward>(notice->id);
  step(5);
  EXPECT_EQ(text("guide_main_notice", "name"), "挑战");
  click("HeroSelectView", "btnSure");
  step(5);
  EXPECT_EQ(text("guide_main_notice", "name"), "英雄");
  EXPECT_TRUE(widget("guide_main_notice", "lqState").visible);
}

/// The rows of notices must agree with the systems that they announce.
TEST_F(Guides, noticesAgreeWithTheirSystems) {
  std::set<i64> links;
  for (auto& notice : Openings::getNoticeCfg()) {
    const SysId gate = TransportUtil::gateOfLink(notice->jump_id);
    ASSERT_FALSE(gate.empty()) << notice->name;
    EXPECT_EQ(notice->level, TransportUtil::get_open_level_by_sysId(gate)) << notice->name;
    EXPECT_EQ(notice->req_start_days, TransportUtil::get_open_day_by_sysId(gate)) << notice->name;
    EXPECT_TRUE(links.insert(notice->jump_id).second) << notice->name;
    // A popup for level 1 would come as soon as a new player enters the game.
    EXPECT_TRUE(notice->intension != INTENSION_POPUP || notice->level > 1) << notice->name;
  }
}
TEST_F(Guides, forecastsAgreeWithTheirSystems) {
  for (auto& forecast : table<NewPlayingNotice>().all()) {
    const auto command = split(forecast.sys_id, ",");  // such as "@use,3,47,1", which opens system 47
    ASSERT_GT(command.size(), 2u);
    const SysId system{std::stoi(std::string(command[2]))};
    const bool countsFromMerge = forecast.merge_count > 0;
    if (!countsFromMerge) EXPECT_EQ(forecast.open_day, TransportUtil::get_open_day_by_sysId(system)) << forecast.id;
  }
}
TEST_F(Guides, anAnnouncementComesBackAfterAPrizePopup) {
  getServer().calendar.openDay = 15;  // dragon-slayer equipment opens on this day, which is announced
  login(Warrior, 300);
  goToTown();
  ASSERT_TRUE(comes("guide_wanfa_push"));
  open(Open::TipsGBBossSuc{
      .prize = {.item_types = {60016403}, .item_nums = {1}, .is_owner_prize = false, .belonger_name = "云天", .belonger_look = 11}});
  step(3);
  ASSERT_TRUE(isOpen("TipsGBBossSuc"));
  EXPECT_FALSE(isOpen("guide_wanfa_push"));
  click("TipsGBBossSuc", "btnOk");
  EXPECT_TRUE(comes("guide_wanfa_push"));
}
TEST_F(Forecasts, comeAndGoWithTheDays) {
  struct Day {
    i64 day;
    size_t pages;  // how many systems the book announces
    std::string whenNextOpens;
    bool opensToday;
  };
  for (auto& expected : {Day{.day = 2, .pages = 0, .whenNextOpens = "", .opensToday = false},
                         Day{.day = 3, .pages = 1, .whenNextOpens = "2天后开启", .opensToday = false},
                         Day{.day = 4, .pages = 1, .whenNextOpens = "明天开启", .opensToday = false},
                         Day{.day = 5, .pages = 1, .whenNextOpens = "", .opensToday = true},
                         Day{.day = 6, .pages = 0, .whenNextOpens = "", .opensToday = false}}) {
    SCOPED_TRACE(expected.day);
    beDay(expected.day);
    EXPECT_EQ(forecasts.getNewPlayingNoticeDatas().size(), expected.pages);
    const auto next = forecasts.getSysNoticeCfg();
    EXPECT_EQ(next ? next->openTxt() : "", expected.whenNextOpens);
    if (expected.opensToday)
      EXPECT_TRUE(comes("guide_wanfa_push"));
    else
      EXPECT_FALSE(isOpen("guide_wanfa_push"));
  }
  EXPECT_FALSE(forecasts.checkPushSys());  // each opening is announced once
}
TEST_F(Forecasts, eachSystemThatOpensTodayHasAPopup) {
  beDay(21);
  for (const bool isAnotherOneOpening : {true, true, false}) {
    EXPECT_EQ(comes("guide_wanfa_push"), isAnotherOneOpening);
    the<ViewManager>().close("guide_wanfa_push");
  }
}
TEST_F(Forecasts, areNewUntilTheBookIsOpened) {
  beDay(4);
  EXPECT_TRUE(forecasts.checkWanFaYuGao());
  the<ViewManager>().open("guide_wanfa_notice2");
  EXPECT_FALSE(forecasts.checkWanFaYuGao());
}

TEST_F(Guides, theTrialIsOfferedOnceAndFoughtByAutoBattle) {
  login(Warrior, 8);
  haveTask(trialTask);
  ASSERT_TRUE(comes("guide_map_open"));
  EXPECT_NE(text("guide_map_open", "condition").find("限新手玩家"), std::string::npos);
  click("guide_map_open", "btnGoto");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, trialMap);
  EXPECT_FALSE(pause.isGuidingNovice());
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_KILLLMONSTER);
  constexpr i64 killsAsked = 10;
  haveTask(trialTask, TASKSTATE_WANCHENG, killsAsked);
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_TASK);  // auto-battle hands the task in
  haveTask(trialTask - 1);
  haveTask(trialTask);
  step(0.5);
  EXPECT_FALSE(isOpen("guide_map_open"));  // the popup comes only once
}
TEST_F(Guides, playersInTheTrialAreNotInvitedToIt) {
  login(Warrior, 8);
  the<ViewManager>().open("BagView");  // until this window closes, the invitation has to wait
  haveTask(trialTask);
  send<c2s::enter_new_user_fb>(trialMap);
  step(1);
  ASSERT_EQ(the<MainPlayData>().mapId, trialMap);
  the<ViewManager>().close("BagView");
  EXPECT_FALSE(comes("guide_map_open"));
}
/// Popups must not hold the player up on the way, and the character must not wait for monsters out of sight.
TEST_F(Guides, tasksGoOnAfterTheTrialWithoutATouch) {
  login(Warrior, 8);
  doTasksBefore(trialTask);
  the<AIController>().setAIState(AI_STATA_TASK, {.task_id = trialTask});
  bool packetCame = false;
  for (int seconds = 0; seconds < 50; ++seconds) {
    step(1);
    packetCame |= isOpen("guide_redPacket_view");
  }
  EXPECT_TRUE(packetCame);
  constexpr i64 bandits = 100009;  // the first fight after the trial
  EXPECT_EQ(the<taskController>().getMainTaskId(), bandits);
}
TEST_F(Guides, aRedPacketIsPaidOnce) {
  login(Warrior, 10);
  open(Open::guide_redPacket_view{1});
  ASSERT_TRUE(comes("guide_redPacket_view"));
  click("guide_redPacket_view", "btnOpen");
  click("guide_redPacket_view", "btnGet");
  step(0.2);
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), "没有这个红包");  // the player hasn't reached its task yet
  the<ViewManager>().close("FloatingTips");
  doTasksBefore(packetTask);
  step(0.2);
  const i64 before = the<MainPlayData>().getPlayerMoneyByType(YuanBao);
  click("guide_redPacket_view", "btnGet");
  EXPECT_FALSE(widget("guide_redPacket_view", "btnGet").isUsable()) << "a quick second touch would be refused";
  step(0.2);
  const i64 paid = the<MainPlayData>().getPlayerMoneyByType(YuanBao) - before;
  EXPECT_EQ(paid, table<XinshouPacket>().find(1)->bind_gold);
  send<c2s::take_dalao_red_package>(1);
  step(3);
  EXPECT_EQ(the<MainPlayData>().getPlayerMoneyByType(YuanBao) - before, paid);
  EXPECT_FALSE(isOpen("guide_redPacket_view"));
}
TEST_F(Guides, anUntakenRedPacketIsOfferedAgain) {
  login(Warrior, 10);
  doTasksBefore(packetTask);
  ASSERT_TRUE(comes("guide_redPacket_view"));
  step(15);
  EXPECT_FALSE(isOpen("guide_redPacket_view"));
  doTasksBefore(weaponTask);
  EXPECT_TRUE(comes("guide_redPacket_view"));
}
/// Newcomers are offered a red packet after some of the main tasks. Experienced players have done all of these tasks.
TEST_F(Guides, experiencedPlayersAreOfferedARedPacketAtTheLogin) {
  login(Warrior, 300);
  ASSERT_TRUE(comes("guide_redPacket_view"));
  click("guide_redPacket_view", "btnClose");
  line().cut();
  step(reconnecting);
  EXPECT_FALSE(comes("guide_redPacket_view")) << "a lost connection is no login";
  server(s2c::task_info{});  // all main tasks are done
  dispatch(Event::FirstEnterGameEnd{});
  EXPECT_TRUE(comes("guide_redPacket_view"));
}
TEST_F(Guides, theNextRedPacketComesOnceOneIsTaken) {
  constexpr i64 secondPacketTask = 100027;
  login(Warrior, 10);
  doTasksBefore(secondPacketTask);
  const auto comesWith = [this](i64 packet) {
    const auto occasion = table<XinshouPacket>().find(packet)->des;
    return comes("guide_redPacket_view") && text("guide_redPacket_view", "readyState.des").find(occasion) != std::string::npos;
  };
  ASSERT_TRUE(comesWith(1));
  click("guide_redPacket_view", "btnClose");
  EXPECT_FALSE(comes("guide_redPacket_view")) << "a player who lets one pass isn't shown the others in a row";
  line().cut();
  step(6);
  EXPECT_FALSE(comes("guide_redPacket_view")) << "nor after a lost connection";
  open(Open::guide_redPacket_view{1});
  ASSERT_TRUE(comes("guide_redPacket_view"));
  click("guide_redPacket_view", "btnOpen");
  click("guide_redPacket_view", "btnGet");
  step(3);
  EXPECT_TRUE(comesWith(2));
}
TEST_F(Guides, anEventInvitesPlayersWhoMayJoin) {
  const auto isInvitedAt = [this](i64 level) {
    login(Warrior, level);
    goToTown();
    holdOnly(passion, 20261223'200500);
    return comes("guide_force_active");
  };
  ASSERT_FALSE(isInvitedAt(79));
  restart();
  ASSERT_TRUE(isInvitedAt(300));
  EXPECT_EQ(text("guide_force_active", "btn"), "前往(30s)");
  step(31);
  EXPECT_FALSE(isOpen("guide_force_active"));
  server(s2c::activity_status{passion, true});  // the player has already been invited
  step(0.5);
  EXPECT_FALSE(isOpen("guide_force_active"));
}
TEST_F(Guides, anEventInvitesEachTimeItIsHeld) {
  login(Warrior, 300);
  goToTown();  // the invitation doesn't come during a fight
  for (i64 moment : {20261223'120010, 20261223'180010, 20261224'180010}) {
    holdOnly(feast, moment);
    server(s2c::activity_status{feast, true});
    ASSERT_TRUE(comes("guide_force_active")) << moment;
    EXPECT_EQ(text("guide_force_active", "lab_word"), "钻石盛宴");
    step(31);  // nobody answers, so the invitation closes
    EXPECT_FALSE(isOpen("guide_force_active"));
    server(s2c::activity_status{feast, false});
  }
}
/// The invitation's button would lead nowhere from a dungeon, and thirty seconds later the invitation would be gone for good.
TEST_F(Guides, inADungeonTheInvitationIsATextUntilThePlayerReturns) {
  constexpr i64 practiceRoom = 523;
  login(Warrior, 300);
  World(session()).enterMap(practiceRoom);
  holdOnly(passion, passionHasBegun);
  step(1);
  EXPECT_TRUE(isOpen("HudRunTips"));
  step(35);
  EXPECT_FALSE(isOpen("guide_force_active"));
  goToTown();
  ASSERT_TRUE(comes("guide_force_active"));
  click("guide_force_active", "btn");
  World(session()).enterMap(practiceRoom);
  goToTown();
  EXPECT_FALSE(comes("guide_force_active")) << "the player has answered it";
}
TEST_F(Guides, anInterruptedInvitationIsRepeatedAfterTheCrossServer) {
  login(Warrior, 300);
  holdOnly(passion, passionHasBegun);
  ASSERT_TRUE(comes("guide_force_active"));
  World(session()).goToCrossServer(2002);
  step(6);  // until the player is there, and an invitation would have come
  EXPECT_FALSE(isOpen("guide_force_active"));
  ask(Ask::queryLeaveServer{});
  step(6);  // until the player is back
  EXPECT_TRUE(comes("guide_force_active"));
}
TEST_F(Guides, onACrossServerTheInvitationIsATextUntilThePlayerReturns) {
  constexpr i64 warSoulTemple = 2304;
  login(Warrior, 300);
  World(session()).enterMap(warSoulTemple);
  holdOnly(passion, passionHasBegun);
  step(1);
  EXPECT_TRUE(isOpen("HudRunTips"));
  EXPECT_FALSE(isOpen("guide_force_active"));
  goToTown();
  EXPECT_TRUE(comes("guide_force_active"));
}
TEST_F(Guides, aClosedInvitationDoesNotComeBack) {
  constexpr i64 practiceRoom = 523;
  login(Warrior, 300);
  holdOnly(feast, 20261223'180010);
  ASSERT_TRUE(comes("guide_force_active"));
  click("guide_force_active", "closeBtn");
  World(session()).enterMap(practiceRoom);
  goToTown();
  EXPECT_FALSE(comes("guide_force_active"));
  line().cut();
  step(reconnecting);
  EXPECT_FALSE(comes("guide_force_active"));
  line().cut();  // the next day's event invites again, though the client never received the end of this one
  getServer().calendar.set(20261224'180010);
  step(reconnecting);
  EXPECT_TRUE(comes("guide_force_active"));
}
TEST_F(Guides, anUnansweredInvitationComesAgainAfterALostConnection) {
  login(Warrior, 300);
  goToTown();
  holdOnly(feast, 20261223'180010);
  ASSERT_TRUE(comes("guide_force_active"));
  the<ViewManager>().close("guide_force_active");  // the client closes it, as for a match; the player hasn't answered it
  line().cut();
  step(reconnecting);
  EXPECT_TRUE(comes("guide_force_active"));
}
TEST_F(Guides, playersInTheTownsQuizAreNotInvitedToIt) {
  login(Warrior, 300);
  goToTown();
  the<ViewManager>().open("BagBaseView");  // the invitation waits while a window is open
  getServer().calendar.set(20261223'193010);
  getServer().sendCalendar();
  step(0.5);
  send<c2s::join_quiz>();
  step(0.5);
  ASSERT_TRUE(isOpen("CityQuizView"));
  the<ViewManager>().close("BagBaseView");
  EXPECT_FALSE(comes("guide_force_active"));
}
TEST_F(Guides, playersWhoFoundAnEventAreNotInvitedToIt) {
  constexpr i64 herald = 10351;
  login(Warrior, 300);
  goToTown();
  holdOnly(passion, passionHasBegun);
  ASSERT_TRUE(comes("guide_force_active"));

  dispatch(Event::NPCClicked{herald});
  click("activityPopupView", "items.btnEnter");
  step(2);
  ASSERT_NE(the<MainPlayData>().mapId, mainTown) << "the herald leads to the event";
  send<c2s::leave_map>();
  step(1);
  EXPECT_FALSE(comes("guide_force_active"));
}
/// While the invitation to an event waits behind a window, the player finds the event at its NPC, and needs the invitation no more. After a
/// lost connection, the client hears again that the event is on, but still doesn't invite the player.
TEST_F(Guides, aLostConnectionBringsNoInvitationToAnEventThatWasFound) {
  constexpr i64 npcOfEvent = 10351;
  login(Warrior, 300);
  goToTown();
  the<ViewManager>().open("BagBaseView");
  holdOnly(passion, passionHasBegun);
  dispatch(Event::NPCClicked{npcOfEvent});
  for (auto window : {"BagBaseView", "activityPopupView"}) the<ViewManager>().close(window);
  line().cut();
  step(reconnecting);
  EXPECT_FALSE(comes("guide_force_active"));
}
TEST_F(Guides, eventsWithoutAWayInviteNobody) {
  the<ConfigManager>().replace("JumplinkData", "id:i\tname:s\ticon:s\tjump_id:s\n0\t\t\t");  // no link leads to the event
  login(Warrior, 300);
  holdOnly(passion, passionHasBegun);
  EXPECT_FALSE(isOpen("guide_force_active"));
}
/// A weapon is lent for four minutes. It counts in fights until then, and at the end the player sees how to get one for good.
TEST_F(Guides, aWeaponIsLentOnce) {
  login(Warrior, 12);
  const auto power = [] { return the<MainPlayData>().fight; };
  const i64 before = power();
  send<c2s::begin_trial>(TRIAL_WEAPON);
  step(0.2);
  EXPECT_EQ(power(), before);  // the player hasn't reached its task yet

  doTasksBefore(weaponTask);
  step(0.2);
  EXPECT_TRUE(isOpen("guide_text_tip"));  // the text announces the weapon
  const i64 powerWithWeapon = power();
  step(120);
  EXPECT_FALSE(isOpen("guide_xsty_tip"));
  step(121);
  EXPECT_TRUE(comes("guide_xsty_tip"));
  EXPECT_NE(text("guide_xsty_tip", "condition").find("充值10元"), std::string::npos);  // enough for a weapon; a smaller payment isn't
  const i64 ownPower = power();
  EXPECT_LT(ownPower, powerWithWeapon);

  send<c2s::begin_trial>(TRIAL_WEAPON);  // a second time
  step(0.2);
  EXPECT_EQ(power(), ownPower);
  ASSERT_FALSE(isOpen("guide_text_tip"));
  dispatch(Event::EnterGameEnd{});  // the player logs in again with the same task
  step(0.2);
  EXPECT_FALSE(isOpen("guide_text_tip"));
}
TEST_F(Guides, newPlayersAreLedIntoAGuild) {
  constexpr i64 taskOfNewMembers = 101050, itsMap = 123;
  login(Warrior, 81);
  session().character.part<s2c::guild_info>() = {};  // characters who begin at such a level have a guild, but new players don't
  server(s2c::guild_info{});
  haveTask(taskOfNewMembers);
  ASSERT_TRUE(comes("guide_recommend_guild"));
  EXPECT_EQ(text("guide_recommend_guild", "s_item.0.leader"), "会长：上官青云");
  click("guide_recommend_guild", "btnAllApply");
  step(0.2);
  EXPECT_GT(ask(Ask::getUserGuildID{}), 0);
  ASSERT_TRUE(comes("guild_cs_view"));
  click("guild_cs_view", "btn");
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, itsMap);
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_TASK);
}
/// When a new player gets this task, messages from other players congratulate them. They must not come again with the same task.
TEST_F(Guides, messagesForATaskComeOnce) {
  constexpr i64 intoTheCity = 100007;
  constexpr std::string_view messages = "guide_top_message";
  login(Warrior, 1);
  doTasksBefore(intoTheCity);
  ASSERT_TRUE(comes(messages));

  playOn(*this, 20301224'120000);  // the player logs in on a later day
  ASSERT_EQ(mainTaskOf(session()), intoTheCity);
  EXPECT_FALSE(comes(messages));
  dispatch(Event::EnterGameEnd{});  // as after a lost connection
  EXPECT_FALSE(comes(messages));
}
TEST_F(Guides, aLostConnectionRepeatsNoPopupOfATask) {
  login(Warrior, 10);
  doTasksBefore(weaponTask);
  for (const bool isLineLost : {false, true}) {
    if (isLineLost) {
      line().cut();
      step(reconnecting);
    }
    EXPECT_EQ(comes("guide_redPacket_view"), !isLineLost);
    step(20);  // until the popup has closed by itself
  }
}
/// One of these popups is shown, and the other one waits for its turn, while the player pays and takes the gifts.
TEST_F(Guides, theFirstPaymentIsNotOfferedOnceItsGiftsAreTaken) {
  login(Warrior, 82);
  goToTown();
  closePopups();
  constexpr const char *shown = "guide_equip_gift_tip", *waiting = "guide_xsty_tip";
  for (auto popup : {shown, waiting}) the<ViewManager>().open(popup);
  step(1);
  ASSERT_TRUE(isOpen(shown));
  constexpr i64 firstGifts = 1, taken = 1;
  setModule(session(), MODULE_TYPE_TOTAL_FIRST_CHARGE, firstGifts, taken);
  step(0.2);
  EXPECT_FALSE(isOpen(shown));
  for (int second = 0; second < 5; ++second) {
    step(1);
    EXPECT_FALSE(isOpen(waiting));
  }
}
/// Each of these tasks brings up its own view.
TEST_F(Guides, eachEarlyTaskOpensItsView) {
  for (auto [task, view] : {std::pair<i64, std::string_view>{trialTask, "guide_map_open"},
                            {packetTask, "guide_redPacket_view"},
                            {100022, "guide_equip_gift_tip"},
                            {100034, "guide_byhy_get_tip"},
                            {101053, "guide_cssj_view"}}) {
    restart();
    login(Warrior, 82);
    doTasksBefore(task);
    haveTask(task);
    EXPECT_TRUE(comes(view)) << view;
  }
}
