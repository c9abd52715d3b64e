#include "closeall.h"
#include "core/ui/sample.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "noerrors.h"
#include "playing.h"
#include "presses.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/dungeons/BossReward/constData/BossRewardConst.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "qngame/screen/HudTips/messages.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Task/taskController.h"
#include "seen.h"
#include "veteran.h"

struct LostLine : Playing {};

constexpr double reconnecting = 6;  // seconds after which the client has the connection again, and all data
/// Windows that can't survive a lost connection: a duel ends with it, and the login comes before there is one.
static bool closesWithTheConnection(std::string_view view) { return view == "SuperKingRaceScene" || view == "LoginView"; }

/// After a lost connection, the server sends everything again. Players who are reading a window must not notice.
TEST_F(LostLine, leavesWindowsUnchanged) {
  loginVeteran(*this);
  goToTown();
  line().atOnce = 20;  // messages in a frame, as across a real network
  // The lines that a lost connection changes in this window; nothing if the window doesn't open, or also changes by itself.
  const auto changesOf = [&](std::string_view name) -> std::optional<std::string> {
    sitBeforeTheScreen();  // otherwise the client would send the player hunting after ten minutes
    closeAll();
    if (!openSample(name)) return {};
    step(reconnecting);
    const auto before = linesOf(name);
    step(reconnecting);  // with the connection, but as long as without it
    const bool changesByItself = !isOpen(name) || linesOf(name) != before;
    if (changesByItself) return {};
    line().cut();
    step(reconnecting);
    EXPECT_TRUE(isOpen(name)) << name;
    const auto after = linesOf(name);
    return onlyIn(before, after) + onlyIn(after, before);
  };
  int compared = 0;
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (!row->isWindow() || row->isModal() || closesWithTheConnection(name)) continue;
    auto changes = changesOf(name);
    const bool isSuspect = changes && !changes->empty();
    if (isSuspect) changes = changesOf(name);  // once more, since the clock may have changed it: stamina comes back every few minutes
    EXPECT_EQ(changes.value_or(""), "") << name;
    compared += changes.has_value();
  }
  EXPECT_GT(compared, 300);
  expectNoErrors(*this);
}
/// After a lost connection, the data comes in several messages. After the first one, the main screen must not show a player without
/// strength or task.
TEST_F(LostLine, leavesTheMainScreenUnchanged) {
  login(Warrior, 1);
  line().atOnce = 20;  // messages in a frame, as across a real network
  step(1);
  const auto shown = [this] { return std::tuple(text("HudRoleView", "fight"), text("HudMainTaskView", "name"), linesOf("HudTopView")); };
  const auto before = shown();
  line().cut();
  for (int frame = 0; frame < 200; ++frame) {
    step(0.05);
    ASSERT_EQ(shown(), before) << frame;
  }
}
/// The numbers of living bosses and the ranks of players are requested anew after a lost connection. Until they are here, the pages must
/// not say that all bosses are dead, or that nobody has a rank.
TEST_F(LostLine, leavesWhatIsRequestedAnewUnchanged) {
  loginVeteran(*this);
  goToTown();
  line().atOnce = 20;  // messages in a frame, as across a real network
  for (auto name : {"BossMapView", "BossInfoView", "HeroTowerView"}) {
    closeAll();
    ASSERT_TRUE(openSample(name));
    step(3);
    const auto before = linesOf(name);
    line().cut();
    for (int frame = 0; frame < 200; ++frame) {
      step(0.05);
      const auto now = linesOf(name);
      ASSERT_EQ(onlyIn(before, now), "") << name << ' ' << frame;
    }
  }
}
/// Players who walk on without a connection are moved back afterwards. If they were going to hand a task in, they must still do so.
TEST_F(LostLine, doesNotStopThePlayerFromHandingInATask) {
  login(Warrior, 1);
  step(1);
  const i64 task = the<taskController>().getMainTaskId();
  click("HudMainTaskView", "task");
  step(0.5);
  line().cut();
  step(10);  // enough for the new connection and the rest of the way
  EXPECT_NE(the<taskController>().getMainTaskId(), task);
}
/// Players who lose the connection on the way to a task on another map must go on to it, and not hunt where they are.
TEST_F(LostLine, doesNotStopTheWayToATaskOnAnotherMap) {
  login(Warrior, 10);
  goToTown();
  click("HudMainTaskView", "task");
  line().cut();
  step(10);  // enough for the new connection and the rest of the way
  EXPECT_EQ(the<MainPlayData>().mapId, getMapIdByBossId(getTaskReqData(the<taskController>().getMainTaskId()).id));
}
/// If the connection is lost in a dungeon, players must get back the entry that they have used up for it.
TEST_F(LostLine, givesBackADailyEntry) {
  login(Warrior, 300);
  constexpr auto& entries = escortsOfTheDay;  // any other daily count would do
  EXPECT_THROW(payEntry(session(), entries), Error)
      << "an entry was paid outside of a dungeon, where neither a refusal nor a lost line gives it back";

  countToday(session(), entries, 2);  // these entries will be yesterday's
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(1);
  constexpr i64 cave = 401, boss = 4010200;
  EXPECT_TRUE(enterDungeon(session(), {.map = cave, .foes = {{boss}}, .ended = leadBack}));
  payEntry(session(), entries);
  step(1);
  EXPECT_EQ(myself().timesToday(entries), 1);
  line().cut();
  step(reconnecting);
  EXPECT_EQ(myself().timesToday(entries), 0);
}
/// One entry pays for all waves, so a connection that is lost in the second wave must give it back, too. But not after a boss has died:
/// otherwise players could get its prizes again and again with the same entry.
TEST_F(LostLine, givesBackAnEntryUntilABossHasDied) {
  login(Warrior, 300);
  constexpr i64 cave = 401, ordinary = 4010001, boss = 4010200;
  constexpr auto& entries = escortsOfTheDay;  // any other daily count would do
  for (const i64 foe : {ordinary, boss}) {
    const Dungeon last{.map = cave, .foes = {{.monster = foe, .odds = fairOdds}}};
    Dungeon first = last;
    first.ended = [last](Session& s, const DungeonEnd&) { s.refuseUnless(enterDungeon(s, last)); };
    ASSERT_TRUE(enterDungeon(session(), first));
    payEntry(session(), entries);
    World(session()).beatFoes(INT32_MAX);
    step(timeToFall + 0.3);
    ASSERT_EQ(World(session()).countFoes(), 1);
    line().cut();
    step(reconnecting);
    EXPECT_EQ(myself().timesToday(entries), foe == boss ? 1 : 0);
  }
}
/// A victory counts though the connection is lost with the last blow. The time without a connection mustn't cost the player stars.
TEST_F(LostLine, doesNotMakeAVictorySlower) {
  constexpr i64 cave = 401, boss = 4010200;
  constexpr double fight = 2;
  login(Warrior, 300);
  DungeonEnd result;
  ASSERT_TRUE(enterDungeon(session(), {.map = cave, .foes = {{boss}}, .ended = [&](Session&, const DungeonEnd& end) { result = end; }}));
  step(fight);
  World(session()).beatFoes(deadly);
  line().cut();
  step(reconnecting);
  EXPECT_TRUE(result.won);
  EXPECT_NEAR(result.seconds, fight, 0.1);
}
static bool showsItem(const Widget& w) {
  return w.getIntParam("item_type") || std::ranges::any_of(w.children, [](auto& child) { return showsItem(*child); });
}
/// If the answer to a press is lost with the connection, a storage must not go on showing items that the server has already handed out.
TEST_F(LostLine, removesTakenItemsFromAStorage) {
  login(Warrior, 300);
  goToTown();
  for (auto [view, list, package] : {std::tuple("TlbyCangKuView", "CKList", PACKAGE_TYPE_TREASURE),
                                     {"ActSubType_QBCK", "CKList", PACKAGE_TYPE_TREASURE},
                                     {"BossEqAwardCKView", "items", PACKAGE_TYPE_BOSS_PRIZE_STORAGE}}) {
    for (i64 item : {60012004, 60035001}) Belongings(session()).store(package, item, 5);
    the<ViewManager>().open(view);
    step(0.5);
    for (const i64 left : {1, 0}) {
      Belongings own(session());
      const Item taken = own.packages().at(package).begin()->second;
      own.remove(taken, taken.item_num);
      line().cut();
      step(reconnecting);
      const auto isFilled = [](auto& cell) { return showsItem(*cell); };
      EXPECT_EQ(isOpen(view) ? std::ranges::count_if(widget(view, list).children, isFilled) : 0, left) << view;
    }
    closeAll();
  }
}
/// A window requests its data from the server once. If that was lost with the connection, the window must do so again later. Otherwise it
/// says that no elites are alive, or that nobody has won anything.
TEST_F(LostLine, fillsAWindowWhoseRequestWasLost) {
  enum Loss { None, AtOnce, AfterAnotherMessage, Twice };
  const auto open = [&](std::string_view name, Loss loss) {
    closeAll();
    step(0.1);
    const int usual = std::exchange(line().atOnce, 1);  // one message in a frame, so that the answer arrives after the news
    const auto sendNews = [&] {
      for (int news = 0; news < 5; ++news) session().send(s2c::rumor{});
    };
    if (loss == AfterAnotherMessage) sendNews();
    EXPECT_TRUE(openSample(name));
    if (loss == AfterAnotherMessage) step(0.1);
    if (loss == Twice) {
      line().cut();
      while (the<GameData>().isInScene) step(0.02);
      while (!the<GameData>().isInScene) step(0.02);
      sendNews();
      step(0.04);  // the first news is here, and no answer yet
    }
    line().atOnce = usual;
    if (loss != None) line().cut();
    step(reconnecting);
    return linesOf(name);
  };
  for (const Loss loss : {AtOnce, AfterAnotherMessage, Twice}) {
    restart();  // the client must not know yet what these windows show
    loginVeteran(*this);
    goToTown();
    for (auto name : {"BossMapView", "BossInfoView", "FestivalType13", "QmbzPageView"}) {
      const auto afterLoss = open(name, loss);
      const auto usual = open(name, None);
      EXPECT_EQ(onlyIn(usual, afterLoss) + onlyIn(afterLoss, usual), "") << name << ' ' << loss;
    }
  }
}
/// The next press forges the chosen piece, enters the chosen dungeon or pays for the chosen gift, so a lost connection must not change the
/// choice.
TEST_F(LostLine, keepsThePlayersChoice) {
  loginVeteran(*this);
  goToTown();
  Belongings(session()).give(enhancementStone, 1000);
  for (auto [name, choice] :
       {std::pair("EnhancedView", "partList.4"), {"MaterialFuben", "mapList.2"}, {"PetBigGiftBaseView", "fengye.2"}}) {
    the<ViewManager>().open(name);
    step(0.5);
    const auto usual = linesOf(name);
    click(name, choice);
    step(1);
    const auto before = linesOf(name);
    EXPECT_NE(before, usual) << name;
    line().cut();
    step(reconnecting);
    const auto after = linesOf(name);
    EXPECT_EQ(onlyIn(before, after) + onlyIn(after, before), "") << name;
    closeAll();
  }
}

