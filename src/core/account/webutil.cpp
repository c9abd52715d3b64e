/*
 * Takes the player from the platform's login to the list of servers and through payments by calls
 * to the web back-end, and reports login steps and errors to it. PlatformLogin starts
 * requestLogin(), whose good answer fills GameData with the account and token that later calls
 * send. Login and server list share the group loginCalls, so a new call of either cancels the
 * other, while orders have their own group. The handlers of these calls close the wait view, let
 * resendIfLost() repeat a lost call, and only then judge the answer.
 */
#include "core/account/webutil.h"

#include "base/log.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/sdk/sdkinfo.h"
#include "core/update/hotupdatelogic.h"
#include "core/update/updateutil.h"
#include "core/update/updateversiondata.h"
#include "core/web/reports.h"
#include "core/web/serverlist.h"
#include "platform/os/device.h"
#include "platform/os/userdefaults.h"

static const Service<WebUtil> service{Life::Game, 30};

namespace {
const Json& device(std::string_view key) { return member(the<SdkInfo>().getDeviceInfo(), key); }
const Json& sdk(std::string_view key) { return member(the<SdkInfo>().getUserSdkInfo(), key); }
const Json& loginData(std::string_view key) { return member(the<SdkInfo>().sdkJsonData, key); }
/// What the player can report if a call has failed, such as dl_500: letters for the call, and what went wrong.
std::string failureCode(std::string_view call, const WebAnswer& answer) { return text("%s%s", call, answer.code()); }
// The code dl_500 turns 网络异常请重试 into 网络异常请重试(dl_500); an empty code leaves the message without
// brackets.
std::string withCode(std::string_view message, const std::string& code) {
  return code.empty() ? std::string(message) : text("%s(%s)", message, code);
}
void showWaiting(std::string_view forWhat) { ask(Ask::showWaitView{WebUtil::patience, std::string(forWhat)}); }
}  // namespace

WebUtil::WebUtil() {
  listen<&WebUtil::onPlatformLogin>();
  the<ErrorLog>().upload = guard([this](const std::string& content) { uploadError(content); });
}
void WebUtil::post(Requests& of, std::string_view url, Url::Fields fields, Logged logged, std::function<void(const WebAnswer&)> answered,
                   double timeout) {
  postSigned(of, {std::string(url), std::move(fields), the<Config>().WEB_KEY, logged, timeout}, std::move(answered));
}
// A platform login sets the count to 1, so two lost answers are repeated (1 to 2, 2 to 3) and the
// third is left to the caller. A good answer doesn't reset the count: repeats used up by the login
// are missing for the server list. Only a lost answer is repeated, not a refusal.
bool WebUtil::resendIfLost(const WebAnswer& answer, const Again& again) {
  constexpr i64 mostAttempts = 3;
  const bool mayRepeat = requestTimes && *requestTimes < mostAttempts;
  if (answer.arrived() || !mayRepeat) return false;
  ++*requestTimes;
  again();
  return true;
}
// A press of the button doesn't reset requestTimes, so once three attempts are used, each press
// makes a single one. The call waits in the timer retry, where cancelLoginAndOrder() can still
// stop it.
void WebUtil::showRetryUI(const Again& call, const std::string& code) {
  constexpr double soon = 0.01;  // seconds: only after the press of the button has been handled
  const auto onRetry = guard([this, call] { retry = after(soon, call); });
  ask(Ask::showMessage{"提示", withCode("网络异常请重试", code), onRetry, "重试"});
}

// ---- login ----

