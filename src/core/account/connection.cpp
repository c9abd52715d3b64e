#include "core/account/connection.h"

#include "core/account/webutil.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/run/process.h"
#include "core/sdk/sdkinfo.h"
#include "platform/os/device.h"
#include "platform/os/userdefaults.h"

// The numbers 40 and 70 are places in the order in which services are created, the lowest first.
static const Service<Dialler> dialler{Life::Process, 40, [](Run& process) {
                                        process.add<Dialler>().open = [](GameSocket::Report report) {
                                          return openTcpSocket(the<MainQueue>(), std::move(report));
                                        };
                                      }};
static const Service<Connection> service{Life::Run, 70};

constexpr double HEART_INTERVAL = 5, HEART_TIMEOUT = 30;
constexpr bool atOnce = true;  // for reconnection()
// Seconds for which the server waits for the client's next message. In the background the client sends none.
constexpr i64 patienceInGame = 10, patienceInBackground = 60;

/// Whether a message may be sent a second time, after a lost connection. query_module_info needn't be: the server sends all modules by
/// itself when the player enters the game.
static bool mayBeRepeated(std::string_view name) {
  if (name == "query_module_info") return false;
  return name.starts_with("query_") || name == "set_module_data";
}
Connection::Connection() : socket(the<Dialler>().open([this](int code, std::string_view message) { onReport(code, message); })) {
  socket->setHeart(HEART_INTERVAL, HEART_TIMEOUT);
  the<Network>().transmit = [this](const MessageInfo& info, const Bytes& bytes) {
    const std::string message = codec::seal(info.id, bytes);
    if (mayBeRepeated(info.name)) keepQuestion(message);
    const MsgId ofLogin[] = {messageId<c2s::auth>(), messageId<c2s::create_role>(), messageId<c2s::switch_server>()};
    const bool isLogin = std::ranges::count(ofLogin, info.id);
    if (welcomed || isLogin) socket->send(message);
  };
  listen<&Connection::onBackground, &Connection::onForeground>();
  checking = every(HEART_INTERVAL, [this] { check(); });
}
/// Keeps a question, so that askAgain() can send it once the player is back in the game after a lost connection.
void Connection::keepQuestion(const std::string& question) {
  std::erase_if(questions, [&](auto& earlier) { return earlier.message == question; });
  const bool isEntering = welcomed && !the<GameData>().isInScene;
  if (isEntering) return;  // the new connection gets it at once, and must not get it a second time
  questions.push_back({question, the<Clock>().now()});
}
bool Connection::isLost() const { return the<GameData>().isInScene && !isConnected(); }
/// When a connection breaks in the game world, onEnd() only closes it. This function, which runs every few seconds, then opens a new one.
void Connection::check() {
  if (isLost()) reconnection(atOnce);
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
      release_print(text("msg_id==9000 %s", the<GameData>().isInScene ? "true" : "false"));  // 9000 is Closed
      return onEnd();
  }
}
/// A connection that ends during the login is a failed attempt.
void Connection::onEnd() {
  const bool failed = isOpened && !the<GameData>().isInScene;
  disconnect();
  if (failed) dispatch(Event::ConnectionFailed{});
}
void Connection::disconnect() {
  isOpened = welcomed = false;
  heldBack.clear();
  socket->disconnect();
}
/// Sends again what the last connection has left unanswered. Otherwise a window that was opened while there was no connection would stay
/// empty, as it asks only once for what it shows, and a changed setting would be lost.
void Connection::askAgain() {
  for (auto& question : questions) {
    socket->send(question.message);
    question.sent = the<Clock>().now();  // the new connection may be lost, too, before the answer is here
  }
}
void Connection::onMessage(std::string_view message) {
  // In the game, a message proves that the server has answered the questions that were sent some time before. Later ones may still be on
  // their way. While the player enters the game again, the questions from the lost connection are still open: askAgain() will repeat them.
  constexpr double longestWay = 2;  // seconds to a distant server and back
  const double answered = the<Clock>().now() - longestWay;
  if (the<GameData>().isInScene) std::erase_if(questions, [&](auto& question) { return question.sent < answered; });
  const bool wasLost = std::exchange(lost, false);
  if (wasLost) dispatch(Event::ConnectionAlive{});
  protect("network", [&] {
    const auto [id, bytes] = codec::unseal(message);
    take(id, bytes);
  });
}
/// After a lost connection the server sends all data again, in many messages. They are held back until the last one is here, and then
/// replace the old data at once. Otherwise the player would have no strength and no task for a moment, and windows would close or forget
/// what is chosen.
void Connection::take(MsgId id, std::string_view bytes) {
  const bool isSentAgain = welcomed && the<GameData>().isRelogin && id != messageId<s2c::auth_result>();
  if (isSentAgain && id != messageId<s2c::enter_game_end>()) {
    heldBack.emplace_back(id, bytes);
    return;
  }
  if (isSentAgain) {
    the<Game>().userInfoReset();
    for (auto& [earlierId, earlierBytes] : std::exchange(heldBack, {})) the<Network>().arrived(earlierId, earlierBytes);
    if (!welcomed) return;  // one of these messages has sent the player to another server: the entry into this one no longer counts
  }
  the<Network>().arrived(id, bytes);
}

void Connection::connect(const std::string& host, i64 port) {
  isOpened = true;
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
/// Logs the player in. The connection to the server is open already.
void Connection::socketConectServer() {
  auto& game = the<GameData>();
  the<WebUtil>().uploadLoginStep(LOGIN_STEP_CONNECT);
  game.serverId = game.curServerId;
  the<UserDefaults>().setInteger("lastServerId", game.serverId);
  protect("user defaults", [] { the<UserDefaults>().flush(); });  // an error, as on a full disk, must not keep the player out
  // Without a back-end, only the account and the time are known. All else is the same for everybody.
  if (!the<Config>().hasBackEnd()) {
    if (!game.loginTime) game.loginTime = i64(the<Clock>().wallTime());
    const c2s::auth m{.platform = "251",
                      .account = game.account,
                      .login_time = std::to_string(game.loginTime),
                      .fcm = "1",
                      .token = "1",
                      .system = 1,
                      .model = "1",
                      .device = "1",
                      .fcm_value = 1};
    return the<Network>().send(messageInfo<c2s::auth>, &m);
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
  if (const auto& ticket = game.getSwithInfo()) {  // the last server has sent the player on to another one
    log_debug(text("%s %s", ticket->host, ticket->port));
    connect(ticket->host, ticket->port);
  } else {
    loginDoConnect();
  }
  watchdog = after(patience, [] {
    if (!the<GameData>().isInScene) dispatch(Event::ConnectionGivenUp{});
  });
  dispatch(Event::DisconnectEvent{});  // what was sent on the old connection gets no answer any more
}
/// Notes that the connection is lost, if the player is in the game world, and announces it. Connects again only if `now`: otherwise check()
/// does so once the old connection has ended.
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
  game.clearSwithInfo();  // a ticket is good for one entry
  lost = true;
  dispatch(Event::ConnectionLost{});
}

void Connection::reportArrival() { send<c2s::heart_beat>(patienceInGame); }
void Connection::onBackground(const Event::EnterBackground&) { send<c2s::heart_beat>(patienceInBackground); }
void Connection::onForeground(const Event::EnterForeground& e) {
  send<c2s::heart_beat>(patienceInGame);  // from now on the server waits less long for the next message
  const bool hasServerGivenUp = e.away > double(patienceInBackground);
  if (hasServerGivenUp) reconnection(atOnce);
}
