#pragma once
#include "core/connection.h"
#include "qngame/Login/messages.h"

namespace Event {
struct LoginRefused {
  std::string reason;
};
}  // namespace Event

/// From the checked account into the game world.
class LoginController : public BaseController {
 public:
  LoginController();
  void login(i64 serverId);  // to a server of the list
  bool getIsInScene() const;
  std::string getServerName() const;
  void backLogin() override;

 private:
  void auth_result(const s2c::auth_result& m);
  void enter_game_end(const s2c::enter_game_end&);
  void onBackToLogin(const Event::BackToLogin&);
  bool entered = false;  // since the account logged in
};
