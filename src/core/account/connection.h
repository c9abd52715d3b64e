#pragma once
#include "core/net/message.h"
#include "core/run/game.h"
#include "platform/os/socket.h"

namespace c2s {
struct heart_beat {
  i64 seconds;  // for which the server may wait for the next sign of life
};
struct auth {  // who the player is. After auth_result the client sends enter_game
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
struct auth_result {  // 0: welcome, else why not. A client that another login replaces is told, too: it would connect again otherwise
  i64 code;
  Written reason;  // as the player reads it
  i64 role_id;
};
struct enter_game_end {};  // the server has sent all that there is to know
}  // namespace s2c

namespace Event {
struct DisconnectEvent {};  // a new connection is under way: nobody will answer what was asked on the old one
struct Welcomed {};  // the server has accepted the player: it will answer what is sent from now on, once it has told all that it knows
struct ConnectionFailed {};   // the server can't be reached
struct ConnectionLost {};     // the player is in the game world; the connection is being restored, and they should see that
struct ConnectionAlive {};    // the server has spoken again
struct ConnectionGivenUp {};  // 30 seconds after it began to reconnect, the player is still outside the game world
struct BackToLogin {};        // the player was on a cross server: the way back leads over the login
}  // namespace Event

/// The one connection to the game server: made, introduced, kept and restored.
class Connection : public Owner {
 public:
  Connection();
  void connect(const std::string& host, i64 port);
  void disconnect();
  bool isConnected() const { return socket->getConnected(); }
  bool isLost() const;          // whether the player is in the game world without a connection: it is restored soon
  void loginDoConnect();        // to the server that the player chose
  void welcome();               // the server has accepted the player: from now on all messages may be sent
  void askAgain();              // sends again what the last connection has left unanswered
  void switchServer();          // to where the ticket leads, or back to the login server
  void doReconnection();        // a new connection after a loss or for a switch
  void reconnection(bool now);  // for a player in the game world: the connection counts as lost. now: connects again at once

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
  std::vector<std::string> questions;             // asked since the server's last message in the game: sent again after a lost connection
  std::vector<std::pair<MsgId, Bytes>> toldAnew;  // what the server sends after a lost connection, held back until all of it is there
  bool lost = false, introducing = false, known = false;
};