/// For a login that the back-end refuses. It would refuse the same login again, but the platform has a new token to offer, and the player
/// perhaps another account.
static void logInAnew() { ask(Ask::requestLogin{}); }
void WebUtil::onPlatformLogin(const Event::PlatformLogin& e) {
  if (!e.switched) uploadLoginStep(LOGIN_STEP_SDK_LOGIN);
  requestTimes = 1;
  requestLogin();
}
void WebUtil::cancelLoginAndOrder() {
  loginCalls.cancel();
  orderCalls.cancel();
  // The button may have been pressed just now: without this, the call would start up to 0.01
  // seconds after it was cancelled.
  retry.stop();
}
void WebUtil::requestLogin() {
  const auto& info = the<SdkInfo>();
  showWaiting("登录验证中");
  loginCalls.cancel();
  // A channel or game id that the platform's login data lacks goes out as "0". Logged::Nothing,
  // because the fields hold the platform's token and the answer holds the game's.
  post(loginCalls, text("%s/User/Login/g/14/p/%s", the<Config>().SdkWebUrl, asText(sdk("pfName"))),  // g: the game, p: the platform
       {{"sid", info.loginToken},
        {"pf_channel", asText(loginData("channel"), "0")},
        {"pgid", asText(loginData("xx_game_id"), "0")},
        {"account_id", info.userId},
        {"pf_id", info.channel()},
        {"channel", asText(sdk("subChannel"))},
        {"test_mode", i64(1)},
        {"ext_info", asText(loginData("ext_info"))}},
       Logged::Nothing, [this](const WebAnswer& answer) { onLogin(answer); });
}
// Each failure has its own code and way out. A dl_ code, 102 (no usable JSON) and 103 (a needed
// field is missing or has the wrong type) offer the same call again, but a refusal shows the
// back-end's own code and leads to a new platform login.
void WebUtil::onLogin(const WebAnswer& answer) {
  const Again again = [this] { requestLogin(); };
  ask(Ask::closeWaitView{});
  if (resendIfLost(answer, again)) return;
  if (!answer.arrived()) return showRetryUI(again, failureCode("dl_", answer));
  if (answer.body.is_null()) return showRetryUI(again, std::to_string(WEB_LOGIN2));
  if (!answer.isGood()) return showRetryUI(logInAnew, answer.errorcode());
  const Json& data = answer.data();
  // Checked before anything is stored, so that an unusable answer leaves GameData as it was. An
  // account_id that comes as a number is turned down too.
  if (!member(data, "account_id").is_string() || !member(data, "time").is_number() || !member(data, "token").is_string())
    return showRetryUI(again, std::to_string(WEB_LOGIN3));

  auto& game = the<GameData>();
  game.account = the<SdkInfo>().userId = asText(data["account_id"]);
  game.loginTime = asInteger(data["time"], 0);
  game.token = asText(data["token"]);
  game.fcm = asInteger(member(data, "adult"), 0);
  game.is_white = asInteger(member(data, "is_white"), 0);
  game.sdk_user_name = asText(member(data, "user_name"));
  the<SdkUser>().initUserInfo(game.account, asText(member(data, "access_token")), game.sdk_user_name);
  // Must follow the lines above: the report takes the account from GameData.
  uploadLoginStep(LOGIN_STEP_WEB_LOGIN);
  ask(Ask::onLoginSuccess{});
}

// ---- servers ----

