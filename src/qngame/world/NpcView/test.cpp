#include "core/data/config.h"
#include "core/ui/gamescene.h"
#include "later.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/combat.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/NpcView/HourBoss.h"
#include "qngame/world/NpcView/NpcViewController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Task/taskController.h"
#include "seen.h"
#include "veteran.h"

using NpcViewConst::keeperOf, NpcViewConst::mayaFloors, NpcViewConst::mayaTemple, NpcViewConst::templeEntrance;
constexpr i64 quizHerald = 10334, feastHerald = 10348, passionHerald = 10351;              // NPCs who lead into events
constexpr i64 firstFloor = 551, secondFloor = 552, floorWithGates = 556, lastFloor = 557;  // maps of the Maya temple
// when events are open
constexpr i64 feastAtNoon = 20261223'120000, templeOpens = 20261223'140000, templeHasClosed = 20261223'143100,
              feastInTheEvening = 20261223'180000, passionPointsBegin = 20261223'200000, templeOpensAgain = 20261223'213000,
              templeIsOpenAgain = 20261223'213500;
constexpr i64 bagOfYuanBao = 60012004, bagOfCoins = 60012003, bagOfDiamonds = 60013002;  // prizes of the feast of diamonds

struct Npcs : Playing {
  void setAttributes(std::vector<std::pair<RoleAttribute, i64>> values) {
    for (auto [key, value] : values) the<MainPlayData>().update(key, value);
  }
  std::string talkTo(i64 npc) {  // returns the name of the NPC's window
    dispatch(Event::NPCClicked{npc});
    const auto& views = the<ViewManager>().getTopViews();
    return views.empty() ? "" : std::string(views.back()->getName());
  }
  void setTime(i64 date) {
    getServer().calendar.set(date);
    getServer().sendCalendar();
    step(1.1);  // the server sends once a second which events have begun or ended
  }
  void beginEvent(i64 event) { server(s2c::activity_status{event, true}); }
  /// Presses the button in the last entry of the window's list. Returns "sent" if the client sends M, and otherwise the message that the
  /// player reads.
  template <class M> std::string press(std::string_view view, std::string_view button = "btnEnter") {
    Widget& items = widget(view, "items");
    items.children.back()->child(button).clicked();
    const auto tips = tipsSeen(*this);
    if (!sent<M>().empty()) return "sent";
    return tips.empty() ? "" : tips[0];
  }
  /// Talks to somebody of the Maya temple, and presses the button in their window.
  template <class M> std::string askInTemple(i64 npc) {
    talkTo(npc);
    dropTips(*this);
    return press<M>("activityEnterMaYa");
  }
  void beatAllFoes() { World(session()).beatFoes(deadly); }
  /// Wins the feast of diamonds, which the player has just joined.
  void beatAllWaves() {
    for (int wave = 0; wave < 3; ++wave) {
      step(0.3);
      beatAllFoes();
      step(timeToLoot);
    }
    step(0.5);
  }
};

