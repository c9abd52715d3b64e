#pragma once
#include "core/data/json.h"

/// Questions to the device. They work before the game is built, too.
namespace SdkUtil {
namespace IOS_NET_STATE {
enum : i64 { TYPE_NONE = 0, TYPE_3G = 1, TYPE_WIFI = 2 };
}
namespace ADNROID_NET_STATE {
enum : i64 { WIFI_STATE_DISABLING = 0, WIFI_STATE_DISABLED = 1, WIFI_STATE_ENABLING = 2, WIFI_STATE_ENABLED = 3 };
}

void init();
Json getDeviceInfo();
i64 getWifiState();  // an IOS_NET_STATE on iOS, an ADNROID_NET_STATE on Android
bool isWifiEnabled();
bool getNetWorkState();  // whether there is any network
double getUsedMemory();  // megabytes
void setClipboard(const std::string& txt);
void openUrl(const std::string& url);
Json getSignalPower();
bool isShenHe();  // whether the build is under the store's review: some features stay hidden
}  // namespace SdkUtil

/// Notifications that the device shows by itself later on.
namespace SdkPush {
void addMessage(i64 id, const std::string& content, i64 time);
void removeMessage(i64 id);
}  // namespace SdkPush

namespace SdkCrash {
void setUserId();  // writes the player's account into crash reports
void testCrash();
}  // namespace SdkCrash
