/*
 * Leads from a checked account to the game world and back to the login window. A successful
 * account login fetches the server list, login() picks a server and connects, auth_result answers
 * with enter_game, and enter_game_end marks the player as in the scene and announces it. Both ways
 * back, by question and by event, end in backLogin().
 */
#include "qngame/Login/LoginController.h"

#include "core/gamedata.h"
#include "core/gates.h"
#include "core/sdk/sdkinfo.h"
#include "core/view.h"
#include "core/web/webutil.h"
#include "qngame/services/Events.h"

static const Module<LoginController> module{5};

LoginController::LoginController() {
  receive<&LoginController::auth_result, &LoginController::enter_game_end>();
  listen<&LoginController::onBackToLogin>();
  replies<&LoginController::onLoginSuccess, &LoginController::onBackLogin>(this);
}
bool LoginController::getIsInScene() const { return the<GameData>().isInScene; }
std::string LoginController::getServerName() const { return the<GameData>().serverInfo.name; }

void LoginController::requestLogin(const std::string& user) {
  the<SdkInfo>().userId = user;
  the<WebUtil>().requestLogin();
}
void LoginController::onLoginSuccess(const Ask::onLoginSuccess&) {
  the<WebUtil>().requestServerList(guard([] { dispatch(Event::ServerListChange{}); }));
}
void LoginController::onBackLogin(const Ask::onBackLogin& q) {
  if (!q.msg.empty()) ask(Ask::showTip{q.msg});
  backLogin();
}

void LoginController::login(i64 serverId) {
  auto& game = the<GameData>();
  const auto server = game.serverList.find(serverId);
  if (server != game.serverList.end()) game.serverInfo = server->second;  // else the one that was recommended
  // Reached with an empty address when the id is unknown and no server was set before; then no
  // connection is tried.
  if (game.serverInfo.ip.empty()) return ask(Ask::showTip{"请选择服务器"});
  game.curServerId = game.serverInfo.sid;
  the<Connection>().loginDoConnect();
}
void LoginController::auth_result(const s2c::auth_result& m) {
  // Any code but 0 is a refusal, and the connection is closed before the listeners hear the
  // reason.
  if (m.code) {
    the<Connection>().disconnect();
    return dispatch(Event::LoginRefused{m.reason});
  }
  send<c2s::enter_game>(m.role_id);
}
void LoginController::enter_game_end(const s2c::enter_game_end&) {
  auto& game = the<GameData>();
  // Tells the first entry since the login window from a later one, such as after a reconnect;
  // GAME_START and FirstEnterGameEnd go out on the first alone.
  const bool first = !std::exchange(entered, true);
  // The flags are set before the events below, so listeners already find the player in the scene.
  game.isInScene = true;
  game.isRelogin = game.autoLogin = false;
  the<ViewManager>().close("LoginView");
  if (first) dispatch(Event::GAME_START{});
  dispatch(Event::LoginFinish{});
  dispatch(Event::EnterGameScene{});
  dispatch(Event::EnterGameEnd{});
  if (first) dispatch(Event::FirstEnterGameEnd{});
}
void LoginController::backLogin() {
  // Clearing entered makes the next entry count as a first one again.
  the<GameData>().isInScene = entered = false;
  the<Connection>().disconnect();
  the<ViewManager>().open("LoginView");
}
void LoginController::onBackToLogin(const Event::BackToLogin&) { backLogin(); }
