#pragma once
#include "core/data/json.h"
#include "core/run/controller.h"

/// Something that the player buys with money.
struct RechargeGoods {
  std::string item_id{}, item_name{};
  i64 amount = 0;  // price in hundredths
  i64 money_type = 0, attr1 = 0, attr2 = 0, gold = 0;
};

/// Whom a report is about, where it isn't the player's present character.
struct ReportedRole {
  std::optional<std::string> role_id{}, role_name{};
};

namespace Event {
struct KeyReleased;
struct PlatformLogin {    // SdkInfo knows as whom
  bool switched = false;  // another account plays on
};
}  // namespace Event

/// Account, payment and anti-addiction: what the game asks of the platform, and what the platform reports.
class SdkUser : public Owner {
 public:
  SdkUser();
  void init();
  Json getSdkInfo();
  void registerScriptFunc();

  bool login();  // the answer comes later and starts the login check; false: the platform isn't ready, and asks by itself once it is
  void switchAccount();
  static void forgetAccount();  // the login page knows none, and no servers, until somebody has logged in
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
  void callSdkOther(i64 ftype);
  void quit();
  void roleOut();
  void showFCM();
  void initUserInfo(const std::string& account, const std::string& token, const std::string& userName);
  void notifyFCM(std::optional<i64> ttype);
  void notifyBackBefore();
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
  std::vector<i64> handles;  // login, switch, pay, logout, init
  bool isInitFinish = false, isNewFCM = false;
  std::string loggedIn;     // the platform's own name of the account that plays; none where nobody has logged in, or it names nobody
  std::string accessToken;  // goes along with payments, never into the log
};
