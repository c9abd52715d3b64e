#pragma once
#include "core/data/json.h"

/// The versions of the packs, in the version file that UpdateVersionData keeps. For use while the game runs.
class VersionData {
 public:
  bool checkExitIsNewest() const;  // true if the server's file map of the extension pack must be fetched
  bool checkUIIsNewest() const;
  i64 getUISVersion() const;
  std::string exitMapName() const;  // the server's file map of the extension pack for this platform
  static constexpr const char* uiMapName = "suifileMap.db";

  void saveSfileMapMD5(const std::string& path);  // notes the MD5 of the extension pack's file map, which has just been fetched
  void saveExtVersion();
  void saveUIVersion();
  bool getIsShowNotice();  // whether to show the server's notice: once a run at most

 private:
  std::string platformKey() const;
  std::string mapMd5;
  bool noticeShown = false;
};
