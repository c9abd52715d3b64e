#pragma once
#include "core/account/connection.h"
#include "core/account/webutil.h"
#include "core/ask/asks.h"
#include "qngame/screen/Login/messages.h"

namespace Event {
struct LoginRefused {
  std::string reason;
};
}  // namespace Event

/// Why nobody may enter this server; "" if it is open.
std::string whyClosed(const ServerInfo& server);

/// From the checked account into the game world, back into it after a loss, to cross servers, and out again.
class LoginController : public BaseController {
 public:
  LoginController();
  void requestLogin(const std::string& user);  // where no platform logs the player in; ServerListChange follows
  void login(i64 serverId);                    // to a server of the list
  void returnToLogin();                        // the player leaves the game world: LoginView opens
  void leaveCrossServer();
  bool getIsInScene() const;

 private:
  void auth_result(const s2c::auth_result& m);
  void enter_game_end(const s2c::enter_game_end&);
  void switch_ticket(const s2c::switch_ticket& m);

  void onDisconnect(const Event::DisconnectEvent&);
  void onFailed(const Event::ConnectionFailed&);
  void onLost(const Event::ConnectionLost&);
  void onAlive(const Event::ConnectionAlive&);
  void onGivenUp(const Event::ConnectionGivenUp&);
  void askForTheLine(std::string why = {});
  void tryAgain();
  void onBackToLogin(const Event::BackToLogin&);

  void onLoginSuccess(const Ask::onLoginSuccess&);
  void onBackLogin(const Ask::onBackLogin& q);
  void logInAnew(const Ask::requestLogin&);
  void relogin(const Ask::relogin&);
  void queryLeaveServer(const Ask::queryLeaveServer&) { leaveCrossServer(); }

  void refuse(const std::string& reason);
  void lookForServer();
  void onServerFound();
  void leaveGame();
  void leadHome(const std::string& why);  // from a cross server
  Timer again;
  std::string enteredAs;  // the account that is on its way into the game
  bool entered = false;   // whether this account has come into the game since its login
};