TEST_F(Npcs, eachHasItsWindow) {
  for (auto [npc, view] : {std::pair<i64, std::string>{10101, "NpcDefaultView"},
                           {10318, "activityPopupView"},
                           {10321, "NpcHourBossView"},
                           {10332, "MetemBaseView"},
                           {10337, "activityEnterMaYa"},
                           {250301, "activityEnterMaYa"},
                           {10409, "ContinentNpcView"},
                           {10361, "FieldNpcView"},
                           {10214, "NpcTeleportView"},
                           {10401, "NpcFuncTL"},
                           {10402, "NpcYaBiaoView"},
                           {90008, "shenyi_Npc"}})
    EXPECT_EQ(talkTo(npc), view) << npc;
  the<ViewManager>().closeAllTopUI();
  step(0.1);
  EXPECT_EQ(talkTo(1), "");  // there is no such NPC
}
/// If an NPC had two speakers, the order of the build would decide which of them players meet.
TEST_F(Npcs, noneHasTwoSpeakers) {
  login(Warrior, 300);
  for (auto& npc : table<NpcData>().all()) {
    int voices = 0;
    for (auto* speaker : NpcSpeaker::inOrder())
      if (speaker->order == NpcSpeaker::Own) voices += speaker->speakFor(npc.id);
    EXPECT_LE(voices, 1) << npc.id;
    the<ViewManager>().closeAllTopUI();
  }
}
TEST_F(Npcs, theirWindowsCloseOnAnotherMap) {
  constexpr i64 field = 106;
  login(Warrior, 60);
  for (auto [npc, view] :
       {std::pair(10361, "FieldNpcView"), {10409, "ContinentNpcView"}, {10214, "NpcTeleportView"}, {10403, "shenyi_Npc"}}) {
    goToTown();
    ASSERT_EQ(talkTo(npc), view);
    World(session()).enterMap(field);
    step(1);
    EXPECT_FALSE(the<ViewManager>().isOpened(view)) << view;
  }
}
TEST_F(Npcs, mastersInTheTownOpenTheirSystems) {
  constexpr i64 smith = 10407, banker = 10404;
  for (auto& [npc, link] : NpcViewConst::services) {  // to newcomers, all but the banker only say when their system opens
    EXPECT_EQ(talkTo(npc), npc == banker ? "BagBaseView" : "NpcDefaultView") << npc;
    if (isOpen("NpcDefaultView"))
      EXPECT_TRUE(std::ranges::any_of(linesOf("NpcDefaultView"), [](auto& line) { return line.find("开启") != line.npos; })) << npc;
    the<ViewManager>().closeAllTopUI();
  }
  login(Warrior, 300);
  for (auto [npc, window] : {std::pair(10229, "ChallengelBaseView"), {banker, "BagBaseView"}, {smith, "ForgingBaseView"}}) {
    the<ViewManager>().closeAllTopUI();
    EXPECT_EQ(talkTo(npc), window) << npc;
  }
}
TEST_F(Npcs, eventsCanBeJoinedWhileTheyAreHeld) {
  talkTo(quizHerald);
  const auto isShownClosed = [&] { return widget("activityPopupView", "items").children.back()->child("lab_state").visible; };
  EXPECT_TRUE(isShownClosed());
  EXPECT_EQ(press<c2s::join_quiz>("activityPopupView"), "活动未开启");
  constexpr i64 quiz = 2, another = 17;
  beginEvent(another);
  EXPECT_TRUE(isShownClosed());
  beginEvent(quiz);
  EXPECT_FALSE(isShownClosed());
  EXPECT_EQ(press<c2s::join_quiz>("activityPopupView"), "sent");
  EXPECT_FALSE(the<ViewManager>().isOpened("activityPopupView"));
}
TEST_F(Npcs, anEventCanHaveARequestThatOnlyAnotherServerKnows) {
  constexpr i64 quiz = 2;
  constexpr MsgId foreign = 10500;
  the<ConfigManager>().replace("activeEnterDate",
                               "npcid:i\tdest1:s\tdest2:s\taward:l\tamount:l\ttitle:s\tviewName:s\tliveness_id:i?\tclient_id:i?\n"
                               "10334\t\t\t\t\t\t\t2\t10500\n");
  talkTo(quizHerald);
  beginEvent(quiz);
  std::set<MsgId> ids;
  const auto transmit = the<Network>().transmit;
  the<Network>().transmit = [&](const MessageInfo& info, Bytes bytes) {
    ids.insert(info.id);
    transmit(info, std::move(bytes));
  };
  press<c2s::join_quiz>("activityPopupView");
  the<Network>().transmit = transmit;
  EXPECT_TRUE(ids.contains(foreign));
  step(0.3);
}
/// Players who are beaten in an event may choose to revive in the town, where they would sit idle. The game must lead them back to the
/// field where they hunted before the event.
TEST_F(Npcs, aDefeatInAnEventLeadsBackToTheHunt) {
  login(Warrior, 300);
  World(session()).enterField();
  step(1);
  const i64 field = the<MainPlayData>().mapId;

  goToTown();
  setTime(20261223'200010);  // ten seconds after the event has begun
  send<c2s::join_passion_points>();
  step(2);
  ASSERT_EQ(the<MainPlayData>().mapId, NpcViewConst::passionMap);

  World(session()).hurtPlayer(deadly);
  step(2);
  click("DeadView", "btnTown");
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, field);
}
/// The player may have come to the NPC by a link in a window that fills the screen. That window must close, too, or it would hide the new
/// place.
TEST_F(Npcs, closeAllWindowsWhenTheyLeadElsewhere) {
  struct Case {
    i64 npc, date;
    const char *dialog, *button;
  };
  constexpr i64 teleporter = 10214;
  for (auto& c : {Case{feastHerald, 20261228'120300, "activityPopupView", "btnEnter"},
                  {templeEntrance, 20261228'140500, "activityEnterMaYa", "btnEnter"},
                  {teleporter, 20261228'150000, "NpcTeleportView", "places.3.btnGo"}}) {
    login(Warrior, 999);
    goToTown();
    setTime(c.date);
    the<ViewManager>().open("TlbyBaseView");
    ASSERT_EQ(talkTo(c.npc), c.dialog);
    click(c.dialog, c.button);
    step(2);
    EXPECT_NE(the<MainPlayData>().mapId, mainTown) << c.dialog;
    EXPECT_FALSE(the<ViewManager>().isOpened("TlbyBaseView")) << c.dialog;
  }
}
/// A request that was lost with the connection is sent again, but not one that the server has answered.
TEST_F(Npcs, sendTravellersOnTheirWayAfterALostConnection) {
  constexpr i64 plain = 150, toTheTownByNpc = 1, toTheClassMaster = 54;
  auto& scene = the<SceneController>();
  const std::function<void()> ways[] = {[&] { scene.onActivityTeleport(toTheClassMaster); },
                                        [&] { scene.teleportByNpc(toTheTownByNpc, mainTown); }};
  login(Warrior, 300);
  for (auto& setOut : ways)
    for (const bool isAnswered : {false, true}) {
      World(session()).enterMap(plain);
      step(1);
      setOut();
      if (isAnswered) {
        step(1);
        World(session()).enterMap(plain);
        step(1);
      }
      line().cut();
      step(10);
      EXPECT_EQ(the<MainPlayData>().mapId, isAnswered ? plain : mainTown) << (&setOut - ways);
    }
}
/// Some ways cost something each time. The connection may break at any moment after the request: before it arrives, or before its answer.
TEST_F(Npcs, sendNoTravellerTwice) {
  constexpr i64 plain = 150, toTheClassMaster = 54;
  login(Warrior, 300);
  int answersLost = 0;
  for (int frames = 0; frames < 8; ++frames) {
    World(session()).enterMap(plain);
    step(1);
    the<SceneController>().onActivityTeleport(toTheClassMaster);
    for (int frame = 0; frame < frames; ++frame) step(0.02);
    const bool isMoved = World(session()).getMap() == mainTown;
    answersLost += isMoved && the<MainPlayData>().mapId == plain;
    takeSent();  // forgets the first request
    line().cut();
    step(10);
    EXPECT_EQ(the<MainPlayData>().mapId, mainTown) << frames;
    EXPECT_EQ(sent<c2s::teleport_event>().size(), isMoved ? 0u : 1u) << frames;
  }
  EXPECT_GT(answersLost, 0);
}
/// Windows must stay open if the player hasn't arrived: the connection was lost, or the server refuses to take the player out of a
/// dungeon that isn't finished.
TEST_F(Npcs, leaveWindowsOpenIfThePlayerStays) {
  login(Warrior, 300);
  World(session()).enterField();
  step(1);
  the<ViewManager>().open("BagBaseView");
  closeOnArrival();
  line().cut();
  step(6);
  EXPECT_TRUE(isOpen("BagBaseView"));
  constexpr i64 cave = 708, guard = 7080001;
  ASSERT_TRUE(enterDungeon(session(), {.map = cave, .foes = {{.monster = guard, .num = 15, .odds = 0.3}}, .seconds = 300}));
  step(0.5);
  constexpr i64 festivalNpc = 25;
  constexpr auto toHunt = "@use,2,0";
  for (const std::string& command : {TransportUtil::wayToPlace(festivalNpc), std::string(toHunt)}) {
    auto* const behind = the<ViewManager>().open("JingJieView");
    TransportUtil::leave(*the<ViewManager>().open("BagBaseView"), command, {"JingJieView"});
    step(1);
    ASSERT_EQ(the<MainPlayData>().mapId, cave);
    EXPECT_TRUE(isOpen("BagBaseView")) << command;
    EXPECT_EQ(the<ViewManager>().getOpenedUI("JingJieView"), behind) << command;
  }
}
TEST_F(Npcs, continentsAskForTurnsAndAStageOfClassChange) {
  struct Case {
    i64 turns, stage;
    bool open;
  };
  for (auto c : {Case{10, 2, false}, {11, 1, false}, {11, 2, true}}) {
    setAttributes({{ROLEATTRIB_METEM_LEVEL, c.turns}, {ROLEATTRIB_TURNPOST_LEVEL, c.stage}});
    talkTo(10409);
    EXPECT_EQ(widget("ContinentNpcView", "btnGoto").enabled, c.open) << c.turns << " " << c.stage;
  }
  click("ContinentNpcView", "btnGoto");
  EXPECT_EQ(sent<c2s::teleport_event>()[0].active_teleport_id, 2008);
  for (auto& place : table<ContinentNpcData>().all())
    EXPECT_FALSE(getBossByMapId(getActivityTeleport(place.active_teleport_id)->mapid).empty()) << place.title_name << " is empty";
}
TEST_F(Npcs, theKeepersOfTheTempleRefuseInOrder) {
  const auto enter = [&](i64 npc) {
    talkTo(npc);
    return press<c2s::join_maya_temple>("activityEnterMaYa");
  };
  EXPECT_EQ(enter(templeEntrance), "等级不足");
  setAttributes({{ROLEATTRIB_METEM_LEVEL, 1}});
  EXPECT_EQ(enter(templeEntrance), "活动未开启");
  beginEvent(mayaTemple);
  EXPECT_EQ(enter(templeEntrance), "sent");
  EXPECT_EQ(enter(keeperOf(secondFloor)), "");  // the player isn't on this keeper's floor
  the<MainPlayData>().mapId = secondFloor;
  EXPECT_EQ(enter(keeperOf(secondFloor)), "击杀完当层所有boss开启");
}
TEST_F(Npcs, theOpenWindowShowsThatTheTempleOpens) {
  const auto state = [&] { return widget("activityEnterMaYa", "items").children.back()->child("refreshTime").text; };
  talkTo(templeEntrance);
  EXPECT_NE(state()->find("活动未开启"), std::string::npos);
  beginEvent(mayaTemple);
  EXPECT_EQ(*state(), "");
}
TEST_F(Npcs, doctorsHealOnlyHurtPlayers) {
  login(Warrior, 100);
  goToTown();
  talkTo(NpcViewConst::homeDoctor);
  EXPECT_EQ(press<c2s::npc_heal>("shenyi_Npc", "s_btn2"), "状态良好，无需恢复");
  server(s2c::actor_hurt{.role_id = the<MainPlayData>().playerId, .damage = 10, .damage_type = DAMAGE_NORMAL, .hp = 10});
  EXPECT_EQ(press<c2s::npc_heal>("shenyi_Npc", "s_btn2"), "sent");
}
TEST_F(Npcs, aFinishedTaskIsHandedInAtItsNpc) {
  constexpr i64 task = 100001, smith = 10102, elder = 10101;  // the task ends at the smith
  server(s2c::task_info{{task}, {TASKSTATE_WANCHENG}, {0}});
  EXPECT_EQ(talkTo(elder), "NpcDefaultView");
  the<ViewManager>().closeAllTopUI();
  step(0.1);
  EXPECT_EQ(talkTo(smith), "");
  EXPECT_EQ(sent<c2s::task_event>().size(), 1u);
}
TEST_F(Npcs, theFeastOfDiamondsHasThreeWaves) {
  setTime(feastAtNoon);
  login(Warrior, 300);
  const i64 home = the<MainPlayData>().mapId;
  const i64 yuanBaoBags = myself().owned(bagOfYuanBao);
  const i64 coinBags = myself().owned(bagOfCoins);
  goToTown();
  talkTo(feastHerald);
  EXPECT_EQ(press<c2s::join_diamond_feast>("activityPopupView"), "sent");
  for (i64 wave = 1; wave <= 3; ++wave) {
    step(0.2);
    const std::string state = myself().told<s2c::fight_state>().words.toText();
    EXPECT_NE(state.find("/16"), std::string::npos) << state;  // fifteen guards and their leader; the first may have fallen already
    beatAllFoes();
    step(timeToLoot);
  }
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  EXPECT_EQ(myself().owned(bagOfYuanBao), yuanBaoBags + 2);  // from the first two leaders
  EXPECT_EQ(myself().owned(bagOfCoins), coinBags + 1);       // each day, one of the three leaders drops this bag, too
}
TEST_F(Npcs, afterAWonFeastTheNextOneIsInTheEvening) {
  setTime(feastAtNoon);
  login(Warrior, 300);
  const i64 home = the<MainPlayData>().mapId;
  goToTown();
  talkTo(feastHerald);
  EXPECT_EQ(press<c2s::join_diamond_feast>("activityPopupView"), "sent");
  beatAllWaves();
  step(1);
  talkTo(feastHerald);
  EXPECT_EQ(press<c2s::join_diamond_feast>("activityPopupView"), "活动未开启");

  setTime(feastInTheEvening);
  talkTo(feastHerald);
  EXPECT_EQ(press<c2s::join_diamond_feast>("activityPopupView"), "sent");
  step(0.3);
  beatAllFoes();
  step(0.3);
  send<c2s::leave_map>();  // the player may leave before the end
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
/// Players who leave a wave, or lose it, could otherwise beat its leader again and again. The next feast has its leaders for everybody.
TEST_F(Npcs, eachLeaderOfAFeastIsBeatenOnce) {
  setTime(feastAtNoon);
  login(Warrior, 300);
  const auto join = [&] {
    send<c2s::join_diamond_feast>();
    step(0.3);
    auto& beings = session().character.temporary<WorldState>().beings;
    const auto leader = std::ranges::find_if(beings, &Being::isBoss);
    return leader == beings.end() ? nullptr : &*leader;
  };
  auto* leader = join();
  ASSERT_TRUE(leader);
  Combat(session()).hurt(*leader, session().character.id, deadly, DAMAGE_NORMAL);
  step(0.5);
  send<c2s::leave_map>();
  step(4);
  EXPECT_FALSE(join());
  World(session()).hurtPlayer(deadly);
  step(4);
  EXPECT_FALSE(join());
  send<c2s::leave_map>();
  step(4);
  setTime(feastInTheEvening);
  EXPECT_TRUE(join());
}
TEST_F(Npcs, aWonFeastStaysOverAfterARestart) {
  setTime(feastAtNoon);
  login(Warrior, 300);
  send<c2s::join_diamond_feast>();
  beatAllWaves();
  playOn(*this, 20261223'120500);
  const i64 home = the<MainPlayData>().mapId;
  send<c2s::join_diamond_feast>();
  step(0.3);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
/// With auto-battle, every player must beat all three waves, but not without losing life.
TEST_F(Npcs, theFeastSuitsTheWeakAndTheStrong) {
  constexpr i64 cave = 708;
  for (const bool isVeteran : {false, true}) {
    restart();
    getServer().character = Character();
    setTime(feastInTheEvening);
    if (isVeteran)
      loginVeteran(*this);
    else
      login(Warrior, 100);
    const i64 gifts = myself().owned(bagOfDiamonds);
    talkTo(feastHerald);
    EXPECT_EQ(press<c2s::join_diamond_feast>("activityPopupView"), "sent");
    double leastLife = 1;
    int seconds = 0;
    do {
      step(1);
      leastLife = std::min(leastLife, World(session()).lifeOfPlayer());
    } while (World(session()).getMap() == cave && ++seconds < 600);
    EXPECT_EQ(myself().owned(bagOfDiamonds), gifts + 1) << isVeteran;
    EXPECT_LT(leastLife, 0.95) << isVeteran;
  }
}
TEST_F(Npcs, passionPointsPayForStayingAndForVictories) {
  setTime(passionPointsBegin);
  login(Warrior, 300);
  const i64 home = the<MainPlayData>().mapId;
  talkTo(passionHerald);
  EXPECT_EQ(press<c2s::join_passion_points>("activityPopupView"), "sent");
  step(0.5);
  ASSERT_EQ(the<MainPlayData>().mapId, NpcViewConst::passionMap);
  EXPECT_TRUE(ask(Ask::isActivityRange{}));  // the names of all others are hidden
  EXPECT_FALSE(ask(Ask::isActivityRange{the<MainPlayData>().playerId}));

  constexpr i64 forTenSeconds = 20, forVictory = 200, rivals = 12;  // yuanbao without double or triple pay; how many others fight here
  const auto yuanbao = [] { return myself().owned(YuanBao); };
  const i64 atFirst = yuanbao();
  the<AIController>().setAIState(AI_STATA_NONE);  // the player just stands there
  step(11);
  EXPECT_GE(yuanbao(), atFirst + forTenSeconds);  // more, if the first blow has beaten another player
  World(session()).beatPeople();
  step(0.2);
  EXPECT_GE(yuanbao(), atFirst + rivals * forVictory);

  // One of the beaten players had triple pay, and has lost it to the player.
  const i64 beforeTriplePay = yuanbao();
  step(10);
  EXPECT_EQ(yuanbao(), beforeTriplePay + 3 * forTenSeconds);

  // Of 144 further victories, only those up to the hundredth are paid.
  for (int round = 0; round < 12; ++round) {
    World(session()).beatPeople();
    step(12);
  }
  constexpr i64 victoriesWithMargin = 110;  // the player is also paid for staying, as much as for a few more victories
  EXPECT_LT(yuanbao(), beforeTriplePay + victoriesWithMargin * 3 * forVictory);

  setTime(20261223'201500);  // the event is over
  EXPECT_TRUE(the<ViewManager>().isOpened("PassionPointResultView"));
  EXPECT_NE(text("PassionPointResultView", "rlab_str").find("名"), std::string::npos);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  EXPECT_NE(the<AIController>().getAIStata(), AI_STATA_NONE);  // the hunt continues
}

constexpr i64 triplePay = STATUS_BUBBLE_BUFF + 3;  // a status
/// A chest on the ground gives triple pay. Auto-battle goes there first, and then hunts. It must begin by itself, since the way to the
/// event's NPC has ended the hunt.
TEST_F(Npcs, autoBattleGoesForTriplePay) {
  setTime(passionPointsBegin);
  login(Warrior, 1000);
  the<AIController>().setAIState(AI_STATA_NONE);
  send<c2s::join_passion_points>();
  step(20);
  ASSERT_EQ(the<MainPlayData>().mapId, NpcViewConst::passionMap);
  EXPECT_TRUE(the<SceneController>().getMainPlayerVo()->HavaStatuBit(triplePay));
  const auto now = the<AIController>().getAIStata();
  EXPECT_TRUE(now == AI_STATA_KILLLMONSTER || now == AI_STATA_ALL_MAP_HUNTER) << now;
}
/// Players who touch the chest themselves must hunt on afterwards, as if auto-battle had gone there.
TEST_F(Npcs, takingTriplePayByHandContinuesTheHunt) {
  setTime(passionPointsBegin);
  login(Warrior, 1000);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  send<c2s::join_passion_points>();
  const auto isAutoBattleOpeningChest = [] { return ask(Ask::getAIState{}) == AI_STATA_CAIJI; };
  for (int tries = 0; tries < 50 && !isAutoBattleOpeningChest(); ++tries) step(0.1);

  // The player's touch on the chest interrupts auto-battle.
  auto& scene = the<SceneController>();
  const auto chest = scene.getInteractiveByConfigId(NpcViewConst::passionBox(3));
  ASSERT_TRUE(chest);
  const auto at = footOf(*scene.getActorSo(chest->getId()));
  for (const auto phase : {Touch::Began, Touch::Ended}) dispatch(Event::TouchEvent{phase, at.x, at.y - 10});
  step(20);
  EXPECT_TRUE(scene.getMainPlayerVo()->HavaStatuBit(triplePay));
  EXPECT_TRUE(isHunt(ask(Ask::getAIState{}))) << ask(Ask::getAIState{});
}
/// The hero can't use triple pay, and nobody could win it back from the hero: it would be lost for the rest of the event.
TEST_F(Npcs, triplePayThatTheHeroWinsGoesToThePlayer) {
  setTime(passionPointsBegin);
  login(Warrior, 300);
  send<c2s::join_passion_points>();
  step(0.1);
  auto& people = session().character.temporary<WorldState>().beings;
  const auto holder = std::ranges::find_if(people, [](auto& one) { return std::ranges::count(one.info.statuses, triplePay) > 0; });
  ASSERT_NE(holder, people.end());
  const i64 hero = session().character.heroId();
  Combat combat(session());
  combat.hurt(*holder, hero, deadly, DAMAGE_NORMAL);
  EXPECT_TRUE(combat.hasStatus(session().character.id, triplePay));
  EXPECT_FALSE(combat.hasStatus(hero, triplePay));
}

TEST_F(Npcs, theKeeperComesAfterAClearedFloor) {
  setTime(templeOpens);
  login(Warrior, 300);
  const auto& boss = table<BossPosition>().group(firstFloor).front();
  World(session()).enterMap(firstFloor, {boss.x, boss.y});
  step(0.5);
  beatAllFoes();
  step(2);
  EXPECT_FALSE(the<ViewManager>().isOpened("activityEnterMaYa"));
  step(3);
  EXPECT_TRUE(the<ViewManager>().isOpened("activityEnterMaYa"));
  the<ViewManager>().close("activityEnterMaYa");
  the<ViewManager>().open("BagView");
  constexpr double untilTheKeeperTriesAgain = 21;
  step(untilTheKeeperTriesAgain);
  EXPECT_FALSE(the<ViewManager>().isOpened("activityEnterMaYa"));  // the keeper doesn't interrupt a player who is reading
  the<ViewManager>().close("BagView");
  step(untilTheKeeperTriesAgain);
  EXPECT_TRUE(the<ViewManager>().isOpened("activityEnterMaYa"));
  step(10 * 60);  // a player who answers nothing for ten minutes counts as absent, and is led to a hunt elsewhere
  EXPECT_NE(the<MainPlayData>().mapId, firstFloor);
  EXPECT_FALSE(the<ViewManager>().isOpened("activityEnterMaYa"));

  World(session()).enterMap(firstFloor);
  the<ViewManager>().open("BagView");
  sitBeforeTheScreen();
  step(unattended + 30);
  EXPECT_NE(the<MainPlayData>().mapId, firstFloor) << "the player has left a window open, so the keeper never came";
}
/// The player goes down all seven floors, with the help of the keepers and gates.
TEST_F(Npcs, theTempleLeadsToItsLastFloorAndPaysOnce) {
  constexpr i64 chest = 60060003;
  setTime(templeOpens);
  login(Warrior, 300);
  const i64 chestsBefore = myself().owned(chest);
  const auto& map = the<MainPlayData>().mapId;
  const i64 home = map;
  goToTown();
  EXPECT_EQ(askInTemple<c2s::join_maya_temple>(templeEntrance), "sent");
  step(0.5);

  for (i64 floor = firstFloor; floor < floorWithGates; ++floor) {
    ASSERT_EQ(map, floor);
    EXPECT_EQ(askInTemple<c2s::join_maya_temple>(keeperOf(floor)), "击杀完当层所有boss开启");
    beatAllFoes();
    step(0.5);
    EXPECT_EQ(askInTemple<c2s::join_maya_temple>(keeperOf(floor)), "sent");
    step(0.5);
  }

  const auto tryGates = [&] {
    constexpr i64 firstGate = 5560001, gates = 4;
    for (i64 gate = firstGate; gate < firstGate + gates && map == floorWithGates; ++gate) {
      for (auto* things : Gathering::of(session(), map, gate)) things->gathered(session(), gate);
      step(0.2);
    }
  };
  tryGates();
  EXPECT_EQ(map, floorWithGates);
  dropTips(*this);
  beatAllFoes();
  step(0.2);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"本层已清空，四扇石门中有一扇通往神殿深处"});
  tryGates();
  ASSERT_EQ(map, lastFloor);

  constexpr i64 forFloors = 5, forLastFloor = 10;
  EXPECT_EQ(myself().owned(chest), chestsBefore + forFloors);
  EXPECT_EQ(askInTemple<c2s::take_maya_temple_prize>(keeperOf(lastFloor)), "sent");
  step(0.2);
  EXPECT_EQ(askInTemple<c2s::take_maya_temple_prize>(keeperOf(lastFloor)), "奖励已领取");
  EXPECT_EQ(myself().owned(chest), chestsBefore + forFloors + forLastFloor);
  beatAllFoes();
  step(1.2);
  EXPECT_TRUE(text("HudLeaveView", "stateText").starts_with("神殿已通关"));
  setTime(templeHasClosed);
  EXPECT_EQ(map, home);
}

namespace {
/// The way to the second floor of the temple costs scrolls, which the bosses of the first floor drop. If the bag is full, these wait in
/// the storage for prizes of bosses.
struct FullBags : Npcs {
  static constexpr i64 ring = 4010070;  // a rare piece, since common ones would make room for the scrolls
  void winFirstFloorWithAFullBag() {
    setTime(templeOpens);
    login(Warrior, 300);
    talkTo(templeEntrance);
    press<c2s::join_maya_temple>("activityEnterMaYa");
    step(0.5);
    emptyBag(session());
    for (Belongings own(session()); own.hasRoomFor(ring);) own.give(ring);
    beatAllFoes();
    step(0.5);
  }
  void takeScrollsFromStorage() {
    ASSERT_TRUE(Belongings(session()).take(ring, 1));  // makes room in the bag
    for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_BOSS_PRIZE_STORAGE))
      if (item.item_type == NpcViewConst::templeScroll) send<c2s::treasure_storage_get>(item.item_id);
    step(0.5);
  }
  void hearWhereTheScrollsAre() {
    talkTo(keeperOf(firstFloor));
    dropTips(*this);
    EXPECT_EQ(press<c2s::join_maya_temple>("activityEnterMaYa"), "玛雅卷轴在BOSS奖励仓库中，请整理背包后取出");
    step(5);  // long enough for the visit that the keeper pays after each victory: the tests are about the next one
  }
  void expectTheKeeperLeadsDown() {
    EXPECT_TRUE(comes("activityEnterMaYa"));
    EXPECT_EQ(press<c2s::join_maya_temple>("activityEnterMaYa"), "sent");
  }
};
}  // namespace
TEST_F(FullBags, theKeeperSaysWhereTheScrollsAre) {
  winFirstFloorWithAFullBag();
  hearWhereTheScrollsAre();
  takeScrollsFromStorage();
  expectTheKeeperLeadsDown();
}
TEST_F(FullBags, theKeeperComesAgainAfterThePlayerHasClosedTheWindow) {
  winFirstFloorWithAFullBag();
  hearWhereTheScrollsAre();
  the<ViewManager>().close("activityEnterMaYa");
  takeScrollsFromStorage();
  expectTheKeeperLeadsDown();
}
TEST_F(Npcs, anUntakenLastPrizeComesAtTheEndOfTheEvent) {
  constexpr i64 chest = 60060003;
  setTime(templeOpens);
  login(Warrior, 300);
  const i64 chests = myself().owned(chest);
  setModule(session(), MODULE_TYPE_MAYA_TEMPLE, MAYA_DEEPEST, mayaFloors);
  World(session()).enterMap(lastFloor);
  step(0.5);
  talkTo(keeperOf(lastFloor));
  setTime(templeHasClosed);
  EXPECT_EQ(myself().owned(chest), chests + 10);
  EXPECT_FALSE(the<ViewManager>().isOpened("activityEnterMaYa"));
}
/// The temple opens twice a day. Whoever was on its last floor the first time begins anew.
TEST_F(Npcs, theNextTempleBeginsOnTheFirstFloorForEverybody) {
  setTime(templeOpens);
  login(Warrior, 300);
  const i64 home = the<MainPlayData>().mapId;
  setModule(session(), MODULE_TYPE_MAYA_TEMPLE, MAYA_DEEPEST, mayaFloors);
  World(session()).enterMap(lastFloor);
  step(0.5);
  send<c2s::take_maya_temple_prize>();
  step(0.5);

  playOn(*this, templeIsOpenAgain);
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MAYA_TEMPLE, MAYA_DEEPEST), 0);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MAYA_TEMPLE, MAYA_PRIZE_TAKEN), 0);
}
TEST_F(Npcs, theTempleClosesForAPlayerWhoHasFinishedIt) {
  setTime(templeOpens);
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_MAYA_TEMPLE, MAYA_DEEPEST, mayaFloors);
  World(session()).enterMap(lastFloor);
  step(0.5);
  beatAllFoes();
  send<c2s::take_maya_temple_prize>();
  step(1.2);
  EXPECT_TRUE(ask(Ask::getActIsOpen{NpcViewConst::mayaTemple}));  // the player can still pick up the loot
  step(2 * 60);                                                   // auto-battle then leads them out, to a hunt elsewhere
  EXPECT_FALSE(ask(Ask::getActIsOpen{NpcViewConst::mayaTemple}));
  setTime(templeOpensAgain);
  EXPECT_TRUE(ask(Ask::getActIsOpen{NpcViewConst::mayaTemple}));
}
/// Auto-battle must try the gates, and the keepers' windows must lead down quickly enough, before the guards return.
TEST_F(Npcs, aHunterReachesTheLastFloor) {
  constexpr int enough = 25 * 60;
  setTime(templeOpens);
  login(Warrior, 300);
  send<c2s::join_maya_temple>();
  const auto& map = the<MainPlayData>().mapId;
  for (int second = 0; second < enough && map != lastFloor; ++second) {
    step(1);
    if (the<ViewManager>().isOpened("activityEnterMaYa")) press<c2s::join_maya_temple>("activityEnterMaYa");
  }
  EXPECT_EQ(map, lastFloor);
}

