#pragma once
#include "base/reflect.h"

/// The settings in which builds differ. They come from here, from assets/settings (lines of "name = value"), from user/settings, which
/// ./play writes anew, and from the environment (CLIENT_WEB_KEY=...); each of these overrides those before it.
struct Config {
  i64 FPS = 6000;  // the most frames in a second; more than the display shows are never drawn
  std::string ChatVoiceServer = "http://127.0.0.1:8081";
  std::string WebUrl = "http://127.0.0.1:8081";        // login bulletin, beacons, error reports
  std::string ServerWebUrl = "http://127.0.0.1:8081";  // recommended server, server list
  std::string SdkWebUrl = "http://127.0.0.1:8081";     // account and payment
  // UpdateURL: the address of updates; DownLoadURL: that of files fetched during play. Both end with a slash.
  std::string UpdateURL, DownLoadURL;
  std::string channel = "1";
  bool hasBackEnd() const { return channel != "0"; }  // if not, there is only the game server: no updates, accounts, payments or reports
  bool Debug = false, SHOWMEM = false, ProfilerEnabled = false;
  bool showSoCenterPoint = false;    // whether a point marks the middle of each figure on the map
  bool isOpenYinDao = true;          // whether a popup announces each newly opened system
  bool isShowGZH = false;            // whether the gift for following the public account is left out; see also reqReChargeBySdk in bridge.h
  std::optional<i64> width, height;  // the window's size; if neither is set, the window gets its last size, or one that fits
  /// Five numbers for each package of a platform: the platform, the package, the server that players must use there (0: none), and the
  /// lowest and highest index that the server list shows.
  List HIDE_SERVER_TAB{8, 1600, 800001, 1, 1, 8, 1700, 800002, 2, 2};

  std::optional<i64> clientVersion;   // the number of the package in which the client was installed
  std::optional<i64> zhuanfu;         // if set, only servers of this group are listed
  bool packOptimize = false;          // whether maps are fetched tile by tile, and downloads have a limit of speed
  bool IsUpdate = false;              // whether the list of the client's own files is opened at the start, and made if it is missing
  bool uiPack = false;                // whether pictures of the interface are fetched during play
  bool isNeedInit = false;            // whether the platform must report that it is ready before the login can open
  std::string WEB_KEY, WEB_KEY2;      // sign web requests; never shown or logged
  std::string packName;               // stands before the names of native iOS classes and methods
  std::vector<std::string> Recharge;  // "12=product": store products by attr1 * 10 + attr2
};

struct ForcedServer {
  i64 server = 0, lowest = 0, highest = 0;
};
std::optional<ForcedServer> forcedServer(const Config& config);  // the server that the settings force on this channel and package

/// Reads lines of "name = value". If a name or a value makes no sense, the error names the line, but never the value.
void readSettings(Config& config, std::string_view lines);
/// Reads the environment variables that begin with CLIENT_.
void readEnvironment(Config& config);