static void takeServers(const Json& answer) {
  auto& game = the<GameData>();
  const auto& config = the<Config>();
  ServerFilter filter{
      .zhuanfu = config.zhuanfu, .is_white = game.is_white != 0, .lastServerId = the<UserDefaults>().getInteger("lastServerId")};
  const auto forced = forcedServer(config);
  if (forced) {
    filter.lowest = forced->lowest;
    filter.highest = forced->highest;
  }
  ServerList list = readServerList(answer, filter);
  // A forced server leaves a narrow range, which yields nothing once that server is gone. The
  // second reading then uses one index, that of g_serverInfo, for both ends of the range.
  const bool isForcedGone = forced && forced->server && list.serverList.empty();
  if (isForcedGone) {  // merged into another server, which the back-end has named before the login
    filter.lowest = filter.highest = serverIndex(game.g_serverInfo.sid);
    list = readServerList(answer, filter);
  }
  game.serverListIndex = std::move(list.serverListIndex);
  game.myServerList = std::move(list.myServerList);
  game.serverId = list.serverId;
  game.serverList = std::move(list.serverList);
}
void WebUtil::requestServerList(std::function<void()> callback) {
  showWaiting("获取服务器列表");
  askForServers([this, callback = std::move(callback)](const WebAnswer& answer) { onServerList(answer, callback); });
}
static bool holdsServers(const WebAnswer& answer) { return member(answer.body, "srv_list").is_object(); }
// A failure is dropped without a message or a repeat, and the old list stays. Call it only when no
// login or requestServerList() is under way, since askForServers() cancels them and their
// callbacks then don't come.
void WebUtil::refreshServerList(std::function<void()> callback) {
  askForServers([callback = std::move(callback)](const WebAnswer& answer) {
    if (answer.isGood() && holdsServers(answer)) {
      takeServers(answer.body);
      callback();
    }
  });
}
void WebUtil::askForServers(std::function<void(const WebAnswer&)> answered) {
  loginCalls.cancel();
  post(loginCalls, the<Config>().ServerWebUrl + "/ApiServer/getPfSrvList/g/14",  // g: the number of the game
       {{"pf_id", the<SdkInfo>().channel()},
        {"channel_id", "0"},
        {"user_name", the<GameData>().account},
        {"login_code", the<GameData>().token},
        {"part_id", asText(device("part_id"))},
        {"version", asText(device("versionCode"))},
        {"player_info", i64(1)},
        {"recent_login_srv", i64(1)}},
       Logged::Answer, std::move(answered));
}
void WebUtil::onServerList(const WebAnswer& answer, const std::function<void()>& callback) {
  const Again again = [this, callback] { requestServerList(callback); };
  ask(Ask::closeWaitView{});
  if (resendIfLost(answer, again)) return;
  if (!answer.arrived()) return showRetryUI(again, failureCode("sl_", answer));
  // An unreadable body isn't a refusal, so it offers the same call again with code 202. A refusal
  // without a list also shows 202 but leads to a new login; one that carries a list shows the
  // back-end's own code.
  const bool isRefused = !answer.body.is_null() && !answer.isGood();
  if (!holdsServers(answer)) return showRetryUI(isRefused ? logInAnew : again, std::to_string(WEB_SERVER2));
  if (isRefused) return showRetryUI(logInAnew, answer.errorcode());
  takeServers(answer.body);
  // After takeServers(), because the report names the server id that it has just set.
  uploadLoginStep(LOGIN_STEP_SERVER);
  callback();
}
/// Requests the address of one server, for a player who is about to log in there.
void WebUtil::requestUpdateLogin(i64 serverId, std::function<void()> callback) {
  the<UpdateUtil>().requestServer(serverId, guard(std::move(callback)));
}

// ---- payment ----

void WebUtil::requestPayGold(const RechargeGoods& goods) {
  const auto& game = the<GameData>();
  if (game.isKuaFu())
    return ask(
        Ask::showConfirm{"提示", "跨服中无法进行充值操作。是否返回本服进行充值？", [] { ask(Ask::queryLeaveServer{}); }, "确定", "取消"});
  const PlayerInfo player = ask(Ask::getPlayerInfo{});
  showWaiting("获取商品信息");
  orderCalls.cancel();
  // The price goes out in yuan: an amount of 650 is sent as 6.5. The goods are copied into the
  // callback, because payGold() needs them once the answer is there.
  post(orderCalls, text("%s/Pay/order/g/14/p/%s", the<Config>().SdkWebUrl, asText(sdk("pfName"))),  // g: the game, p: the platform
       {{"devOS", the<Device>().devOS()},
        {"pf_id", the<SdkInfo>().channel()},
        {"channel", asText(sdk("subChannel"))},
        {"srv_id", game.getPayServer()},
        {"account_id", game.account},
        {"player_id", player.playerId},
        {"player_name", player.playerName},
        {"level", player.level},
        {"itemId", goods.item_id},
        {"money", double(goods.amount) / 100},
        {"moneyType", goods.money_type},
        {"pgid", asText(loginData("xx_game_id"), "0")}},
       Logged::Nothing, [this, goods](const WebAnswer& answer) { onOrder(answer, goods); });
}
// Failures end here with a message and no retry button, unlike at the login: a gl_ code if no
// answer came, 302 for an unreadable body, 303 if order_id or url isn't a text.
void WebUtil::onOrder(const WebAnswer& answer, const RechargeGoods& goods) {
  const auto refuse = [](const std::string& code) { ask(Ask::showMessage{"提示", withCode("获取订单失败", code), {}, "确定"}); };
  ask(Ask::closeWaitView{});
  // Runs the whole request again, so the check for the cross server and the player's level are up
  // to date.
  if (resendIfLost(answer, [this, goods] { requestPayGold(goods); })) return;
  if (!answer.arrived()) return refuse(failureCode("gl_", answer));
  if (answer.body.is_null()) return refuse(std::to_string(WEB_GOODS2));
  if (!answer.isGood()) return refuse(answer.errorcode());
  const Json& order = member(answer.data(), "order_id");
  const Json& url = member(answer.data(), "url");
  if (!order.is_string() || !url.is_string()) return refuse(std::to_string(WEB_GOODS3));
  the<SdkUser>().payGold(asText(order), goods, asText(url));
}

