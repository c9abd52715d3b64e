#include "core/account/connection.h"

#include "core/account/webutil.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/run/process.h"
#include "core/sdk/sdkinfo.h"
#include "platform/os/device.h"
#include "platform/os/userdefaults.h"

static const Service<Dialler> dialler{Life::Process, 40, [](Run& process) {
                                        process.add<Dialler>().open = [](GameSocket::Report report) {
                                          return openTcpSocket(the<MainQueue>(), std::move(report));
                                        };
                                      }};
static const Service<Connection> service{Life::Run, 70};

constexpr double HEART_INTERVAL = 5, HEART_TIMEOUT = 30;

Connection::Connection() : socket(the<Dialler>().open([this](int code, std::string_view message) { onReport(code, message); })) {
  socket->setHeart(HEART_INTERVAL, HEART_TIMEOUT);
  the<Network>().transmit = [this](const MessageInfo& info, const Bytes& bytes) {
    const std::string message = codec::seal(info.id, bytes);
    // query_module_info needn't be repeated: the server sends all modules by itself when the player enters the game.
    const bool mayBeLost = (!welcomed || the<GameData>().isInScene) && info.name != "query_module_info";
    const bool mayBeRepeated = info.name.starts_with("query_") || info.name == "set_module_data";
    if (mayBeLost && mayBeRepeated) {
      std::erase(questions, message);
      questions.push_back(message);
    }
    if (welcomed || info.id == messageId<c2s::auth>() || info.id == messageId<c2s::switch_server>()) socket->send(message);
  };
  listen<&Connection::onBackground, &Connection::onForeground>();
  heart = every(HEART_INTERVAL, [this] { check(); });
}
bool Connection::isLost() const { return the<GameData>().isInScene && !isConnected(); }
/// The socket reports when a connection ends. Only this function notices a player who is in the game without any connection.
void Connection::check() {
  if (isLost()) reconnection(true);
}

void Connection::onReport(int code, std::string_view message) {
  switch (code) {
    case GameSocket::Arrived: return onMessage(message);
    case GameSocket::TimedOut: release_print("-连接超时======"); return onEnd();
    case GameSocket::ConnectEnded:
      release_print(text("-连接结果======%s %s", socket->getConnected() ? "true" : "false", message));
      if (!socket->getConnected()) return dispatch(Event::ConnectionFailed{});
      return the<GameData>().getSwithInfo() ? socketSwithServer() : socketConectServer();
    case GameSocket::Closed:
      if (!message.empty()) report("network", Error(std::string(message)));
      release_print(text("msg_id==9000 %s", the<GameData>().isInScene ? "true" : "false"));
      return onEnd();
  }
}
/// A connection that ends during the login is a failed attempt.
void Connection::onEnd() {
  const bool failed = introducing && !the<GameData>().isInScene;
  disconnect();
  if (failed) dispatch(Event::ConnectionFailed{});
}
void Connection::disconnect() {
  introducing = welcomed = false;
  toldAnew.clear();
  socket->disconnect();
}
/// Sends again what the last connection has left unanswered. Otherwise a window that was opened while there was no connection would stay
/// empty, as it asks only once for what it shows, and a changed setting would be lost.
void Connection::askAgain() {
  for (auto& question : questions) socket->send(question);
}
void Connection::onMessage(std::string_view message) {
  if (the<GameData>().isInScene) questions.clear();
  if (std::exchange(lost, false)) dispatch(Event::ConnectionAlive{});
  protect("network", [&] {
    const auto [id, bytes] = codec::unseal(message);
    take(id, bytes);
  });
}
/// After a lost connection the server sends all data again, in many messages. They are held back until the last one is here, and then
/// replace the old data at once. Otherwise the player would have no strength and no task for a moment, and windows would close or forget
/// what is chosen.
void Connection::take(MsgId id, std::string_view bytes) {
  const bool isToldAnew = welcomed && the<GameData>().isRelogin && id != messageId<s2c::auth_result>();
  if (isToldAnew && id != messageId<s2c::enter_game_end>()) {
    toldAnew.emplace_back(id, bytes);
    return;
  }
  if (isToldAnew) {
    the<Game>().userInfoReset();
    for (auto& [each, its] : std::exchange(toldAnew, {})) the<Network>().arrived(each, its);
    if (!welcomed) return;  // one of these messages has sent the player to another server: the entry into this one no longer counts
  }
  the<Network>().arrived(id, bytes);
}

