#pragma once
#include "core/run/controller.h"
#include "core/web/call.h"

/// The web calls that come before the game: the recommended server, the login steps, error reports.
class UpdateUtil : public Owner {
 public:
  UpdateUtil();

  static constexpr i64 MB_SIZE = 1048576;
  static constexpr i64 UPDATE_TIPS_SIZE = 10;  // megabytes: before it loads more than this, a phone without Wi-Fi asks the player
  enum LoginStep : i64 {
    LOGIN_STEP_OPEN = 1,
    LOGIN_STEP_UPDATE_URL = 10,
    LOGIN_STEP_UPDATE_VERSION = 20,
    LOGIN_STEP_UPDATE_DOWNLOAD = 30,
    LOGIN_STEP_UPDATE = 40
  };

  /// Asks which server to play on, and which version it has, until there is an answer that can be used.
  void requestUpdate(i64 serverId, std::function<void()> done);
  /// Like requestUpdate(), but for this server, even if the settings force another one.
  void requestServer(i64 serverId, std::function<void()> done);
  void uploadLoginStep(i64 step);
  void uploadError(const std::string& content);  // only until the game runs: from then on WebUtil sends errors, since it knows the player

 private:
  void askForServer(i64 serverId, const std::function<void()>& done);
  void onServer(const WebAnswer& answer, i64 serverId, const std::function<void()>& done);
  std::string takeServer(const WebAnswer& answer);
  void showRetryUI(std::function<void()> call, const std::string& code);
  std::string key() const;
  int requestTimes = 0;            // how often the request was repeated
  std::optional<bool> sendsSteps;  // whether login steps are sent; decided at the first one
  std::optional<Json> device;      // asked for at the first login step
  Timer retry;
  Requests requests;
};
