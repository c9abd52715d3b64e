#pragma once
#include "core/run/controller.h"
#include "core/web/call.h"

/// The web calls that come before the game: the recommended server, the login steps, error reports.
class UpdateUtil : public Owner {
 public:
  UpdateUtil();

  static constexpr i64 MB_SIZE = 1048576;
  static constexpr i64 UPDATE_TIPS_SIZE = 10;  // megabytes; from here on a phone without Wi-Fi is asked first
  enum LoginStep : i64 {
    LOGIN_STEP_OPEN = 1,
    LOGIN_STEP_UPDATE_URL = 10,
    LOGIN_STEP_UPDATE_VERSION = 20,
    LOGIN_STEP_UPDATE_DOWNLOAD = 30,
    LOGIN_STEP_UPDATE = 40
  };

  /// The server to play on, for the update that it may need; asks until one is known.
  void requestUpdate(i64 serverId, std::function<void()> done);
  void requestServer(i64 serverId, std::function<void()> done);  // the same without a look at updates
  void uploadLoginStep(i64 step);
  void uploadError(const std::string& content);  // until the game runs: then it says whose it is

 private:
  void send(i64 serverId, const std::function<void()>& done);
  std::string takeServer(const WebAnswer& answer);
  void showRetryUI(std::function<void()> call, const std::string& code);
  std::string key() const;
  int requestTimes = 0;
  std::optional<bool> sendsSteps;
  std::optional<Json> device;
  Timer retry;
  Requests requests;
};
