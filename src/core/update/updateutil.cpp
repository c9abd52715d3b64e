#include "core/update/updateutil.h"

#include "base/parts.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/sdk/sdkutil.h"
#include "core/update/hotupdatelogic.h"
#include "core/update/messages.h"
#include "core/update/package.h"
#include "core/web/reports.h"
#include "core/web/serverlist.h"
#include "platform/os/userdefaults.h"

static const Service<UpdateUtil> service{Life::Run, 71};

UpdateUtil::UpdateUtil() {
  the<ErrorLog>().upload = guard([this](const std::string& content) { uploadError(content); });
}
std::string UpdateUtil::key() const {
  const auto& config = the<Config>();
  return config.WEB_KEY2.empty() ? config.WEB_KEY : config.WEB_KEY2;
}

void UpdateUtil::requestUpdate(i64 serverId, std::function<void()> done) {
  const i64 forced = forcedServer(the<Config>()).value_or(ForcedServer()).server;  // 0: none
  constexpr std::string_view lastForced = "forcedServer";                          // which one was forced at the last start
  auto& kept = the<UserDefaults>();
  // To compare forced with serverId isn't enough: once the forced server was merged into another, serverId is always that other one.
  if (forced != kept.getInteger(lastForced)) {
    const bool hasDownloadsOfAnother = forced && forced != serverId;
    if (hasDownloadsOfAnother) forgetDownloads();
    kept.setInteger(lastForced, forced);
  }
  requestServer(forced ? forced : serverId, std::move(done));
}
void UpdateUtil::requestServer(i64 serverId, std::function<void()> done) {
  requestTimes = 0;
  askForServer(serverId, done);
}
void UpdateUtil::askForServer(i64 serverId, const std::function<void()>& done) {
  // The first attempt gives a slow server enough time. The further ones are short, so that the player learns after a minute that no server
  // answers.
  const double patience = requestTimes ? 4 : 20;  // seconds
  const auto& config = the<Config>();
  const Url::Fields fields = {{"game_id", i64(14)}, {"pf_id", config.channel}, {"channel", i64(0)}, {"srv_id", serverId}, {"version", "0"}};
  const std::string url = config.ServerWebUrl + "/ApiServer/pfRecommendSrvSingle/g/14";
  postSigned(requests, {.url = url, .fields = fields, .key = key(), .timeout = patience},
             [this, serverId, done](const WebAnswer& answer) { onServer(answer, serverId, done); });
}
/// A server that is silent or refuses is asked again. An answer that can't be read is reported to the player at once.
void UpdateUtil::onServer(const WebAnswer& answer, i64 serverId, const std::function<void()>& done) {
  const std::string wrong = takeServer(answer);
  if (wrong.empty()) return done();
  constexpr int mostRepeats = 10;
  const bool isUnreadable = answer.arrived() && answer.body.is_null();
  if (!isUnreadable && requestTimes < mostRepeats) {
    ++requestTimes;
    return askForServer(serverId, done);
  }
  showRetryUI([this, serverId, done] { requestServer(serverId, done); }, wrong);
}
/// Takes the server from an answer. Returns what is wrong with the answer, or an empty text.
std::string UpdateUtil::takeServer(const WebAnswer& answer) {
  if (!answer.arrived()) return text("pfRecommendSrvSingle 访问失败%s", answer.code());
  if (answer.body.is_null()) return "pfRecommendSrvSingle 解析错误";
  const ServerInfo server = readServer(answer.data());
  if (!answer.isGood() || !HotUpdateLogic::isValidServerCode(server.server_version))
    return text("pfRecommendSrvSingle 返回错误(status=%s)(code=%s)", asText(member(answer.body, "status")), answer.errorcode());
  the<UserDefaults>().setInteger("lastServerId", server.sid);
  the<GameData>().g_serverInfo = server;
  return {};
}
void UpdateUtil::showRetryUI(std::function<void()> call, const std::string& code) {
  const auto onRetry = guard([this, call] { retry = after(0.01, call); });  // not within the dialog's own callback
  open(Open::HotUpdateTips{.message = text("网络异常请重试(%s)", code), .onSure = onRetry, .sureName = "重试"});
}

void UpdateUtil::uploadLoginStep(i64 step) {
  if (!sendsSteps) sendsSteps = the<UserDefaults>().getInteger("TASK_FIRST") == 0;  // only for players who have done no task yet
  if (!*sendsSteps || !wantsLoginSteps(key())) return;
  if (!device) device = SdkUtil::getDeviceInfo();
  const Reporter who{.device = *device, .pf_id = the<Config>().channel};
  postSigned(requests, {.url = the<Config>().WebUrl + loginStepPath, .fields = loginStep(who, step), .key = key()});
}
void UpdateUtil::uploadError(const std::string& content) {
  if (!wantsClientBugs(key())) return;
  const std::string& channel = the<Config>().channel;
  const Reporter who{.pf_id = toNumber(channel) ? channel : ""};  // before the game, the back-end only takes numbers here
  postSigned(requests, {.url = the<Config>().WebUrl + clientBugPath, .fields = clientBug(who, content), .key = key()});
}
