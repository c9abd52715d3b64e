#pragma once
#include "core/net/message.h"
#include "core/run/game.h"
#include "platform/os/socket.h"

namespace c2s {
struct heart_beat {
  i64 seconds;  // that the server may wait for the next sign of life
};
struct auth {  // who the player is; behind auth_result he says enter_game
  std::string platform, account, login_time, fcm, token;
  i64 system;
  std::string model, device;
  i64 fcm_value;
};
struct switch_server {
  std::string account;
  i64 time;
  std::string flag;
  i64 server_id, role_id;
  std::string cross_args;
};
}  // namespace c2s
namespace s2c {
struct auth_result {  // 0: welcome, else why not; also to whom somebody else's login ends the game, or his client would come back
  i64 code;
  Written reason;  // as the player reads it
  i64 role_id;
};
struct enter_game_end {};  // the server has told all that there is to know
}  // namespace s2c

namespace Event {
struct DisconnectEvent {};    // a new connection is under way: what counted on the old one starts over
struct Welcomed {};           // the server knows the player: it answers what is sent from here on, once it has told him all
struct ConnectionFailed {};   // the server can't be reached
struct ConnectionLost {};     // in the game world: it is being restored, show it
struct ConnectionAlive {};    // the server has spoken again
struct ConnectionGivenUp {};  // 30 seconds later the player is still outside the game world
struct BackToLogin {};        // the way back into the game leads over the login
}  // namespace Event

/// The one connection to the game server: made, introduced, kept and restored.
class Connection : public Owner {
 public:
  Connection();
  void connect(const std::string& host, i64 port);
  void disconnect();
  bool isConnected() const { return socket->getConnected(); }
  bool isLost() const;          // under a player in the game world: it is restored soon
  void loginDoConnect();        // to the server that the player chose
  void welcome();               // the server knows who speaks: from here on everything may be said
  void askAgain();              // what the last line has left without an answer
  void switchServer();          // to where the ticket leads, or back to the login server
  void doReconnection();        // a new connection after a loss or for a switch
  void reconnection(bool now);  // in the game world: the connection counts as lost

 private:
  void onReport(int code, std::string_view message);
  void onMessage(std::string_view message);
  void take(MsgId id, std::string_view bytes);
  void socketConectServer();
  void socketSwithServer();
  void onBackground(const Event::EnterBackground&);
  void onForeground(const Event::EnterForeground& e);
  void check();
  void onEnd();
  std::unique_ptr<GameSocket> socket;
  Timer watchdog, heart;
  std::vector<std::string> questions;             // since the server last spoke in the game
  std::vector<std::pair<MsgId, Bytes>> toldAnew;  // after a lost line, until that is all
  bool lost = false, introducing = false, known = false;
};
