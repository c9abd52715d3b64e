#include "core/account/sdkuser.h"

#include "base/log.h"
#include "base/parts.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/sdk/sdk.h"
#include "core/sdk/sdkinfo.h"
#include "platform/os/clock.h"
#include "platform/os/device.h"
#include "platform/widget/screen.h"

static const Service<SdkUser> service{Life::Run, 80};

namespace {
constexpr NativeClass user{"SdkUser", "com/velmora/userSdk/UserSdk", "UserSdk"};
constexpr auto Ignore = OnFailure::Ignore, Assert = OnFailure::Assert;
constexpr auto Prefixed = IosName::Prefixed, Plain = IosName::Plain;

// clang-format off
// the game's name for the method, Android's and iOS's; how the iOS name is written, and what a failure does on Android and on iOS
constexpr NativeMethod
  GetInfo       {"getSdkInfo",           "getInfo",            "getInfo"},
  Register      {"registerScriptFunc",   "registerScriptFunc", "registerScriptFunc"},
  Login         {"login",                "login",              "login"},
  SwitchAccount {"switch",               "switchAccount",      "switchAccount",  Plain,    Ignore, Ignore},
  PayGold       {"payGold",              "payGold",            "payGold"},
  RoleInfo      {"notifyPlayerInfo",     "notifyRoleInfo",     "notifyRoleInfo"},
  Other         {"callSdkOther",         "",                   "callSdkOther",   Prefixed, Ignore, Ignore},
  Quit          {"quit",                 "quit",               "quit",           Plain,    Ignore, Ignore},
  RoleOut       {"roleOut",              "roleOut",            "roleOut",        Prefixed, Ignore, Ignore},
  ShowFCM       {"showFCM",              "showFCM",            "showFCM",        Plain,    Ignore, Ignore},
  UserInfo      {"initUserInfo",         "initUserInfo",       "loginRsp",       Prefixed, Ignore, Assert},
  NotifyFCM     {"notifyFCM",            "notifyFCM",          "notifyFCM",      Prefixed, Ignore, Assert},
  BackBefore    {"notifyBackBefore",     "notifyBackBefore",   "",               Prefixed, Ignore, Ignore},
  EnterLogin    {"notifyEnterLoginView", "enterLoginView",     "enterLoginView"};
// clang-format on

std::string now() { return std::to_string(i64(the<Clock>().wallTime())); }
/// The shop's name for the goods. The config has entries such as "12=product" for goods with attr1 1 and attr2 2.
std::string storeProduct(const RechargeGoods& goods) {
  const std::string key = std::to_string(goods.attr1 * 10 + goods.attr2) + "=";
  for (auto& entry : the<Config>().Recharge)
    if (entry.starts_with(key)) return entry.substr(key.size());
  return "0";  // the config has no entry for them
}
}  // namespace

SdkUser::SdkUser() {
  handles = {offer("SdkUser.onLogin", &SdkUser::onLogin), offer("SdkUser.onSwitch", &SdkUser::onSwitch),
             offer("SdkUser.onPay", &SdkUser::onPay), offer("SdkUser.onLogout", &SdkUser::onLogout),
             offer("SdkUser.onInit", &SdkUser::onInit)};
  offer("SdkUser.onFCM", &SdkUser::onFCM);  // the platform calls it by its name, without a handle
  listen<&SdkUser::onKey>();
}
/// Gives the platform a function to call. The call returns at once, and `callback` runs in a later frame.
i64 SdkUser::offer(std::string_view name, void (SdkUser::*callback)(const Json&)) {
  constexpr double soon = 0.01;
  constexpr int once = 1;
  return the<Bridge>().offer(name, guard([this, callback](const Json& data) {
                               const auto call = [this, callback, table = Sdk::tableOf(data)] { (this->*callback)(table); };
                               the<TimerManager>().addTimer(guard(call), soon, once);
                             }));
}
void SdkUser::init() { the<SdkInfo>().setUserSdkInfo(getSdkInfo()); }
Json SdkUser::getSdkInfo() { return Sdk::logged(Sdk::tableOf(Sdk::call(user, GetInfo))); }
void SdkUser::registerScriptFunc() {
  Sdk::call(
      user, Register,
      {handles, {{"loginfunc", handles[0]}, {"switch", handles[1]}, {"pay", handles[2]}, {"logout", handles[3]}, {"init", handles[4]}}});
}

