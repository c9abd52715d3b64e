#pragma once
#include "core/data/json.h"

/// What the platform says about the device and the account. Before init() all of it is empty.
class SdkInfo {
 public:
  void init();                                            // forgets all, and sets the defaults
  const Json& getDeviceInfo() const { return device; }    // deviceId, versionRelease, model, versionCode, part_id ...
  const Json& getUserSdkInfo() const { return userSdk; }  // channel, subChannel, pfName ...
  void setDeviceInfo(const Json& info);
  void setUserSdkInfo(const Json& info);
  std::string channel() const { return asText(member(userSdk, "channel")); }

  std::string userId, loginToken, loginExt;
  struct {
    std::string time, sign;
  } otherLogin;
  Json sdkJsonData;  // the platform's whole login answer

 private:
  Json device, userSdk;
};