// ---- notices, voices, and what the back-end counts ----

void WebUtil::requestLoginNotice(std::function<void(const Json&)> callback) {
  constexpr double noticePatience = 5;
  const auto onAnswer = [this, callback = std::move(callback)](const WebAnswer& answer) {
    // Once the attempts are used up, the notice is given up without a message and the callback
    // doesn't run.
    if (resendIfLost(answer, [this, callback] { requestLoginNotice(callback); })) return;
    // Refusals are passed on as well, so the callback has to judge the answer itself.
    if (answer.arrived()) callback(parseJson(answer.text));
  };
  post(requests, the<Config>().WebUrl + "/Api/Bulletin/getLoginBulletin/g/14", {{"pf_id", the<SdkInfo>().channel()}, {"channel_id", "0"}},
       Logged::All, onAnswer, noticePatience);
}
void WebUtil::uploadVoice(const std::string& filePath, std::function<void(bool)> callback, const std::string& fileName) {
  // The file name is put into the URL as it stands, so it must hold only characters that a URL
  // allows there.
  requests.send({.url = the<Config>().ChatVoiceServer + "/upload.php?fileName=" + fileName, .partName = "inputfile", .partFile = filePath},
                [callback = std::move(callback)](const HttpAnswer& answer) {
                  log_info(text("voice upload: %s %s", answer.status, answer.error));
                  callback(answer.status == 200);
                });
}
constexpr std::nullptr_t ignoreAnswer = nullptr;
static Reporter reporter() {
  const auto& game = the<GameData>();
  // If no feature answers yet, this is a default PlayerInfo, and the report goes out with an empty
  // player id and name.
  const PlayerInfo player = ask(Ask::getPlayerInfo{});
  return {.version = asText(member(the<UpdateVersionData>().getVersionInfo(), "updataVersion"), "1"),
          .device = the<SdkInfo>().getDeviceInfo(),
          .pf_id = the<SdkInfo>().channel(),
          .channel = asText(sdk("subChannel"), "0"),
          .srv_id = game.serverId,
          .account = game.account,
          .playerId = player.playerId,
          .playerName = player.playerName};
}
void WebUtil::uploadLoginStep(i64 step) {
  if (!wantsLoginSteps(the<Config>().WEB_KEY)) return;
  Reporter who = reporter();
  if (who.version == "0") who.version = "1";  // before the first update; the back-end expects at least 1
  post(requests, the<Config>().WebUrl + loginStepPath, loginStep(who, step), Logged::All, ignoreAnswer);
}
void WebUtil::uploadError(const std::string& content) {
  if (!wantsClientBugs(the<Config>().WEB_KEY)) return;
  Reporter who = reporter();
  const std::string& code = the<HotUpdateLogic>().serverCode;
  // Client 3, server 12 and update 45 give 3_12_45; before a server is chosen it is 3_1_45.
  constexpr auto noServerYet = "1", unknownPlatform = "6";
  // the versions of the client, of the chosen server and of the last update
  who.version = text("%s_%s_%s", the<Config>().clientVersion.value_or(0), code.empty() ? noServerYet : code, who.version);
  if (who.pf_id.empty()) who.pf_id = unknownPlatform;
  post(requests, the<Config>().WebUrl + clientBugPath, clientBug(who, content), Logged::All, ignoreAnswer);
}