bool SdkUser::login() {
  const bool isReady = !the<Config>().isNeedInit || isInitFinish;
  if (isReady) Sdk::call(user, Login);
  return isReady;
}
void SdkUser::switchAccount() { Sdk::call(user, SwitchAccount); }
void SdkUser::callSdkOther(i64 ftype) { Sdk::call(user, Other, {{}, {{"ftype", ftype}}}); }
/// Handles the phone's back key, also during an update.
void SdkUser::onKey(const Event::KeyReleased& e) {
  if (e.key == escapeKey && the<Device>().isAndroid()) quit();
}
void SdkUser::quit() { Sdk::call(user, Quit); }
void SdkUser::roleOut() { Sdk::call(user, RoleOut); }
void SdkUser::showFCM() { Sdk::call(user, ShowFCM); }
void SdkUser::notifyBackBefore() { Sdk::call(user, BackBefore); }
/// Asks the platform to get ready, unless it is ready already. The platform answers by onInit().
void SdkUser::notifyEnterLoginView() {
  if (!isInitFinish) Sdk::call(user, EnterLogin);
}
void SdkUser::initUserInfo(const std::string& account, const std::string& token, const std::string& userName) {
  accessToken = token;
  Sdk::call(user, UserInfo,
            {.android = Json::array({toJson({{"account", account}, {"token", token}, {"userName", userName}})}),
             .ios = {{"user_id", account}, {"access_token", token}, {"user_name", userName}}});
}
/// Passes a notice of the anti-addiction rules on to the platform, but only if the platform has called onFCM() before.
void SdkUser::notifyFCM(std::optional<i64> ttype) {
  // Android counts these types from 1, iOS from 0.
  if (ttype && wasOnFCMCalled)
    Sdk::call(user, NotifyFCM, {.android = Json::array({toJson({{"type", *ttype + 1}})}), .ios = {{"type", *ttype}}});
}

void SdkUser::payGold(const std::string& orderId, const RechargeGoods& goods, const std::string& notifyUrl) {
  const PlayerInfo player = ask(Ask::getPlayerInfo{});
  Json order = {{"orderId", orderId},
                {"notifyUrl", notifyUrl},
                {"ext", ""},
                {"serverName", the<GameData>().serverInfo.name},
                {"playerName", player.playerName},
                {"playerLevel", std::to_string(player.level)},
                {"vip", std::to_string(player.vipLevel)},
                {"price", goods.amount},
                {"goldName", goods.item_name},
                {"goodsId", goods.item_id},
                {"playerId", player.playerId}};
  if (the<Device>().isIos()) {
    order.update({{"serverId", std::to_string(the<GameData>().getPayServer())},
                  {"appleId", storeProduct(goods)},
                  {"userId", the<SdkInfo>().userId},
                  {"ratio", 100},
                  {"balance", player.diamond},
                  {"currency", "CNY"},
                  {"power", player.fight}});
    constexpr i64 alwaysByPlatform = 9;
    const auto& ownersWay = the<Bridge>().reqReChargeBySdk;
    if (ownersWay && the<Config>().isShowGZH && goods.attr1 != alwaysByPlatform)
      ownersWay(Sdk::getOcName(user.ios), Sdk::getOcName(PayGold.ios), order);
    else
      Sdk::call(user, PayGold, {.android = {}, .ios = order});
    return;
  }
  const bool isForDiamonds = goods.attr1 == 1;
  order.update({{"serverId", the<GameData>().getPayServer()},
                {"accessToken", accessToken},
                {"rate", 100},
                {"goldDes", "购买" + goods.item_name},
                {"goodNum", isForDiamonds ? std::to_string(goods.gold) : "1"}});
  Sdk::call(user, PayGold, Arguments::table(order));
}