/// While the connection hangs, as in a tunnel, players must see that their press is on its way. Otherwise they press again and again.
TEST_F(LostLine, aSlowAnswerShowsThatThePlayerHasToWait) {
  loginVeteran(*this);
  goToTown();
  for (Money m : {YuanBao, Diamond, GoldCoin}) Belongings(session()).give(m, 100000000);
  step(1);
  // The connection seems to work, but nothing that a press requests reaches the server.
  const auto onward = the<Network>().transmit;
  std::vector<std::string> requests;
  the<Network>().transmit = [&](const MessageInfo& info, const Bytes& bytes) {
    const bool endsTheWait = info.id == messageId<c2s::query_module_info>();  // follows each request; its answer enables the button again
    if (endsTheWait)
      onward(info, bytes);
    else
      requests.emplace_back(info.name);
  };
  const auto openAlone = [](std::string_view name) -> BaseView* {
    sitBeforeTheScreen();  // otherwise the client would send the player hunting after ten minutes
    closeAllBut(name);
    if (!isOpen(name) && !openSample(name)) return nullptr;
    auto* const view = the<ViewManager>().getOpenedUI(name);
    unrollLists(view->root());
    return view;
  };
  std::set<std::string> shown, hidden;  // presses that visibly wait for their answer, and presses that don't
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (row->onMain || closesWithTheConnection(name)) continue;
    Presses presses(eachOnce);
    while (auto* const view = openAlone(name)) {
      const auto next = presses.next(*view);
      if (!next) break;
      const std::string button = next->widget->name;
      requests.clear();
      the<Screen>().clickedWidget(*next->widget, next->run);
      auto& group = isAnswerAwaited() ? shown : hidden;
      for (auto& request : requests) group.insert(::text("%s %s: %s", name, button, request));
      step(0.1);
    }
  }
  for (auto& press : hidden) ADD_FAILURE() << press << " is sent, but the player wouldn't see that its answer is awaited";
  EXPECT_GT(shown.size(), 200u);
  expectNoErrors(*this);
}
/// Prizes that players have to earn first, which the test above doesn't find, must also show that their answer is awaited.
TEST_F(LostLine, claimingAPrizeAlsoShowsThatThePlayerHasToWait) {
  loginVeteran(*this);
  goToTown();
  setModule(session(), MODULE_TYPE_BOSS_REWARD, BOUNTY_STARS, BossRewardConst::X_EXTRA_PRIZE().req_star);
  setModule(session(), MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS, BossSystemConst::SD_s_max_count);
  setModule(session(), MODULE_TYPE_LORD_TRIAL, LORD_TRIAL_STAGE, 1);
  constexpr i64 firstTask = 1, killsOfBosses = 101;
  setModule(session(), MODULE_TYPE_LORD_TRIAL, LORD_TRIAL_COUNT + firstTask, 1000);
  setModule(session(), MODULE_TYPE_LORD_TRIAL, LORD_TRIAL_TASK + firstTask, killsOfBosses);
  for (auto [name, prize] :
       {std::pair("BossRewardView", "boxReward"), {"BossSDQinView", "btn_reward"}, {"WZSLView", "taskList.0.btnGet"}}) {
    the<ViewManager>().open(name);
    step(0.5);
    {
      const HeldLine line;
      click(name, prize);
      EXPECT_FALSE(widget(name, prize).isUsable())
          << name << ": a second touch is possible, and refused as if the player had earned nothing";
      step(1.5);
      EXPECT_TRUE(isOpen("WaitView")) << name;
    }
    step(0.5);
    EXPECT_FALSE(isOpen("WaitView")) << name;
    closeAll();
  }
}
