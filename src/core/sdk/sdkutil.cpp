/*
 * Turns the game's questions and orders to the device into calls of Sdk::call() on three native
 * classes, for utilities, notifications and crash reports. Off a phone such a call answers null,
 * so code that reads an answer falls back to a default. Notifications also depend on the client
 * version and ignore failures; memory use is read from the system instead.
 */
#include "core/sdk/sdkutil.h"

#include <unistd.h>

#include <fstream>

#include "base/log.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/sdk/sdk.h"
#include "core/sdk/sdkinfo.h"
#include "platform/os/clipboard.h"
#include "platform/os/device.h"

namespace {
constexpr NativeClass util{.module = "SdkUtil", .android = "com/velmora/UtilSdk", .ios = "UtilSdk"};
constexpr NativeClass push{.module = "SdkPush", .android = "com/velmora/QorvAndroid", .ios = "pushSdk", .naming = IosName::Plain};
constexpr NativeClass crash{.module = "SdkCrash", .android = "com/velmora/crashSdk/CrashSdk", .ios = "CrashSdk"};

// A missing version counts as 0, so nothing is sent then.
bool hasPush() { return the<Config>().clientVersion.value_or(0) > 2; }  // older builds know no notifications
/// Calls a method for notifications, whose failure is of no importance.
void callPush(std::string_view operation, std::string_view name, const Json& keys) {
  const NativeMethod method{.operation = operation,
                            .android = name,
                            .ios = name,
                            .naming = IosName::Plain,
                            .onAndroid = OnFailure::Ignore,
                            .onIos = OnFailure::Ignore};
  Sdk::call(push, method, Arguments::table(keys));
}
}  // namespace

// Merges into the defaults, so SdkInfo::init() must have run before; run later, it would wipe the
// answer.
void SdkUtil::init() { the<SdkInfo>().setDeviceInfo(getDeviceInfo()); }
Json SdkUtil::getDeviceInfo() { return Sdk::logged(Sdk::tableOf(Sdk::call(util, everywhere("getDeviceInfo")))); }
i64 SdkUtil::getWifiState() { return asInteger(Sdk::call(util, everywhere("getWifiState")), 0); }
bool SdkUtil::isWifiEnabled() {
  // The phones number their states differently: 2 is Wi-Fi on iOS, while on Android 2 is still
  // switching on and 3 is on.
  const i64 on = the<Device>().isIos() ? i64(IOS_NET_STATE::TYPE_WIFI) : i64(ADNROID_NET_STATE::WIFI_STATE_ENABLED);
  return getWifiState() == on;
}
bool SdkUtil::getNetWorkState() {
  if (!the<Device>().isPhone()) return true;
  if (the<Device>().isIos()) return getWifiState() != IOS_NET_STATE::TYPE_NONE;
  // Anything but the value true, null included, counts as no network.
  return Sdk::call(util, {.operation = "getNetWorkState", .android = "isNetworkAvailable", .ios = ""}) == true;
}
double SdkUtil::getUsedMemory() {
  i64 pages = 0, resident = 0;
  // The first two numbers are the total and the resident pages. If the file can't be read, both
  // stay 0; 25600 resident pages of 4096 bytes give about 104.9.
  std::ifstream("/proc/self/statm") >> pages >> resident;
  return double(resident * ::sysconf(_SC_PAGESIZE)) / 1e6;
}
void SdkUtil::setClipboard(const std::string& txt) {
  log_info(txt);
  // On a desktop the call below only logs, so the text is written here.
  if (!the<Device>().isPhone()) Clipboard::write(txt);
  Sdk::call(util, everywhere("setClipboard"), Arguments::one("txtStr", txt));
}
void SdkUtil::openUrl(const std::string& url) {
  log_info(url);
  Sdk::call(util, everywhere("openUrl"), Arguments::one("urlStr", url));
}
Json SdkUtil::getSignalPower() {
  // The phone returns the strength of its signal together with other information.
  const Json answer = Sdk::call(util, {.operation = "getSignalPower", .android = "getOtherInfo", .ios = "getOtherInfo"});
  return Sdk::logged(Sdk::tableOf(answer));
}
bool SdkUtil::isShenHe() { return the<Device>().isIos() && the<Device>().isUnderReview; }

void SdkPush::addMessage(i64 id, const std::string& content, i64 time) {
  if (hasPush()) callPush("addMessage", "pushMessage", {{"noticeId", id}, {"noticeStr", content}, {"longTime", time}});
}
void SdkPush::removeMessage(i64 id) {
  if (hasPush()) callPush("removeMessage", "cancelMessage", {{"noticeId", id}});
}

void SdkCrash::setUserId() { Sdk::call(crash, everywhere("setUserId"), Arguments::one("userId", the<GameData>().account)); }
// With an empty iOS name the call does nothing there.
void SdkCrash::testCrash() { Sdk::call(crash, {.operation = "testCrash", .android = "testCrash", .ios = ""}); }
