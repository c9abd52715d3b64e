#include "qngame/screen/Login/LoginController.h"

#include "core/account/sdkuser.h"
#include "core/account/webutil.h"
#include "core/ask/gates.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/sdk/sdkinfo.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "core/update/downloadextlogic.h"
#include "core/web/serverlist.h"
#include "platform/os/clock.h"
#include "platform/os/device.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/TipController.h"

static const Controller<LoginController> controller{5};
constexpr auto unreachable = "无法连接服务器，请稍后再试";

LoginController::LoginController() {
  receive<&LoginController::auth_result, &LoginController::role_needed, &LoginController::enter_game_end,
          &LoginController::switch_ticket>();
  listen<&LoginController::onDisconnect, &LoginController::onFailed, &LoginController::onLost, &LoginController::onAlive,
         &LoginController::onGivenUp, &LoginController::onBackToLogin>();
  replies<&LoginController::onLoginSuccess, &LoginController::onBackLogin, &LoginController::logInAnew, &LoginController::relogin,
          &LoginController::queryLeaveServer>(this);
}
bool LoginController::getIsInScene() const { return the<GameData>().isInScene; }

// Into the game

void LoginController::requestLogin(const std::string& user) {
  the<SdkInfo>().userId = user;
  the<WebUtil>().requestLogin();
}
/// On a phone, the platform asks for the account again; elsewhere the player types it again.
void LoginController::logInAnew(const Ask::requestLogin&) {
  if (!the<Device>().isPhone()) {
    SdkUser::forgetAccount();
    return dispatch(Event::LoginRefused{"请重新登录"});
  }
  if (the<SdkUser>().login()) return;
  the<SdkUser>().notifyEnterLoginView();  // the platform wasn't ready, perhaps for lack of a connection: now it tries again
  the<TipController>().showTip("正在准备登录，请稍候");
}
/// The account is checked; now the client needs the list of servers. If the list can't be loaded, the player sees a message whose button
/// tries again.
void LoginController::onLoginSuccess(const Ask::onLoginSuccess&) {
  const bool isAnother = the<Connection>().isConnected() && enteringAs != the<GameData>().account;
  if (isAnother) relogin({});  // the player has logged in with another account while this one was entering the game
  the<WebUtil>().requestServerList(guard([] { dispatch(Event::ServerListChange{}); }));
}
void LoginController::login(i64 serverId, std::optional<c2s::create_role> wanted) {
  constexpr double patience = 35;  // seconds; a lost connection is noticed earlier, so this much time is only for busy servers
  auto& game = the<GameData>();
  const auto server = game.serverList.find(serverId);
  if (server != game.serverList.end()) game.serverInfo = server->second;  // if the server isn't in the list, the recommended one stays
  if (game.serverInfo.ip.empty()) return the<TipController>().showTip("请选择服务器");
  game.curServerId = game.serverInfo.sid;
  the<TipController>().showWaitView(patience, "正在进入游戏...");
  enteringAs = game.account;
  newRole = std::move(wanted);
  isRoleSent = false;
  the<Connection>().loginDoConnect();
  // The connection stays open: a busy server may still answer later, and let the player in.
  ifUnanswered = after(patience, [this] {
    dispatch(Event::LoginRefused{unreachable});
    refreshServerList();
  });
}
void LoginController::auth_result(const s2c::auth_result& m) {
  if (m.code == LOGIN_EXPIRED) SdkUser::forgetAccount();
  if (m.code) return onLoginFailed(m.reason.toText());
  the<Connection>().welcome();
  // after a lost connection, the old data stays until the server has sent it again
  if (!the<GameData>().isRelogin) the<Game>().userInfoReset();
  send<c2s::enter_game>(m.role_id);
}
/// The player may take minutes to choose a character, so the connection ends meanwhile. The next login() brings what they have chosen.
/// If the connection breaks in the first moment of the game, the server doesn't know yet that the player has arrived. It needs their choice
/// once more.
void LoginController::role_needed(const s2c::role_needed& m) {
  const auto& me = the<MainPlayData>();
  const bool hasJustArrived = entered && me.level == 1 && !me.exp;
  const bool canAnswer = newRole && (!entered || hasJustArrived) && !std::exchange(isRoleSent, true);
  if (canAnswer) return send<c2s::create_role>(newRole->job, newRole->sex, newRole->name);
  ifUnanswered.stop();
  the<TipController>().closeWaitView();
  const bool wasPlaying = the<GameData>().autoLogin || the<GameData>().isInScene;
  if (wasPlaying) returnToLogin();
  the<Connection>().disconnect();
  dispatch(Event::RoleNeeded{m.reason.toText()});
}
void LoginController::enter_game_end(const s2c::enter_game_end&) {
  auto& game = the<GameData>();
  const bool isFirst = !entered;
  entered = true;
  game.isInScene = true;
  game.isRelogin = game.autoLogin = false;
  game.clearSwithInfo();
  the<Connection>().reportArrival();
  onAlive({});
  the<TipController>().closeWaitView();
  the<ViewManager>().close("LoginView");
  if (isFirst) {
    dispatch(Event::GAME_START{});
  } else {
    the<Connection>().askAgain();
    the<Game>().reconnect();  // only informs all controllers that the connection is back
  }
  dispatch(Event::LoginFinish{});
  dispatch(Event::EnterGameScene{});
  dispatch(Event::EnterGameEnd{});
  isRoleSent = false;
  if (isFirst && newRole) dispatch(Event::RoleCreated{});
  if (isFirst) dispatch(Event::FirstEnterGameEnd{});
}
/// The login has failed: the server has refused it, or can't be reached.
void LoginController::onLoginFailed(const std::string& reason) {
  ifUnanswered.stop();
  the<TipController>().closeWaitView();
  if (the<GameData>().getSwithInfo()) return returnToOwnServer(reason);  // a cross server has refused the player
  if (the<GameData>().autoLogin || the<GameData>().isInScene) {
    returnToLogin();
    return ask(Ask::showMessage{.title = "提示", .text = reason});  // the message stays for players who are away
  }
  the<Connection>().disconnect();
  dispatch(Event::LoginRefused{reason});
}