namespace {
struct AbyssMaze : Npcs {
  static constexpr i64 opens = 20261223'210000, ends = 20261223'213001, dust = 60042001, last = 665;
  void join() {
    send<c2s::join_abyss_maze>();
    step(0.5);
  }
};
}  // namespace
/// Auto-battle must find the portals by itself, and the bosses must leave enough time for all floors.
TEST_F(AbyssMaze, aHunterReachesTheLastFloorInTime) {
  setTime(opens);
  login(Warrior, 300);
  const i64 before = myself().owned(dust);
  goToTown();
  talkTo(NpcViewConst::mazeKeeper);
  EXPECT_EQ(press<c2s::join_abyss_maze>("NpcMazeView"), "sent");
  int seconds = 0;
  for (; seconds < 28 * 60 && the<MainPlayData>().mapId != last; ++seconds) step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, last);
  EXPECT_GT(seconds, 5 * 60) << "it should last a while";
  EXPECT_EQ(myself().owned(dust), before + 46);
  step(3 * 60);  // auto-battle leads them out, to a hunt elsewhere
  EXPECT_FALSE(ask(Ask::getActIsOpen{NpcViewConst::abyssMaze}));
  talkTo(NpcViewConst::mazeKeeper);
  EXPECT_EQ(press<c2s::join_abyss_maze>("NpcMazeView"), "今日已通关");
  join();
  EXPECT_EQ(myself().owned(dust), before + 46) << "the maze can be passed once in each event";
}
TEST_F(AbyssMaze, paysForEachFloorOnce) {
  login(Warrior, 300);
  const i64 before = myself().owned(dust);
  join();
  EXPECT_EQ(myself().owned(dust), before) << "the maze is closed";
  setTime(opens);
  for (int visit = 0; visit < 2; ++visit) {
    join();
    EXPECT_EQ(the<MainPlayData>().mapId, 656);
    send<c2s::leave_map>();
    step(0.5);
  }
  EXPECT_EQ(myself().owned(dust), before + 2);
  playOn(*this, ends);
  step(1);
  playOn(*this, 20261225'210500);  // the next event, on Friday
  join();
  EXPECT_EQ(the<MainPlayData>().mapId, 656);
  EXPECT_EQ(myself().owned(dust), before + 4);
}

namespace {
struct HourBosses : Npcs {
  std::string challenge(i64 keeper) {
    talkTo(keeper);
    return press<c2s::challenge_hour_boss>("NpcHourBossView");
  }
  std::string nextBoss() {
    constexpr size_t heading = 2;  // its place among the window's parts
    return *widget("NpcHourBossView", "items").children.at(heading)->child("title_text").text;
  }
  std::string stateAtEntrance() { return *widget("NpcHourBossView", "items").children.back()->child("lab_state").text; }
  std::string bossHere() {
    step(0.5);
    for (auto& being : session().character.temporary<WorldState>().beings)
      if (being.isBoss()) return being.info.name.raw();
    return "";
  }
};
}  // namespace
TEST_F(HourBosses, areBeatenOnceEachTime) {
  setTime(20261223'105900);
  login(Warrior, 300);
  goToTown();
  EXPECT_EQ(challenge(keeperOfPurgatory), "活动未开启");
  setTime(20261223'110000);
  for (const bool wins : {false, true}) {
    EXPECT_EQ(challenge(keeperOfPurgatory), "sent");
    EXPECT_EQ(bossHere(), "铁索狱长");
    if (wins)
      beatAllFoes();
    else
      send<c2s::leave_map>();
    step(timeToLoot + 1);
    goToTown();
  }
  EXPECT_EQ(challenge(keeperOfPurgatory), "本场已战胜");
  EXPECT_EQ(nextBoss(), "铁索狱长 15:00");
  setTime(20261223'112945);
  step(1.1);
  EXPECT_EQ(stateAtEntrance(), "本场已战胜");
  step(15);
  EXPECT_EQ(stateAtEntrance(), "未开启");
  setTime(20261223'150000);
  EXPECT_EQ(challenge(keeperOfPurgatory), "sent");
}
/// The server's message that the event is over comes while the client's clock still shows the last second.
TEST_F(HourBosses, areNotCalledBeatenWhenTheirTimeIsOver) {
  setTime(20261223'112950);
  login(Warrior, 300);
  goToTown();
  talkTo(keeperOfPurgatory);
  step(15);
  EXPECT_EQ(stateAtEntrance(), "未开启");
}
/// Other servers may open events only for players who may join them.
TEST_F(HourBosses, areNotCalledBeatenByNewPlayers) {
  constexpr i64 event = 71;
  setTime(20261223'110500);
  login(Warrior, 60);
  goToTown();
  server(s2c::activity_status{.type = event, .open = false});
  EXPECT_TRUE(challenge(keeperOfPurgatory).starts_with("挑战"));
  EXPECT_EQ(nextBoss(), "铁索狱长 11:00");
}
TEST_F(HourBosses, nextOneIsNamedFromMidnightOn) {
  setTime(20261223'235955);
  login(Warrior, 300);
  goToTown();
  talkTo(keeperOfPurgatory);
  const auto saysNone = [] {
    return std::ranges::any_of(linesOf("NpcHourBossView"), [](auto& line) { return line.ends_with("今日不再有BOSS现身"); });
  };
  EXPECT_TRUE(saysNone());
  step(10);
  EXPECT_FALSE(saysNone());
}
TEST_F(HourBosses, anOpenWindowFollowsTheHours) {
  setTime(20261223'112955);
  login(Warrior, 300);
  goToTown();
  talkTo(keeperOfPurgatory);
  EXPECT_EQ(nextBoss(), "铁索狱长 11:00");
  step(10);  // the boss of this hour leaves
  EXPECT_EQ(nextBoss(), "铁索狱长 15:00");
}
/// The days after a merge have a boss of their own, and each merge makes the others stronger.
TEST_F(HourBosses, changeWithTheMergesOfTheServer) {
  struct Case {
    i64 keeper, moment, merges, mergeDay;
    std::string_view boss;
  };
  for (auto& c : {Case{keeperOfPurgatory, 20261224'213000, 1, 7, "合服霸主"},
                  {keeperOfPurgatory, 20261224'220000, 1, 7, "蚀骨魔僧"},
                  {keeperOfPurgatory, 20261225'213000, 1, 8, ""},
                  {keeperOfForbiddenLand, 20261226'203000, 0, 0, "无头骑士"},
                  {keeperOfForbiddenLand, 20261229'203000, 3, 20, "破阵刀魔"},
                  {keeperOfForbiddenLand, 20261230'203000, 3, 21, ""}}) {
    restart();
    auto& calendar = getServer().calendar;
    calendar.mergeCount = c.merges;
    calendar.mergeDay = c.mergeDay;
    calendar.set(c.moment);
    login(Warrior, 300);
    goToTown();
    step(1.1);
    EXPECT_EQ(challenge(c.keeper), c.boss.empty() ? "活动未开启" : "sent") << c.moment;
    if (!c.boss.empty()) EXPECT_EQ(bossHere(), c.boss) << c.moment;
  }
}

namespace {
struct RedPackets : Npcs {
  static constexpr i64 begins = 20261223'181500;
  i64 coins() { return myself().owned(60012003) * 10 + myself().owned(60012002); }  // in bags of a hundred thousand
  /// Walks to the packet that lies near the player, and picks it up. Returns false if there is none.
  bool pick() {
    constexpr i64 anything = 0;
    auto& scene = the<SceneController>();
    const auto packet = scene.getInteractiveByConfigId(anything);
    if (!packet) return false;
    const i64 id = packet->getInteractiveId();
    scene.mainPlayerGoBeside(
        mainTown, packet->getGridPos(), [id](bool) { send<c2s::active_mapinteractive>(id, i64(0)); }, packet->getRange());
    step(7.5);
    return true;
  }
};
}  // namespace
TEST_F(RedPackets, fallForFourMinutes) {
  setTime(begins);
  login(Warrior, 300);
  goToTown();
  const i64 before = coins();
  i64 picked = 0;
  for (int packet = 0; packet < 12; ++packet) {
    step(1);
    if (packet % 2) picked += pick();
    const double passed = getServer().calendar.now() - Time::getZoreTime(getServer().calendar.now()) - (18 * 60 + 15) * 60;
    step(20 * (packet + 1) - passed);
  }
  EXPECT_EQ(picked, 6);
  EXPECT_EQ(coins(), before + 15) << "the first packet holds a million, each other one a tenth of it";
  step(25);
  EXPECT_FALSE(pick()) << "the event is over";
}
/// The god's window would cover the ground where the packets fall.
TEST_F(RedPackets, keepTheGodOfMoneyTooBusyToTalk) {
  setTime(begins - 1'00);
  login(Warrior, 300);
  goToTown();
  EXPECT_EQ(talkTo(NpcViewConst::moneyGod), "activityPopupView");
  the<ViewManager>().close("activityPopupView");
  setTime(begins);
  dropTips(*this);
  dispatch(Event::NPCClicked{NpcViewConst::moneyGod});
  EXPECT_FALSE(isOpen("activityPopupView"));
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"红包即将落下，手快有！"});
}
TEST_F(RedPackets, areTakenByOthersIfThePlayerIsSlow) {
  setTime(begins);
  login(Warrior, 300);
  goToTown();
  constexpr i64 anything = 0;
  for (int tenth = 0; tenth < 200 && !the<SceneController>().getInteractiveByConfigId(anything); ++tenth) step(0.1);
  dropTips(*this);
  step(8.5);
  const auto tips = tipsSeen(*this);
  EXPECT_TRUE(std::ranges::any_of(tips, [](auto& tip) { return tip.ends_with("抢走了红包"); }));
  EXPECT_FALSE(pick());
}
