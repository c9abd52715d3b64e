#pragma once
#include "core/net/message.h"
#include "core/run/game.h"
#include "platform/os/socket.h"

namespace c2s {
struct heart_beat {  // also sent once the client has received enter_game_end: the player has arrived in the game
  i64 seconds;       // how long the server may wait for the next message before the connection counts as lost
};
struct auth {  // says who the player is. The client sends enter_game once it has received auth_result
  std::string platform, account, login_time, fcm, token;
  i64 system;
  std::string model, device;
  i64 fcm_value;
};
struct create_role {  // makes the account's character, or another one in its place. Only sent in answer to role_needed
  i64 job, sex;
  std::string name;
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
/// Code 0 welcomes the player, any other refuses them. Also sent to a client that another login replaces, which would otherwise connect
/// again.
struct auth_result {
  i64 code;
  Written reason;  // shown to the player
  i64 role_id;
};
/// Comes in place of auth_result if the account has no character yet. The client then lets the player choose one, logs in anew, and answers
/// this message by create_role. That leads to auth_result, or once more to this message, with the reason why there can't be such a
/// character. A server that makes characters by itself needs neither of the two messages: it answers auth by auth_result.
/// The connection may break before the player has arrived in the game with the new character. Then they may choose another one, so the
/// server should send this message until it has received a heart_beat from the game.
struct role_needed {
  Written reason;  // shown to the player; empty the first time
};
struct enter_game_end {};  // comes after all data of the player
}  // namespace s2c

namespace Event {
/// A new connection begins. What was sent on the old one gets no answer any more; askAgain() repeats the questions among it.
struct DisconnectEvent {};
/// The server has accepted the player. It will answer all messages from now on, once it has sent the player's data.
struct Welcomed {};
struct ConnectionFailed {};  // the server can't be reached
struct ConnectionLost {};    // the connection has broken in the game world. The client connects again by itself; the player should see that
struct ConnectionAlive {};   // the server answers again
struct ConnectionGivenUp {};  // the player is still outside the game world 30 seconds after reconnecting began
/// The connection to a cross server, where players of several servers meet, is lost. The way back to the player's own server leads over the
/// login.
struct BackToLogin {};
}  // namespace Event

/// The one connection to the game server. It logs the player in, and is restored after a loss.
class Connection : public Owner {
 public:
  Connection();
  void connect(const std::string& host, i64 port);
  void disconnect();
  bool isConnected() const { return socket->getConnected(); }
  bool isLost() const;          // whether the player is in the game world without a connection, which is restored soon
  void loginDoConnect();        // connects to the server that the player chose
  void welcome();               // the server has accepted the player: from now on all messages may be sent
  void reportArrival();         // the player has come into the game
  void askAgain();              // sends again what the last connection has left unanswered
  void switchServer();          // connects to the server that GameData's ticket names, or back to the player's own
  void doReconnection();        // connects anew, after a loss or to another server
  void reconnection(bool now);  // treats the connection as lost, if the player is in the game world. now: whether to connect again at once

 private:
  void onReport(int code, std::string_view message);
  void onMessage(std::string_view message);
  void take(MsgId id, std::string_view bytes);
  void socketConectServer();  // logs in on the new connection
  void socketSwithServer();   // enters by the ticket for another server
  void onBackground(const Event::EnterBackground&);
  void onForeground(const Event::EnterForeground& e);
  void keepQuestion(const std::string& question);
  void check();
  void onEnd();
  std::unique_ptr<GameSocket> socket;
  Timer watchdog;  // ends the attempt to connect again if it takes too long
  Timer checking;  // runs check()
  struct Question {
    std::string message;
    double sent;  // when, by the Clock
  };
  std::vector<Question> questions;                // those that may still be unanswered; repeated after a lost connection
  std::vector<std::pair<MsgId, Bytes>> heldBack;  // what the server sends after a lost connection, until all of it is there
  bool lost = false;                              // since ConnectionLost, until the server's next message
  bool isOpened = false;                          // from connect() to disconnect()
  bool welcomed = false;                          // whether the server has accepted the player on this connection
};