void Connection::connect(const std::string& host, i64 port) {
  introducing = true;
  welcomed = false;
  socket->connect(host, port);
}
void Connection::welcome() {
  welcomed = true;
  dispatch(Event::Welcomed{});
}
void Connection::loginDoConnect() {
  auto& game = the<GameData>();
  disconnect();
  game.ip = game.serverInfo.ip;
  game.port = game.serverInfo.port;
  connect(game.ip, game.port);
  game.payServerId = game.serverInfo.sid;
  the<WebUtil>().uploadLoginStep(LOGIN_STEP_CONNECT_START);
  release_print(text("登录服务器======%s %s %s", game.ip, game.port, game.payServerId));
}
void Connection::socketConectServer() {
  auto& game = the<GameData>();
  the<WebUtil>().uploadLoginStep(LOGIN_STEP_CONNECT);
  game.serverId = game.curServerId;
  the<UserDefaults>().setInteger("lastServerId", game.serverId);
  protect("user defaults", [] { the<UserDefaults>().flush(); });  // an error, as on a full disk, must not keep the player out
  if (!the<Config>().hasBackEnd()) {
    if (!game.loginTime) game.loginTime = i64(the<Clock>().wallTime());
    return send<c2s::auth>("251", game.account, std::to_string(game.loginTime), "1", "1", 1, "1", "1", 1);
  }
  const auto& sdk = the<SdkInfo>();
  const c2s::auth m{.platform = sdk.channel(),
                    .account = game.account,
                    .login_time = std::to_string(game.loginTime),
                    .fcm = std::to_string(game.fcm),
                    .token = game.token,
                    .system = the<Device>().devOS(),
                    .model = asText(member(sdk.getDeviceInfo(), "model"), "1"),
                    .device = asText(member(sdk.getDeviceInfo(), "deviceId"), "1"),
                    .fcm_value = ask(Ask::getFcmValue{})};
  release_print(text("-连接服务器====== %s %s %s %s %s %s %s %s %s", messageId<c2s::auth>(), m.platform, m.account, m.login_time, m.fcm,
                     m.system, m.model, m.device, m.fcm_value));
  the<Network>().send(messageInfo<c2s::auth>, &m);
}
void Connection::socketSwithServer() {
  const auto ticket = *the<GameData>().getSwithInfo();
  send<c2s::switch_server>(the<GameData>().account, ticket.time, ticket.flag, ticket.server_id, ticket.role_id, ticket.cross_args);
}
void Connection::switchServer() {
  disconnect();
  doReconnection();
}

void Connection::doReconnection() {
  constexpr double patience = 30;
  auto& game = the<GameData>();
  game.isRelogin = true;
  if (game.isInScene) game.autoLogin = true;
  if (const auto& ticket = game.getSwithInfo()) {
    log_debug(text("%s %s", ticket->host, ticket->port));
    connect(ticket->host, ticket->port);
  } else {
    loginDoConnect();
  }
  watchdog = after(patience, [] {
    if (!the<GameData>().isInScene) dispatch(Event::ConnectionGivenUp{});
  });
  dispatch(Event::DisconnectEvent{});
}
void Connection::reconnection(bool now) {
  auto& game = the<GameData>();
  if (!game.isInScene) return;
  if (game.isKuaFu()) {  // back to the login, since the client can't connect to a cross server again by itself
    game.isRelogin = true;
    disconnect();
    watchdog.stop();
    return dispatch(Event::BackToLogin{});
  }
  if (now) doReconnection();
  game.clearSwithInfo();
  lost = true;
  dispatch(Event::ConnectionLost{});
}

void Connection::onBackground(const Event::EnterBackground&) { send<c2s::heart_beat>(60); }
void Connection::onForeground(const Event::EnterForeground& e) {
  constexpr double forgotten = 60;
  send<c2s::heart_beat>(10);
  if (e.away > forgotten) reconnection(true);
}