// When the server doesn't answer

std::string whyClosed(const ServerInfo& server) {
  if (!isClosed(server)) return "";
  return server.maintain_notice.empty() ? "服务器维护中" : server.maintain_notice;
}
constexpr auto serverIsGone = "该服务器已合服或关闭";
/// Asks the back-end about the servers again: the chosen one may have moved or been closed since the login.
void LoginController::refreshServerList() {
  if (the<Config>().hasBackEnd()) the<WebUtil>().refreshServerList(guard([this] { onServerList(); }));
}
void offerOtherServers() {
  dispatch(Event::ServerListChange{});
  dispatch(Event::LoginRefused{text("%s，请重新选择", serverIsGone)});
}
/// For a player who has just pressed the button to enter: says if the chosen server is gone (null) or closed.
static void reportIfClosed(const ServerInfo* server) {
  if (!server) return offerOtherServers();
  if (const std::string why = whyClosed(*server); !why.empty()) dispatch(Event::LoginRefused{why});
}
void LoginController::onServerList() {
  const auto& game = the<GameData>();
  if (game.isInScene) return;
  const auto known = game.serverList.find(game.curServerId);
  const ServerInfo* const server = known == game.serverList.end() ? nullptr : &known->second;
  if (game.autoLogin)
    followServer(server);
  else
    reportIfClosed(server);
}
/// During an automatic login: connects to the server's new address if it has moved. If it is gone (null) or closed, the question whether to
/// retry says so.
void LoginController::followServer(const ServerInfo* server) {
  std::string why = serverIsGone;
  if (server) {
    auto& last = the<GameData>().serverInfo;
    const bool hasMoved = std::tie(server->ip, server->port) != std::tie(last.ip, last.port);
    last = *server;
    why = whyClosed(*server);
    if (hasMoved && why.empty()) return connectAgain();
  }
  if (why.empty() || !the<ViewManager>().isOpened("QuestionView")) return;  // the player may have answered the question since
  the<ViewManager>().close("QuestionView");
  askWhetherToRetry(why);
}

// The connection is lost, and restored

