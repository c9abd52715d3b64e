#pragma once
#include "core/account/sdkuser.h"
#include "core/run/controller.h"
#include "core/web/call.h"

/// The steps of the login that the back-end counts. Those of the update come before them.
enum LoginStep : i64 {
  LOGIN_STEP_SDK_LOGIN = 50,
  LOGIN_STEP_WEB_LOGIN = 60,
  LOGIN_STEP_SERVER = 70,
  LOGIN_STEP_CONNECT_START = 80,
  LOGIN_STEP_CONNECT = 90,
};
/// Codes that the player sees in brackets when an answer can't be used.
enum WebError : i64 { WEB_LOGIN2 = 102, WEB_LOGIN3 = 103, WEB_SERVER2 = 202, WEB_GOODS2 = 302, WEB_GOODS3 = 303 };

namespace Event {
struct ServerListChange {};  // GameData has another list of servers, or they must be shown anew
}  // namespace Event

/// The calls to the web back-end once the game runs. Their answers are kept in GameData.
class WebUtil : public Owner {
 public:
  WebUtil();
  static constexpr double patience = 20;  // seconds for which the player may have to wait until a call counts as failed
  std::optional<i64> requestTimes;        // attempts used, of the three that all calls share; unset: a failed call isn't repeated

  void cancelLoginAndOrder();  // the player leaves: nobody else may get the answers to these
  void requestLogin();         // turns the platform's login into a game account
  void requestServerList(std::function<void()> callback);
  /// Like requestServerList(), but shows the player nothing, and calls back only if the list arrives.
  void refreshServerList(std::function<void()> callback);
  void requestUpdateLogin(i64 serverId, std::function<void()> callback);  // asks for this server's address; 0: the recommended server's
  void requestPayGold(const RechargeGoods& goods);                        // places an order, then starts the platform's payment
  void requestLoginNotice(std::function<void(const Json&)> callback);
  void uploadVoice(const std::string& filePath, std::function<void(bool)> callback, const std::string& fileName);
  void uploadLoginStep(i64 step);
  void uploadError(const std::string& content);

 private:
  void onPlatformLogin(const Event::PlatformLogin& e);
  using Again = std::function<void()>;  // makes the same call once more
  void post(Requests& of, std::string_view url, Url::Fields fields, Logged logged, std::function<void(const WebAnswer&)> answered,
            double timeout = patience);
  bool resendIfLost(const WebAnswer& answer, const Again& again);  // if no answer has come; false: the caller must handle the answer
  void showRetryUI(const Again& call, const std::string& code);
  void onLogin(const WebAnswer& answer);
  void askForServers(std::function<void(const WebAnswer&)> answered);
  void onServerList(const WebAnswer& answer, const std::function<void()>& callback);
  void onOrder(const WebAnswer& answer, const RechargeGoods& goods);
  Timer retry;
  // A new call of the login or of a payment cancels the one before, whose late answer would undo its result.
  Requests requests, loginCalls, orderCalls;
};
