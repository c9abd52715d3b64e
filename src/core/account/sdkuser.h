#pragma once
#include "core/data/json.h"
#include "core/run/controller.h"

/// Something that the player buys with money.
struct RechargeGoods {
  std::string item_id{}, item_name{};
  i64 amount = 0;  // the price in hundredths of a yuan
  i64 money_type = 0;
  i64 attr1 = 0;  // the type of the offer in RechargeConfig: 1 for diamonds
  i64 attr2 = 0;  // the offer's place in its type
  i64 gold = 0;   // how many diamonds it brings
};

/// The character that a report is about, if it isn't the current one.
struct ReportedRole {
  std::optional<std::string> role_id{}, role_name{};
};

namespace Event {
struct KeyReleased;
struct PlatformLogin {    // the player has logged in at the platform; SdkInfo knows the account
  bool switched = false;  // whether the player has changed the account in the middle of the game
};
}  // namespace Event

/// Account, payment and anti-addiction: what the game asks of the platform, and what the platform reports. FCM is the anti-addiction
/// system, which limits how long minors may play.
class SdkUser : public Owner {
 public:
  SdkUser();
  void init();
  Json getSdkInfo();
  void registerScriptFunc();

  /// Opens the platform's login. Its answer comes later, and starts the login check. False: the platform isn't ready yet, and the login
  /// opens by itself once it is.
  bool login();
  void switchAccount();
  static void forgetAccount();  // until the next login, the game knows no account and no servers
  void payGold(const std::string& orderId, const RechargeGoods& goods, const std::string& notifyUrl);
  enum LogType : i64 {
    SERVER_PAGE = 1,
    ROLE_CREATE_PAGE,
    ROLE_CREATE_SUCCESS,
    ENTER_GAME,
    ROLE_UPGRADE,
    EXIT_GAME,
    BATTLE_POWER,
    TOTAL_RECHARGE
  };
  void notifyPlayerInfo(LogType type, const ReportedRole& role = {});
  void callSdkOther(i64 ftype);  // 1 opens the user agreement
  void quit();                   // asks the platform to end the program
  void roleOut();                // the player leaves the game world
  void showFCM();                // opens the platform's anti-addiction window
  void initUserInfo(const std::string& account, const std::string& token, const std::string& userName);
  void notifyFCM(std::optional<i64> ttype);  // passes a notice of the anti-addiction rules on to the platform
  void notifyBackBefore();                   // the player is about to return to the login
  void notifyEnterLoginView();

 private:
  i64 offer(std::string_view name, void (SdkUser::*callback)(const Json& data));
  void onKey(const Event::KeyReleased& e);
  void onInit(const Json& data);
  void onLogin(const Json& data);
  void onSwitch(const Json& data);
  void onPay(const Json& data);
  void onLogout(const Json& data);
  void onFCM(const Json& data);
  void leaveAccount();
  std::vector<i64> handles;   // callbacks for the platform: login, switch, pay, logout, init
  bool isInitFinish = false;  // whether the platform has reported that it is ready
  bool wasOnFCMCalled = false;
  std::string platformUser;  // the platform's name for the player's account; empty: nobody has logged in, or the platform gives no names
  std::string accessToken;   // sent with payments, never written to the log
};