void SdkUser::notifyPlayerInfo(LogType type, const ReportedRole& role) {
  if (!the<Config>().hasBackEnd()) return;
  const PlayerInfo player = ask(Ask::getPlayerInfo{});
  const i64 server = the<GameData>().getPayServer();
  Sdk::call(user, RoleInfo,
            Arguments::table({{"logType", type},
                              {"playerId", role.role_id.value_or(player.playerId)},
                              {"playerName", role.role_name.value_or(player.playerName)},
                              {"playerLevel", std::to_string(player.level)},
                              {"guildName", "无帮派"},
                              {"serverId", server ? Json(server) : Json("")},
                              {"serverName", the<GameData>().serverInfo.name},
                              {"openday", the<GameData>().getServerStartDay()},
                              {"createTime", now()},  // this and uplevelTime are always the time of the report
                              {"vip", std::to_string(player.vipLevel)},
                              {"uplevelTime", now()},
                              {"balance", player.diamond}}));
}

// ---- what the platform reports ----

/// Whether the player is in the game, also while a lost connection is being restored.
static bool isPlaying() { return the<GameData>().isInScene || the<GameData>().autoLogin; }
void SdkUser::forgetAccount() {
  auto& game = the<GameData>();
  game.account = game.token = game.sdk_user_name = "";
  game.serverList.clear();
  game.serverListIndex.clear();
  game.myServerList.clear();
}

/// If the platform reports this late, or twice, no login dialog opens over the game. Here the status 1 means success; in the other reports
/// it is 0.
void SdkUser::onInit(const Json& data) {
  if (asInteger(member(data, "status")) != 1) return;
  const bool isFirstReport = !std::exchange(isInitFinish, true);
  if (isFirstReport && !isPlaying()) login();
}
/// Some platforms have a button of their own by which the player can log in as somebody else in the middle of the game. If they only
/// report the same login again then, nothing changes.
void SdkUser::onLogin(const Json& data) {
  if (asInteger(member(data, "status")) != 0) return;
  auto& info = the<SdkInfo>();
  const std::string user = asText(member(data, "user_id"));
  const bool isAnother = !platformUser.empty() && !user.empty() && user != platformUser;
  if (isAnother)
    leaveAccount();
  else if (isPlaying())
    return;
  info.userId = platformUser = user;
  info.loginToken = asText(member(data, "authorize_code"));
  info.sdkJsonData = data;
  dispatch(Event::PlatformLogin{});
}
void SdkUser::onSwitch(const Json& data) {
  if (asInteger(member(data, "status")) != 0) return;
  auto& info = the<SdkInfo>();
  info.userId = platformUser = asText(member(data, "userId"));
  info.loginToken = asText(member(data, "token"));
  info.loginExt = asText(member(data, "ext"));
  info.otherLogin = {.time = asText(member(data, "time")), .sign = asText(member(data, "sign"))};
  leaveAccount();
  dispatch(Event::PlatformLogin{.switched = true});
}
void SdkUser::leaveAccount() {
  forgetAccount();
  the<GameData>().isRelogin = true;  // the next account has logged in already: the login view needn't ask for a login
  ask(Ask::relogin{});
}
void SdkUser::onPay(const Json& data) { log_info(text("payment: status %s", asText(member(data, "status")))); }
void SdkUser::onLogout(const Json& data) {
  if (asInteger(member(data, "status")) != 0) return;
  platformUser.clear();
  forgetAccount();
  ask(Ask::onBackLogin{asText(member(data, "msg"))});
}
/// The platform reports what the anti-addiction rules depend on, such as whether the player is an adult.
void SdkUser::onFCM(const Json& data) {
  wasOnFCMCalled = true;  // from now on notifyFCM() passes notices on
  ask(Ask::setFcmValue{asInteger(member(data, "is_bind")), asInteger(member(data, "is_adult"))});
}
