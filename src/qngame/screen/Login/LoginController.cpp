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
  receive<&LoginController::auth_result, &LoginController::enter_game_end, &LoginController::switch_ticket>();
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
void LoginController::onLoginSuccess(const Ask::onLoginSuccess&) {
  const bool isAnother = the<Connection>().isConnected() && enteredAs != the<GameData>().account;
  if (isAnother) relogin({});  // the player has logged in with another account while this one was entering the game
  the<WebUtil>().requestServerList(guard([] { dispatch(Event::ServerListChange{}); }));
}
void LoginController::login(i64 serverId) {
  constexpr double patience = 35;  // seconds; a lost connection is noticed earlier, so this much time is only for busy servers
  auto& game = the<GameData>();
  const auto server = game.serverList.find(serverId);
  if (server != game.serverList.end()) game.serverInfo = server->second;  // if the server isn't in the list, the recommended one stays
  if (game.serverInfo.ip.empty()) return the<TipController>().showTip("请选择服务器");
  game.curServerId = game.serverInfo.sid;
  the<TipController>().showWaitView(patience, "正在进入游戏...");
  enteredAs = game.account;
  the<Connection>().loginDoConnect();
  again = after(patience, [this] {  // a busy server may keep the connection without an answer, and still let the player in
    dispatch(Event::LoginRefused{unreachable});
    lookForServer();
  });
}
void LoginController::auth_result(const s2c::auth_result& m) {
  if (m.code == LOGIN_EXPIRED) SdkUser::forgetAccount();
  if (m.code) return refuse(m.reason.toText());
  the<Connection>().welcome();
  // after a lost connection, the old data stays until the server has sent it again
  if (!the<GameData>().isRelogin) the<Game>().userInfoReset();
  send<c2s::enter_game>(m.role_id);
}
void LoginController::enter_game_end(const s2c::enter_game_end&) {
  auto& game = the<GameData>();
  const bool first = !std::exchange(entered, true);
  game.isInScene = true;
  game.isRelogin = game.autoLogin = false;
  game.clearSwithInfo();
  onAlive({});
  the<TipController>().closeWaitView();
  the<ViewManager>().close("LoginView");
  if (first) dispatch(Event::GAME_START{});
  if (!first) {
    the<Connection>().askAgain();
    the<Game>().reconnect();
  }
  dispatch(Event::LoginFinish{});
  dispatch(Event::EnterGameScene{});
  dispatch(Event::EnterGameEnd{});
  if (first) dispatch(Event::FirstEnterGameEnd{});
}
void LoginController::refuse(const std::string& reason) {
  again.stop();
  the<TipController>().closeWaitView();
  if (the<GameData>().getSwithInfo()) return leadHome(reason);  // a cross server has refused the player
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
/// Asks the back-end about the server, which may have moved or been closed for maintenance since the login.
void LoginController::lookForServer() {
  if (the<Config>().hasBackEnd()) the<WebUtil>().refreshServerList(guard([this] { onServerFound(); }));
}
/// The servers are known again. If the player has just pressed the button to enter, says whether the chosen server is gone or closed.
/// During an automatic login, follows the server to its new address; if it is gone or closed, the open question says so.
void LoginController::onServerFound() {
  auto& game = the<GameData>();
  if (game.isInScene) return;
  const auto now = game.serverList.find(game.curServerId);
  const bool isGone = now == game.serverList.end();
  const std::string why = isGone ? "该服务器已合服或关闭" : whyClosed(now->second);
  if (!game.autoLogin) {
    if (isGone) dispatch(Event::ServerListChange{});
    if (!why.empty()) dispatch(Event::LoginRefused{isGone ? why + "，请重新选择" : why});
    return;
  }
  if (!isGone) {
    const bool moved = std::tie(now->second.ip, now->second.port) != std::tie(game.serverInfo.ip, game.serverInfo.port);
    game.serverInfo = now->second;
    if (moved && why.empty()) return tryAgain();
  }
  if (why.empty() || !the<ViewManager>().isOpened("QuestionView")) return;  // the player may have answered since
  the<ViewManager>().close("QuestionView");
  askForTheLine(why);
}

// The connection is lost, and restored

void LoginController::onDisconnect(const Event::DisconnectEvent&) {
  the<GameData>().isInScene = false;
  the<Game>().disconnect();
}
void LoginController::onFailed(const Event::ConnectionFailed&) {
  constexpr double pause = 3;
  if (!the<GameData>().autoLogin) {
    refuse(unreachable);
    return lookForServer();
  }
  onLost({});
  again = after(pause, [] {
    the<GameData>().clearSwithInfo();  // if a cross server can't be reached, the player goes back to their own server
    the<Connection>().loginDoConnect();
  });
}
void LoginController::onLost(const Event::ConnectionLost&) { the<TipController>().showAutoConnectView(); }
void LoginController::onAlive(const Event::ConnectionAlive&) {
  again.stop();
  the<TipController>().closeAutoConnectView();
  the<DownloadExtLogic>().lineIsBack();
}
void LoginController::onGivenUp(const Event::ConnectionGivenUp&) {
  constexpr double pause = 5, patience = 30;
  auto& game = the<GameData>();
  if (!game.autoLogin) return;  // the player has gone back to the login since
  if (game.getSwithInfo()) {    // if a cross server doesn't answer, the player goes back to their own server, too
    game.clearSwithInfo();
    return tryAgain();
  }
  the<Connection>().disconnect();  // stops trying to connect: the player decides now
  the<TipController>().closeAutoConnectView();
  the<ViewManager>().close("QuestionView");  // another question may be open, which would hide this one
  askForTheLine();
  lookForServer();
  again = every(pause, [this, asked = 0.0]() mutable {
    asked += pause;
    if (asked >= patience) return tryAgain();                           // the player is away, and a hunt waits for the connection
    if (!the<ViewManager>().isOpened("QuestionView")) askForTheLine();  // the question was closed without an answer
  });
}
void LoginController::tryAgain() {
  again.stop();
  the<ViewManager>().close("QuestionView");
  onLost({});
  the<Connection>().doReconnection();
}
void LoginController::askForTheLine(std::string why) {
  if (why.empty()) why = whyClosed(the<GameData>().serverInfo);
  the<TipController>().showConfirm({.text = why.empty() ? "无法连接服务器，是否继续尝试？" : text("%s<br/>是否继续尝试？", why),
                                    .onFirst = guard([this] { tryAgain(); }),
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
  again.stop();
  if (entered && the<MainPlayData>().playerId) rememberPlayed();
  if (entered) the<SdkUser>().roleOut();
  the<RedDotManager>().fini();
  the<WebUtil>().forget();
  the<Connection>().disconnect();
  game.isInScene = game.autoLogin = entered = false;
  game.clearSwithInfo();
  game.setKuaFuServerID(0);
  the<ViewManager>().closeAllTopUI();  // comes first: windows may act on the player's data as they close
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
void LoginController::onBackToLogin(const Event::BackToLogin&) { leadHome("跨服连接已断开，为您返回本服"); }
/// Goes through the login without the player, however long it takes. Otherwise a character that hunts unattended would wait there until the
/// morning.
void LoginController::leadHome(const std::string& why) {
  returnToLogin();
  the<GameData>().autoLogin = true;
  tryAgain();
  ask(Ask::showMessage{.title = "提示", .text = why});
}
