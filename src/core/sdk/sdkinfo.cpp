/*
 * Holds what the platform told about device and account. init() resets it to defaults, so it must
 * come before the setters, which merge new keys over the old and skip an argument that is no
 * object.
 */
#include "core/sdk/sdkinfo.h"

#include "base/parts.h"
#include "core/data/settings.h"
#include "platform/os/device.h"

static const Service<SdkInfo> service{Life::Run, 45};

void SdkInfo::init() {
  *this = {};
  sdkJsonData = Json::object();
  device = {{"versionCode", 1}, {"versionName", 0}, {"isShowOtherInfo", false}, {"part_id", 0}};
  userSdk = {{"channel", the<Config>().channel}, {"subChannel", 0}, {"subChannel2", 0}, {"isCustomQuit", false}, {"pfName", ""}};
}
void SdkInfo::setDeviceInfo(const Json& info) {
  if (info.is_object()) device.update(info);
  // After the merge, so that it replaces a part_id from info.
  device["part_id"] = the<Device>().devOS();
}
void SdkInfo::setUserSdkInfo(const Json& info) {
  if (info.is_object()) userSdk.update(info);
}