void LoginController::onDisconnect(const Event::DisconnectEvent&) {
  the<GameData>().isInScene = false;
  the<Game>().disconnect();
}
void LoginController::onFailed(const Event::ConnectionFailed&) {
  constexpr double pause = 3;
  if (!the<GameData>().autoLogin) {
    onLoginFailed(unreachable);
    return refreshServerList();
  }
  the<TipController>().showAutoConnectView();
  ifUnanswered = after(pause, [] {
    the<GameData>().clearSwithInfo();  // if a cross server can't be reached, the player goes back to their own server
    the<Connection>().loginDoConnect();
  });
}
void LoginController::onLost(const Event::ConnectionLost&) { the<TipController>().showAutoConnectView(); }
void LoginController::onAlive(const Event::ConnectionAlive&) {
  ifUnanswered.stop();
  the<TipController>().closeAutoConnectView();
  the<DownloadExtLogic>().lineIsBack();
}
void LoginController::onGivenUp(const Event::ConnectionGivenUp&) {
  constexpr double pause = 5, patience = 30;
  auto& game = the<GameData>();
  if (!game.autoLogin) return;  // the player has gone back to the login since
  if (game.getSwithInfo()) {    // if a cross server doesn't answer, the player goes back to their own server, too
    game.clearSwithInfo();
    return connectAgain();
  }
  the<Connection>().disconnect();  // stops trying to connect: the player decides now
  the<TipController>().closeAutoConnectView();
  the<ViewManager>().close("QuestionView");  // another question may be open, which would hide this one
  askWhetherToRetry();
  refreshServerList();
  ifUnanswered = every(pause, [this, waited = 0.0]() mutable {
    waited += pause;
    if (waited >= patience) return connectAgain();                          // the player is away, and a hunt waits for the connection
    if (!the<ViewManager>().isOpened("QuestionView")) askWhetherToRetry();  // the question was closed without an answer
  });
}
void LoginController::connectAgain() {
  ifUnanswered.stop();
  the<ViewManager>().close("QuestionView");
  the<TipController>().showAutoConnectView();
  the<Connection>().doReconnection();
}
void LoginController::askWhetherToRetry(std::string why) {
  if (why.empty()) why = whyClosed(the<GameData>().serverInfo);
  the<TipController>().showConfirm({.text = why.empty() ? "无法连接服务器，是否继续尝试？" : text("%s<br/>是否继续尝试？", why),
                                    .onFirst = guard([this] { connectAgain(); }),
                                    .onSecond = guard([this] { returnToLogin(); }),
                                    .firstText = "重新连接",
                                    .secondText = "返回登录"});
}

// To other servers

void LoginController::switch_ticket(const s2c::switch_ticket& m) {
  the<GameData>().setSwithInfo({m.host.raw(), m.port, m.time, m.flag.raw(), m.server_id, m.role_id, m.cross_args.raw()});
  the<Connection>().switchServer();
}
void LoginController::leaveCrossServer() {
  if (!the<GameData>().isKuaFu()) return;
  the<GameData>().clearSwithInfo();
  the<Connection>().switchServer();
}

// Out of the game

/// Puts the character that was just played at the top of the account's list, which dates from the login.
static void rememberPlayed() {
  auto& game = the<GameData>();
  const auto& me = the<MainPlayData>();
  const std::string name = me.playerName.raw();
  const i64 home = game.getPayServer();
  std::erase_if(game.myServerList, [&](auto& role) { return role.id == home && role.player_name == name; });
  game.myServerList.insert(game.myServerList.begin(), {home, name, me.getAllLevel(), me.sex, me.job, i64(the<Clock>().wallTime())});
}
void LoginController::leaveGame() {
  auto& game = the<GameData>();
  ifUnanswered.stop();
  if (entered && the<MainPlayData>().playerId) rememberPlayed();
  if (entered) the<SdkUser>().roleOut();
  the<RedDotManager>().fini();
  the<WebUtil>().cancelLoginAndOrder();
  the<Connection>().disconnect();
  game.isInScene = game.autoLogin = entered = false;
  newRole.reset();  // the next login() brings the player's choice; without one, as on the way home from a cross server, nobody is new
  game.clearSwithInfo();
  game.setKuaFuServerID(0);
  the<ViewManager>().closeAllTopUI();  // before leaveScene(): windows may still act on the player's data as they close
  the<Game>().leaveScene();
  the<Game>().userInfoReset();  // otherwise reports would still name this player
}
void LoginController::relogin(const Ask::relogin&) {
  leaveGame();
  the<ViewManager>().open("LoginView");
}
void LoginController::returnToLogin() {
  the<SdkUser>().notifyBackBefore();
  the<GameData>().isRelogin = false;
  leaveGame();
  the<Game>().doBackLogin();
  the<ViewManager>().open("LoginView");
}
void LoginController::onBackLogin(const Ask::onBackLogin& q) {
  returnToLogin();
  if (!q.msg.empty()) the<TipController>().showTip(q.msg);
}
void LoginController::onBackToLogin(const Event::BackToLogin&) { returnToOwnServer("跨服连接已断开，为您返回本服"); }
/// The way from a cross server to the player's own leads through the login. The client goes it without the player, however long it takes:
/// otherwise a character that hunts unattended would wait at the login until the morning.
void LoginController::returnToOwnServer(const std::string& why) {
  returnToLogin();
  the<GameData>().autoLogin = true;
  connectAgain();
  ask(Ask::showMessage{.title = "提示", .text = why});
}
