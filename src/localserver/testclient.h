#pragma once
#include "core/data/config.h"
#include "core/run/process.h"
#include "core/ui/view.h"
#include "localserver/localsocket.h"
#include "localserver/temporaryfolder.h"
#include "platform/os/device.h"

/// A client without a screen. Its clock moves by step() alone, its server runs beside it, and widgets are found by view and name.
/// Everything else is what the real program runs.
///
/// It begins on Monday, 28 December 2026, at nine, on the server's tenth day. getServer().calendar changes that:
///   calendar.openDay = 1;                  before the login: the server's first day
///   calendar.set(20261224'200000);         before the login: any hour; afterwards only a later one
///   ++calendar.openDay, calendar.ahead += Time::day, getServer().sendCalendar();     the next day
class TestClient {
 public:
  explicit TestClient(Device::Platform platform = Device::Linux);
  ~TestClient();
  void step(double seconds);                 // in frames of 0.05
  void bringArt();                           // takes the pictures that the installed client has fetched, if there are any
  void restart();                            // begins the whole run anew, as after an update
  void login(i64 job = 1, i64 level = 100);  // into the game world, with the local server's ready character
  GameServer& getServer() { return *gameServer; }
  Session& session();                      // the server's end of the connection; throws before the login
  LocalSocket& line() { return *socket; }  // the connection to the server
  /// Delivers a message as if the server had sent it: server(s2c::rumor{...});
  template <class M> void server(const M& m) { the<Network>().arrived(messageId<M>(), codec::encode(m)); }
  /// Takes out the messages of this kind that the client has sent since the last call, and returns them.
  template <class M> std::vector<M> sent() {
    std::vector<M> all;
    std::erase_if(outbox, [&](auto& m) {
      if (m.first->id != messageId<M>()) return false;
      all.push_back(codec::decode<M>(m.second));
      return true;
    });
    return all;
  }
  using Sent = std::vector<std::pair<const MessageInfo*, Bytes>>;
  Sent takeSent() { return std::exchange(outbox, {}); }  // everything that the client has sent since the last call
  Widget& widget(std::string_view view, std::string_view path);
  std::string text(std::string_view view, std::string_view path) { return widget(view, path).text; }
  List effects(std::string_view view, std::string_view path);  // the ids of the effects that play on the widget
  void click(std::string_view view, std::string_view path);
  std::vector<std::string>& errors() { return the<ErrorLog>().reports; }

 private:
  void begin();
  TemporaryFolder writable;
  std::unique_ptr<GameServer> gameServer;  // outlives the client's end of the connection
  Run process;
  LocalSocket* socket = nullptr;
  Sent outbox;
};
