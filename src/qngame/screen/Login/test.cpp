#include <gtest/gtest.h>

#include <thread>

#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/sdk/bridge.h"
#include "core/ui/reddot.h"
#include "localserver/modules.h"
#include "localserver/testclient.h"
#include "localserver/turns.h"
#include "platform/os/files.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/screen.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/screen/Login/testOnline.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

constexpr i64 loggedInElsewhere = 6;  // the code with which the server ends the game for a player
constexpr bool atOnce = true;         // for Connection::reconnection()
struct Login : testing::Test, TestClient {
  GameData& game = the<GameData>();
};

TEST_F(Login, leadsIntoTheGameWorld) {
  login(Mage, 77);
  EXPECT_EQ(the<MainPlayData>().job, Mage);
  EXPECT_EQ(the<MainPlayData>().level, 77);
  EXPECT_EQ(the<UserDefaults>().getInteger("lastServerId"), 1);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
TEST_F(Login, unwritableSettingsKeepNobodyOut) {
  std::filesystem::create_directories(the<Files>().getWritablePath() / "defaults.json" / "in the way");
  the<UserDefaults>().setInteger("any", 1);
  login();
  EXPECT_TRUE(game.isInScene);
  EXPECT_FALSE(std::exchange(errors(), {}).empty());
}
TEST_F(Login, aWrongTokenIsRefused) {
  the<Config>().channel = "1";    // on channel 0, where most tests play, there are no accounts, and so no tokens
  the<Config>().WEB_KEY = "any";  // without a key, the client couldn't sign its web requests
  getServer().checkToken = [](auto&, auto& token) { return token == "right"; };
  EXPECT_THROW(login(), Error);
  the<GameData>().token = "right";
  login();
}
TEST_F(Login, noConnectionIsRestoredBeforeThePlayerHasEntered) {
  the<Connection>().reconnection(atOnce);
  EXPECT_FALSE(the<Connection>().isConnected());
}
TEST_F(Login, aLostConnectionIsRestored) {
  login();
  sent<c2s::auth>();  // takes out the message of this login, so that only later ones are counted below
  line().cut();
  step(0.1);
  EXPECT_FALSE(the<Connection>().isConnected());
  step(5);  // until the client has noticed the loss and logged in again
  EXPECT_TRUE(game.isInScene);
  EXPECT_FALSE(the<ViewManager>().isOpened("AutoConnectView"));
  EXPECT_EQ(sent<c2s::auth>().size(), 1u);
}
/// While the connection is being restored, the old data must stay: the player may touch the hero's picture at any moment.
TEST_F(Login, thePlayersDataStaysWhileTheConnectionIsRestored) {
  login(Warrior, 300);
  line().atOnce = 20;  // as across a real network, the data takes several frames to arrive
  line().cut();
  bool isTouched = false;
  for (int frames = 0; frames < 500; ++frames) {
    step(0.02);
    ASSERT_EQ(the<MainPlayData>().level, 300) << frames;
    const bool isRestored = the<GameData>().isRelogin && !the<ViewManager>().isOpened("AutoConnectView");
    if (isRestored && !std::exchange(isTouched, true)) click("HudRoleView", "heroBtn");
  }
  EXPECT_TRUE(isTouched);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
static size_t countTexts(const Widget& shown) {
  if (!shown.visible) return 0;
  size_t texts = shown.text->empty() ? 0 : 1;
  for (auto& child : shown.children) texts += countTexts(*child);
  return texts;
}
TEST_F(Login, aWindowsDataComesAgainAfterALostConnection) {
  constexpr double oneListing = 4;  // texts in a listing of the auction, of which one may be sold meanwhile
  login(Warrior, 300);
  for (auto view : {"HeroTowerView", "WZZFView", "PaiMaiPageChildView_2"}) {
    const auto& root = the<ViewManager>().open(view)->root();
    step(0.5);
    const size_t before = countTexts(root);
    the<Connection>().reconnection(atOnce);
    step(2);
    EXPECT_NEAR(double(countTexts(root)), double(before), oneListing) << view;
    the<ViewManager>().close(view);
  }
}
TEST_F(Login, theClientKeepsTryingToReachALostServer) {
  login();
  line().unplug();
  step(5.2);  // until the client notices the loss
  EXPECT_TRUE(the<ViewManager>().isOpened("AutoConnectView"));
  step(30);  // until it asks whether to go on trying
  EXPECT_FALSE(the<ViewManager>().isOpened("AutoConnectView"));
  const auto answer = [&](auto button) {
    click("QuestionView", button);
    step(0.1);
  };
  the<ViewManager>().close("QuestionView");  // whatever closes the question, the player must be able to go on
  step(5.2);                                 // until the client asks again
  answer("btnFirst");                        // try again
  EXPECT_TRUE(the<ViewManager>().isOpened("AutoConnectView"));
  step(31);
  answer("btnSecond");  // give up
  EXPECT_FALSE(game.isInScene);
  line().plugIn();
  step(60);
  EXPECT_FALSE(the<Connection>().isConnected());  // the client no longer connects by itself: the player decides now
  login();
}
/// At night, nobody answers the question whether to go on trying, but the character must go on hunting.
TEST_F(Login, theGameGoesOnWhenTheLineIsBackThoughNobodyAnswers) {
  login();
  line().unplug();
  step(200);
  line().plugIn();
  step(60);
  EXPECT_TRUE(game.isInScene);
  EXPECT_FALSE(the<ViewManager>().isOpened("QuestionView"));
  EXPECT_FALSE(the<ViewManager>().isOpened("AutoConnectView"));
}
TEST_F(Login, aLateFailureDoesNotCoverTheQuestion) {
  login();
  line().unplug();
  the<Connection>().reconnection(atOnce);
  dispatch(Event::ConnectionGivenUp{});  // the client asks whether to go on trying
  step(4);                               // by then, the attempt that was under way would have failed
  EXPECT_TRUE(the<ViewManager>().isOpened("QuestionView"));
  EXPECT_FALSE(the<ViewManager>().isOpened("AutoConnectView"));
}
TEST_F(Login, theQuestionWhetherToRetryReplacesAnother) {
  login();
  the<TipController>().showConfirm({.text = "是否花费100钻石？"});
  line().unplug();
  the<Connection>().reconnection(atOnce);
  dispatch(Event::ConnectionGivenUp{});
  step(0.5);
  click("QuestionView", "btnFirst");
  step(0.1);
  EXPECT_TRUE(the<ViewManager>().isOpened("AutoConnectView"));
}
TEST_F(Login, theClientReconnectsAfterAMinuteInTheBackground) {
  login();
  for (double away : {59.0, 61.0}) {
    takeSent();  // forgets the earlier ones
    the<Game>().applicationDidEnterBackground();
    the<Clock>().step(away);
    the<Game>().applicationWillEnterForeground();
    step(0.3);
    EXPECT_EQ(sent<c2s::auth>().size(), away > 60 ? 1u : 0u);
    const auto patience = sent<c2s::heart_beat>();  // how long the server shall wait
    ASSERT_GE(patience.size(), 2u);
    EXPECT_GT(patience[0].seconds, patience[1].seconds) << "the server waits longer from the beginning of an absence to its end";
  }
}
namespace {
struct Mornings : Owner {
  Mornings() { listen<&Mornings::onDay>(); }
  void onDay(const Event::IsOtherDayChange&) { ++count; }
  int count = 0;
};
void minimise(double seconds) {
  the<Game>().applicationDidEnterBackground();
  the<Clock>().step(seconds);
  the<Game>().applicationWillEnterForeground();
}
}  // namespace
TEST_F(Login, midnightComesOnTimeAfterManyShortBreaks) {
  getServer().calendar.set(20261231'235000);
  login();
  const Mornings mornings;
  for (int times = 0; times < 10; ++times) {
    minimise(50);
    step(1);
  }
  step(85);  // until five seconds before midnight
  EXPECT_EQ(mornings.count, 0);
  step(10);
  EXPECT_EQ(mornings.count, 1);
}
TEST_F(Login, aNewDayBeginsAtMidnightOrAtTheNextLogin) {
  getServer().calendar.set(20261223'235000);
  login();
  const Mornings mornings;
  const auto away = [&](double seconds) {
    minimise(seconds);
    step(1);
  };
  away(300);
  EXPECT_EQ(mornings.count, 0);

  // In tests, the server's age grows by itself only during step(). The next two nights pass outside it.
  ++getServer().calendar.openDay;
  away(8 * Time::hour);
  EXPECT_EQ(mornings.count, 1);
  ++getServer().calendar.openDay;
  the<Clock>().setWallTime(the<Clock>().wallTime() + Time::day);  // the computer was asleep for a day
  step(1);
  EXPECT_EQ(mornings.count, 2);

  // midnight comes during the game
  getServer().calendar.set(20261225'235958);
  getServer().sendCalendar();
  const i64 day = getServer().calendar.openDay;
  step(3);
  EXPECT_EQ(mornings.count, 3);
  EXPECT_EQ(getServer().calendar.openDay, day + 1);
  EXPECT_EQ(the<GameData>().getServerStartDay(), day + 1);
}
TEST_F(Login, thePhonesPlatformGetsReportsOfThePlayersProgress) {
  login(Warrior, 80);
  the<Config>().channel = "1";
  the<Device>().platform = Device::Android;
  std::vector<std::string> calls;  // each with the type of its report, if it has one
  the<Bridge>().platform = [&](auto, std::string_view method, const Json& arguments) {
    const Json report = parseJson(asText(arguments.empty() ? Json() : arguments[0]));
    calls.push_back(::text("%s %s", method, asText(member(report, "logType"))));
    return Bridge::Answer{};
  };
  dispatch(Event::ServerListChange{});
  dispatch(Event::FirstEnterGameEnd{});
  for (i64 level : {80, 81}) server(s2c::role_attrib{false, {ROLEATTRIB_LEVEL}, {level}});
  dispatch(Event::KeyReleased{escapeKey});  // the phone's back key, which quits
  // the reports: 1 at the list of servers, 4 at the entry into the game, 5 at a new level
  EXPECT_EQ(calls, (std::vector<std::string>{"setUserId ", "notifyRoleInfo 1", "notifyRoleInfo 4", "notifyRoleInfo 5", "quit "}));
  calls.clear();
  ask(Ask::onBackLogin{});
  ASSERT_GE(calls.size(), 2u);
  EXPECT_EQ(calls[0], "notifyBackBefore ");
  EXPECT_EQ(calls[1], "roleOut ");
}
TEST_F(Login, aPhoneAsksForAnAccountAgainAfterALogout) {
  login();
  game.serverList[1] = {.sid = 1, .name = "本地"};
  the<Device>().platform = Device::Android;
  std::vector<std::string> calls;
  the<Bridge>().platform = [&](auto, std::string_view method, auto&) {
    calls.emplace_back(method);
    return Bridge::Answer{};
  };
  the<Bridge>().callBack("SdkUser.onLogout", {{"status", 0}});
  step(0.1);
  EXPECT_EQ(calls.back(), "login");
  EXPECT_FALSE(the<ViewManager>().getOpenedUI("LoginView")->root().child("serverPanel").visible) << "it leads to the account that has left";
  calls.clear();  // the player has closed the platform's dialog
  click("LoginView", "btnLogin");
  EXPECT_EQ(calls, std::vector<std::string>{"login"});
}
TEST_F(Login, badgesPauseUntilThePlayerIsBackInTheGame) {
  constexpr i64 anyBadge = 100272000;
  const auto asked = std::make_shared<int>(0);
  login(Warrior, 80);
  the<RedDotManager>().addCheck(anyBadge, [asked] {
    ++*asked;
    return false;
  });
  step(3);
  EXPECT_GT(std::exchange(*asked, 0), 0);
  ask(Ask::onBackLogin{});
  step(3);
  EXPECT_EQ(*asked, 0);
  login(Warrior, 80);
  step(3);
  EXPECT_GT(*asked, 0);
}
TEST_F(Login, aLossEndsALoginButNotAReconnection) {
  struct Refusals : Owner {
    Refusals() { listen<&Refusals::onRefused>(); }
    void onRefused(const Event::LoginRefused& e) { last = e.reason; }
    std::string last;
  } refusals;
  the<GameData>().serverInfo = {.sid = 1, .name = "本地", .ip = "local", .port = 1};
  the<LoginController>().login(1);
  step(0.05);
  line().cut();
  step(0.2);
  EXPECT_TRUE(refusals.last.starts_with("无法连接服务器"));
  EXPECT_FALSE(the<ViewManager>().isOpened("WaitView"));

  login();
  line().cut();
  for (int frames = 0; frames < 200 && game.isInScene; ++frames) step(0.05);  // until the client has noticed the loss
  // the connection is lost again while the client restores it
  line().cut();
  step(8);
  EXPECT_TRUE(game.isInScene);
}
TEST_F(Login, theServerListShowsTheLastCharacter) {
  for (auto [turns, level] : {std::pair(0, "77级"), {2, "2转77级"}}) {
    login(Mage, 77);
    setTurns(session(), OfPlayer, turns);
    step(0.1);
    game.serverList[1] = {.sid = 1, .name = "本地", .ip = "local", .port = 1};
    ask(Ask::onBackLogin{});
    EXPECT_EQ(text("LoginView", "role"), ::text("%s %s 法师", getServer().character.name, level));
  }
  EXPECT_EQ(game.myServerList.size(), 1u);
}
TEST_F(Login, serversWithACharacterComeFirst) {
  login();
  constexpr i64 maintenance = 3;
  for (i64 id : {1, 2, 3}) game.serverList[id] = {.sid = id, .name = ::text("%s区", id), .state = maintenance};
  game.serverListIndex = {3, 2, 1};
  ask(Ask::onBackLogin{});
  const Written name = "云<b>天";
  game.myServerList = {{.id = 1, .player_name = name.raw()}};
  click("LoginView", "btnEnter");
  EXPECT_EQ(text("LoginView", "refusal"), "服务器维护中");
  click("LoginView", "btnServer");
  Widget& first = *the<ViewManager>().getOpenedUI("LoginView")->root().child("servers").children.front();
  EXPECT_TRUE(first.child("role").text->starts_with(name.toText()));
  first.clicked();
  EXPECT_EQ(text("LoginView", "refusal"), "") << "the refusal was about another server";
}
TEST_F(Login, aServerCanBeFoundAmongHundreds) {
  login();
  for (i64 id = 300; id > 0; --id) {
    game.serverList[id] = {.sid = id, .name = ::text("%s区", id)};
    game.serverListIndex.push_back(id);
  }
  ask(Ask::onBackLogin{});
  game.myServerList = {{.id = 57, .player_name = "云天"}, {.id = 288, .player_name = "明月"}};
  click("LoginView", "btnServer");
  const auto first = [&] { return text("LoginView", "servers.0.name"); };
  EXPECT_TRUE(first().ends_with(" 57区")) << "the last server played comes first";
  // group 1 has the player's own servers, and each later one has fifty of all servers, the newest first
  for (auto [group, server] : {std::pair("1", " 57区"), {"2", " 300区"}, {"6", " 100区"}}) {
    click("LoginView", ::text("groups.%s", group));
    EXPECT_TRUE(first().ends_with(server)) << group << first();
  }
}
TEST_F(Login, aRefusedAccountCanBeTypedAgain) {
  login();
  game.serverList[1] = {.sid = 1, .name = "1区"};
  game.serverListIndex = {1};
  ask(Ask::onBackLogin{});
  for (auto button : {"btnServer", "btnChange"}) click("LoginView", button);
  EXPECT_FALSE(the<ViewManager>().getOpenedUI("LoginView")->root().child("listPanel").visible) << "the list would cover the account's box";
  Widget& box = the<ViewManager>().getOpenedUI("LoginView")->root().child("account");
  ASSERT_NE(*box.text, "");
  the<Screen>().editor.type("anna");
  EXPECT_EQ(*box.text, "anna") << "typing replaces the old name";
  the<Screen>().editor.begin(nullptr);
  box.text = "  ";
  click("LoginView", "btnAccount");
  EXPECT_EQ(text("LoginView", "refusal"), "请输入账号");
  EXPECT_EQ(the<Screen>().editor.getBox(), &box);
}
TEST_F(Login, noMessageOfOnePlayersServerReachesTheNextPlayer) {
  constexpr auto city = SYSTEMDATA_TYPE_KING_WORLD;
  login();
  setShared(session(), city, 1, 7);
  step(0.1);
  EXPECT_EQ(the<SystemData>().getSystemData(city)[1], 7);
  the<Connection>().reconnection(atOnce);
  step(1);
  EXPECT_EQ(the<SystemData>().getSystemData(city)[1], 7) << "the server sends it again";
  ask(Ask::onBackLogin{});
  getServer().character = {};
  login();
  EXPECT_EQ(the<SystemData>().getSystemData(city)[1], 0);
}
TEST_F(Login, aDismissedPlayerReturnsToTheLogin) {
  login();
  server(s2c::auth_result{loggedInElsewhere, "您已在别处登录", 0});
  step(60);  // meanwhile, the client must not return to the game by itself
  EXPECT_FALSE(game.isInScene);
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
  EXPECT_NE(text("QuestionView", "lab").find("您已在别处登录"), std::string::npos);
}
TEST_F(Login, noWindowLeadsFromTheLoginIntoTheGame) {
  login(Warrior, 300);
  Open::ArenaResult fight;
  fight.goOn = [] { TransportUtil::go(SYS_DAILY, 3); };  // a page of the game; runs when the login closes this window
  the<ViewManager>().open("SuperKingRaceSuc", nullptr, &fight);
  server(s2c::auth_result{loggedInElsewhere, "您已在别处登录", 0});
  step(1);
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
}
TEST_F(Login, noMessageIsSentBeforeTheLogin) {
  the<GameData>().serverInfo = {.sid = 1, .name = "本地", .ip = "local", .port = 1};
  send<c2s::heart_beat>(5);
  the<LoginController>().login(1);
  send<c2s::heart_beat>(5);
  step(1);
  EXPECT_EQ(getServer().inbox.at(0).id, messageId<c2s::auth>());
  EXPECT_EQ(getServer().inbox.at(1).info->name, "enter_game");
}
TEST_F(Login, aFaultyTableSaysWhyNobodyGetsIn) {
  the<ConfigManager>().replace("MapData", "id:i\n103\n");  // without maps there is nothing to play
  EXPECT_THROW(login(), Error);
  const auto reports = std::exchange(errors(), {});
  EXPECT_TRUE(std::ranges::any_of(reports, [](auto& r) { return r.find(": MapData has no column") != r.npos; }));
}
TEST_F(Login, aFaultyTableKeepsNobodyOut) {
  the<ConfigManager>().replace("TaskData", "id:i\n100001\n");
  login();
  step(20);
  const auto found = std::exchange(errors(), {});
  ASSERT_EQ(found.size(), 1u) << testing::PrintToString(found);
  EXPECT_TRUE(found[0].ends_with(": TaskData has no column type")) << found[0];  // whatever reads that table first reports it
}
TEST_F(Login, aTicketLeadsToACrossServerAndALostConnectionLeadsHome) {
  const auto travel = [&] {
    getServer().sendToCrossServer(session(), 77);
    step(0.5);
  };
  login();
  travel();
  EXPECT_TRUE(game.isInScene);
  EXPECT_EQ(game.getKuaFuServerID(), 77);
  EXPECT_EQ(sent<c2s::switch_server>().size(), 1u);
  sent<c2s::auth>();  // forgets the earlier ones
  the<LoginController>().leaveCrossServer();
  step(0.5);
  EXPECT_FALSE(game.isKuaFu());
  EXPECT_EQ(sent<c2s::auth>().size(), 1u);

  travel();
  line().unplug();
  step(200);  // longer than the client tries to reach the cross server
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
  line().plugIn();
  step(60);
  EXPECT_TRUE(game.isInScene && !game.isKuaFu());
  EXPECT_FALSE(the<ViewManager>().isOpened("LoginView"));
}
TEST_F(Login, aLossOnTheWayToACrossServerLeadsHome) {
  login();
  for (int frames : {1, 2, 3}) {
    getServer().sendToCrossServer(session(), 77);
    step(0.05 * frames);
    line().cut();
    step(0.2);
    EXPECT_TRUE(the<ViewManager>().isOpened("AutoConnectView"));
    step(5);
    EXPECT_TRUE(game.isInScene && !game.isKuaFu()) << frames;
    EXPECT_FALSE(the<ViewManager>().isOpened("AutoConnectView"));
  }
  getServer().sendToCrossServer(session(), 77);
  getServer().ticket = "of somebody else";
  step(5);
  EXPECT_TRUE(game.isInScene && !game.isKuaFu()) << "the cross server refuses a wrong ticket";
}
/// In the middle of the player's return from a lost connection, the server may send a ticket that leads on to a cross server. The client
/// must use it at once.
TEST_F(Login, aTicketIsNotLostWhileTheConnectionIsRestored) {
  login();
  const OnEnter abroad{OnEnter::Features, [](Session& s) {
                         if (!s.crossServer) s.server.sendToCrossServer(s, 77);
                       }};
  sent<c2s::auth>();  // forgets the one of this login
  line().cut();
  step(10);
  EXPECT_EQ(game.getKuaFuServerID(), 77);
  const size_t logins = sent<c2s::auth>().size();  // on the own server: the cross server asks for the ticket instead
  EXPECT_EQ(logins, 1u) << "the first ticket was lost, and the player had to return once more";
}
TEST_F(Login, aSilentCrossServerLeadsHome) {
  login();
  the<Network>().transmit = [onward = the<Network>().transmit](const MessageInfo& info, Bytes bytes) {
    if (info.id != messageId<c2s::switch_server>()) onward(info, std::move(bytes));
  };
  getServer().sendToCrossServer(session(), 77);
  step(40);
  EXPECT_TRUE(game.isInScene && !game.isKuaFu());
  EXPECT_FALSE(the<ViewManager>().isOpened("QuestionView"));
}
TEST_F(Login, someMessagesAreNotSentToCrossServers) {
  login();
  game.setKuaFuServerID(7);
  // messages 10008 to 10013 would change the guild or the market of the player's home server
  static constexpr MessageInfo trade{10010, "trade", {}};
  static constexpr MessageInfo walk{10014, "walk", {}};
  std::vector<MsgId> out;
  the<Network>().transmit = [&](const MessageInfo& info, Bytes) { out.push_back(info.id); };
  the<Network>().send(trade, nullptr);
  the<Network>().send(walk, nullptr);
  EXPECT_EQ(out, std::vector<MsgId>{10014});
}

// The whole login as players do it: account, server, enter; over HTTP and a real connection.
struct Online : OnlineGame {
  Online() {
    resources.change([](Resources& r) { r.version["showNotice"] = 1; });
    start();
    EXPECT_TRUE(opens("LoginView"));
  }
  /// Logs in, and closes the notice that opens with the list of servers. On a busy machine it may come later, and doesn't open then.
  void enterAccount() {
    EXPECT_TRUE(click("LoginView", "btnAccount"));
    EXPECT_TRUE(until([] { return !the<GameData>().serverList.empty(); }));
    the<ViewManager>().close("TextTipsView");
  }
  /// Enters the account and the game after a refusal. If the notice comes only now, as on a busy machine, it covers the page until it is
  /// closed.
  bool enterAgain() {
    return click("LoginView", "btnAccount") && until([] {
             the<ViewManager>().close("TextTipsView");
             return the<Screen>().click(the<ViewManager>().getOpenedUI("LoginView")->root().child("btnEnter")).empty();
           });
  }
  static std::string refusal() { return the<ViewManager>().getOpenedUI("LoginView")->root().child("refusal").text; }
  bool pressEnterInVain(std::string_view why) {
    return click("LoginView", "btnEnter") && until([=] { return refusal() == why; });
  }
  void closeServer() {  // for maintenance
    port.reset();
    web.setServers({{.port = 1, .open = false}});
  }
};
TEST_F(OnlineGame, theUpdateAndTheLoginShareTheirBackground) {
  const auto hills = [&] {
    Widget& place = the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Panel, "place"));
    place.setPosition(240, 130);  // neither view covers the background here
    place.setSize(170, 130);
    the<Screen>().savePicture(folder / "hills.png", &place);
    place.removeSelf();
    return *Files::readAt(folder / "hills.png");
  };
  for (auto* name : {"login_bg.png", "ui/loding/st_loading_bg.jpg", "ui/other/d.png"})
    Files::write(package() / name, "");  // empty files, so that the test doesn't depend on the owner's pictures
  start();
  the<ViewManager>().open("HotUpdateView");  // by itself, it opens only if the check for an update takes longer than a second
  const std::string before = hills();
  ASSERT_TRUE(opens("LoginView"));
  EXPECT_TRUE(before == hills());
}
TEST_F(Online, theAccountLeadsIntoTheGame) {
  web.setServers({});
  for (auto refused : {"/User/Login", "/ApiServer/getPfSrvList"}) {  // the player returns to the field for the account
    web.answerNext(refused, R"({"srv_list":{},"status":5,"errorcode":"no such account"})");
    ASSERT_TRUE(click("LoginView", "btnAccount"));
    ASSERT_TRUE(click("QuestionView", "btnFirst"));
  }
  EXPECT_FALSE(the<ViewManager>().isOpened("TextTipsView")) << "no notice while the player types";
  ASSERT_TRUE(click("LoginView", "btnAccount"));
  ASSERT_TRUE(opens("TextTipsView")) << "the notice opens with the servers";
  the<ViewManager>().close("TextTipsView");
  ASSERT_TRUE(pressEnterInVain("暂无可进入的服务器，请稍后再试"));
  listServerAsClosed();
  ASSERT_TRUE(click("LoginView", "btnEnter")) << "the first press shows which server has come";
  ASSERT_TRUE(until([] { return !the<GameData>().serverList.empty(); }));
  EXPECT_EQ(refusal(), "");
  ASSERT_TRUE(pressEnterInVain("服务器维护中"));
  listServer();
  ASSERT_TRUE(click("LoginView", "btnEnter"));
  EXPECT_TRUE(comesIntoGame());
  EXPECT_EQ(errors(), std::vector<std::string>());
}
/// After a night at the login page, the login has expired. If the chosen server was closed, the client asks the back-end for the list of
/// servers, and the back-end refuses the old login. The player has to enter the account again.
TEST_F(Online, aLoginThatTheBackEndRefusesLeadsBackToTheAccount) {
  listServerAsClosed();
  enterAccount();
  web.answerNext("/ApiServer/getPfSrvList", R"({"status":1012,"errorcode":"expired"})");
  ASSERT_TRUE(click("LoginView", "btnEnter"));
  ASSERT_TRUE(click("QuestionView", "btnFirst"));  // the message about the refusal
  listServer();
  ASSERT_TRUE(enterAgain());
  EXPECT_TRUE(comesIntoGame());
}
/// If the chosen server was open, the client connects to it at once, and the game server refuses the old login.
TEST_F(Online, aLoginThatTheGameServerRefusesLeadsBackToTheAccount) {
  listServer();
  enterAccount();
  const auto check = std::exchange(game.checkToken, [](auto&, auto&) { return false; });
  ASSERT_TRUE(pressEnterInVain("登录已失效，请重新登录"));
  game.checkToken = check;
  ASSERT_TRUE(enterAgain());
  EXPECT_TRUE(comesIntoGame());
}
/// The list of servers dates from the login, and may be wrong by now.
TEST_F(Online, aServerThatClosesOrMovesIsLookedUpAgain) {
  const Listener silent(0);  // a port where no game server answers
  web.setServers({{.port = silent.getPort()}});
  enterAccount();
  ASSERT_TRUE(pressEnterInVain("无法连接服务器，请稍后再试"));
  closeServer();
  ASSERT_TRUE(pressEnterInVain("服务器维护中"));
  move();
  listServer();
  ASSERT_TRUE(click("LoginView", "btnEnter"));
  EXPECT_TRUE(comesIntoGame());
  EXPECT_EQ(errors(), std::vector<std::string>());
}
/// While a server is closed, it may be merged into another one. Players who don't read so would begin a new character by the next press.
TEST_F(Online, aPlayerReadsThatTheServerIsGoneBeforeEnteringAnother) {
  listServerAsClosed();
  enterAccount();
  ASSERT_TRUE(pressEnterInVain("服务器维护中"));
  web.setServers({{.id = 2, .port = port->getPort()}});
  EXPECT_TRUE(pressEnterInVain("该服务器已合服或关闭，请重新选择"));
}
/// If the server closes during the game, the client tries to connect again by itself, and after a while asks the player whether to go on.
struct ServerClosesInGame : Online {
  ServerClosesInGame() {
    listServer();
    enterAccount();
    EXPECT_TRUE(click("LoginView", "btnEnter"));
    EXPECT_TRUE(comesIntoGame());
    closeServer();
    EXPECT_TRUE(isAsked("服务器维护中"));
  }
  bool isAsked(std::string_view text) {
    return until([text] {
      auto* question = the<ViewManager>().getOpenedUI("QuestionView");
      return question && question->root().child("lab").text->find(text) != std::string::npos;
    });
  }
};
TEST_F(ServerClosesInGame, aPlayerComesBackOnceItHasMoved) {
  move();
  listServer();
  EXPECT_TRUE(comesIntoGame()) << "also without an answer to the question";

  closeServer();
  EXPECT_TRUE(isAsked("服务器维护中")) << "the question comes each time";
  EXPECT_EQ(errors(), std::vector<std::string>());
}
TEST_F(ServerClosesInGame, aPlayerWhoseServerIsGoneCanChooseAnother) {
  constexpr int otherServer = 2;
  web.setServers({{.id = otherServer, .port = 1}});
  ASSERT_TRUE(isAsked("该服务器已合服或关闭"));
  ASSERT_TRUE(click("QuestionView", "btnSecond"));
  EXPECT_TRUE(the<ViewManager>().getOpenedUI("LoginView")->root().child("serverPanel").visible) << "the account is still known";
  EXPECT_EQ(errors(), std::vector<std::string>());
}

// Tests with a real connection, on the loopback address.
struct Socket : testing::Test, TestClient {
  /// Lets client and server work until done() returns true. The test fails if that takes too many frames.
  template <class F> void waitUntil(F done) {
    constexpr int mostFrames = 20000, patience = 5;  // patience: milliseconds in which the server waits for a message
    for (int frame = 0; frame < mostFrames && !done(); ++frame) {
      if (gamePort) gamePort->update(patience);
      the<Game>().frame();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(done());
  }
  void connect(int to) {
    the<GameData>().serverInfo = {.sid = 1, .name = "本地", .ip = "127.0.0.1", .port = to};
    the<LoginController>().login(1);
  }
  Socket() {
    the<Dialler>().open = [this](GameSocket::Report report) {
      return openTcpSocket(the<MainQueue>(), [this, report](int code, std::string_view message) {
        if (code) codes.push_back(code);
        report(code, message);
      });
    };
    restart();
  }
  std::unique_ptr<GamePort> gamePort = std::make_unique<GamePort>(getServer());
  std::vector<int> codes;
};
TEST_F(Socket, leadsIntoTheGameAndReportsItsEnd) {
  connect(gamePort->getPort());
  waitUntil([] { return the<GameData>().isInScene; });
  gamePort.reset();
  waitUntil([&] { return codes.size() == 2; });
  EXPECT_FALSE(the<Connection>().isConnected());
  EXPECT_EQ(codes, (std::vector<int>{GameSocket::ConnectEnded, GameSocket::Closed}));
}
TEST_F(Socket, aTooLongMessageIsReported) {
  connect(gamePort->getPort());
  waitUntil([] { return the<GameData>().isInScene; });
  session().send(s2c::server_tip{std::string(frames::longest, 'a')});
  waitUntil([&] { return codes.size() == 2; });  // ConnectEnded at the login, and now Closed
  EXPECT_EQ(errors(), std::vector<std::string>{"network: a message has 4194316 bytes, but the limit is 4194304"});
  errors().clear();
}
/// After a maintenance, all players come at once, and the server answers late. The client must wait for it.
TEST_F(Socket, aBusyServerStillLetsThePlayerIn) {
  connect(gamePort->getPort());
  step(50);  // longer than the login waits before it says that the server can't be reached
  EXPECT_FALSE(the<GameData>().isInScene);
  waitUntil([] { return the<GameData>().isInScene; });
}
TEST_F(Socket, aPlayerWhoChangesAccountsIsNotLetInWithTheFormerOne) {
  connect(gamePort->getPort());
  the<GameData>().serverList[1] = the<GameData>().serverInfo;
  the<ViewManager>().open("LoginView");
  step(50);  // the server hasn't answered in time, but could still let the player in
  click("LoginView", "btnChange");
  EXPECT_FALSE(the<Connection>().isConnected());
}
TEST_F(Socket, aRefusedConnectionIsReported) {
  const int gone = gamePort->getPort();
  gamePort.reset();
  connect(gone);
  waitUntil([&] { return !codes.empty(); });
  EXPECT_EQ(codes, std::vector<int>{GameSocket::ConnectEnded});
  EXPECT_FALSE(the<Connection>().isConnected());
}
TEST_F(Socket, aSilentServerCountsAsLost) {
  std::vector<int> heard;
  auto line = openTcpSocket(the<MainQueue>(), [&](int code, std::string_view) { heard.push_back(code); });
  line->setHeart(0.05, 0.3);
  line->connect("127.0.0.1", gamePort->getPort());
  waitUntil([&] { return !heard.empty(); });             // ConnectEnded: the attempt to connect is over, and has succeeded
  const auto silent = std::exchange(gamePort, nullptr);  // keeps the connection open, but waitUntil() no longer lets the server answer
  waitUntil([&] { return heard.size() == 2; });
  EXPECT_EQ(heard, (std::vector<int>{GameSocket::ConnectEnded, GameSocket::TimedOut}));
}
TEST(Frames, surviveBeingCutAnywhere) {
  const std::string stream = frames::pack("one") + frames::pack("") + frames::pack(std::string(5000, 'x'));
  for (size_t piece : {1, 3, 4, 7, 4096}) {
    std::string arrived;
    std::vector<size_t> sizes;
    for (size_t at = 0; at < stream.size(); at += piece) {
      arrived += stream.substr(at, piece);
      while (auto m = frames::take(arrived)) sizes.push_back(m->size());
    }
    EXPECT_EQ(sizes, (std::vector<size_t>{3, 0, 5000}));
  }
  std::string absurd = "\xff\xff\xff\xff";
  EXPECT_THROW(frames::take(absurd), Error);
}
