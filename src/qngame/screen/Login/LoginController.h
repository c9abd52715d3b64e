#pragma once
#include "core/account/connection.h"
#include "core/account/webutil.h"
#include "core/ask/corequestions.h"
#include "qngame/screen/Login/messages.h"

namespace Event {
struct LoginRefused {
  std::string reason;
};
struct RoleNeeded {    // the account has no character on the chosen server: the player has to choose one
  std::string reason;  // why there can't be a character like the one that the player chose before; empty if there was none
};
struct RoleCreated {};  // the player has entered the game with the character that they have just chosen
}  // namespace Event

/// Why this server is closed; "" if it is open.
std::string whyClosed(const ServerInfo& server);
/// For a player whose chosen server is no longer in the list: says so, and shows another one.
void offerOtherServers();

/// Leads the player from the login into the game world, back into it after a lost connection, to cross servers, and out again.
class LoginController : public BaseController {
 public:
  LoginController();
  /// Checks the account, on devices without a platform that does this. Once it is checked, ServerListChange is sent.
  void requestLogin(const std::string& user);
  /// Connects to this server of the list. newRole: the character with which the player wants to begin, in case the account has none.
  void login(i64 serverId, std::optional<c2s::create_role> newRole = {});
  void returnToLogin();  // leaves the game world and opens LoginView
  void leaveCrossServer();
  bool getIsInScene() const;

 private:
  void auth_result(const s2c::auth_result& m);
  void role_needed(const s2c::role_needed& m);
  void enter_game_end(const s2c::enter_game_end&);
  void switch_ticket(const s2c::switch_ticket& m);

  void onDisconnect(const Event::DisconnectEvent&);
  void onFailed(const Event::ConnectionFailed&);
  void onLost(const Event::ConnectionLost&);
  void onAlive(const Event::ConnectionAlive&);
  void onGivenUp(const Event::ConnectionGivenUp&);
  void askWhetherToRetry(std::string why = {});  // why: why the server can't be reached, if that is known
  void connectAgain();
  void onBackToLogin(const Event::BackToLogin&);

  void onLoginSuccess(const Ask::onLoginSuccess&);
  void onBackLogin(const Ask::onBackLogin& q);
  void logInAnew(const Ask::requestLogin&);
  void relogin(const Ask::relogin&);
  void queryLeaveServer(const Ask::queryLeaveServer&) { leaveCrossServer(); }

  void onLoginFailed(const std::string& reason);
  void refreshServerList();
  void onServerList();
  void followServer(const ServerInfo* server);
  void leaveGame();
  void returnToOwnServer(const std::string& why);  // why: why the player can't stay on the cross server
  Timer ifUnanswered;                              // what the client does if the server doesn't answer in time
  std::string enteringAs;                          // the account that is entering the game
  std::optional<c2s::create_role> newRole;         // what login() was given
  bool isRoleSent = false;                         // whether the server has got newRole since the player was last in the game
  bool entered = false;                            // whether this account has come into the game since its login
};
