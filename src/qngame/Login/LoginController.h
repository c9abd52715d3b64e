#pragma once
#include "core/connection.h"
#include "core/web/asks.h"
#include "qngame/Login/messages.h"

namespace Event {
struct LoginRefused {
  std::string reason;
};
struct ServerListChange {};  // the account is checked, and GameData knows the servers
}  // namespace Event

/// From the checked account into the game world.
class LoginController : public BaseController {
 public:
  LoginController();
  void requestLogin(const std::string& user);  // where no platform logs the player in; ServerListChange follows
  void login(i64 serverId);                    // to a server of the list
  bool getIsInScene() const;
  std::string getServerName() const;
  void backLogin() override;

 private:
  void auth_result(const s2c::auth_result& m);
  void enter_game_end(const s2c::enter_game_end&);
  void onBackToLogin(const Event::BackToLogin&);
  void onLoginSuccess(const Ask::onLoginSuccess&);
  void onBackLogin(const Ask::onBackLogin& q);
  bool entered = false;  // since the account logged in
};
