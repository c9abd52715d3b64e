#pragma once
#include "core/data/json.h"

/// The pack versions of the version file, while the game runs. It works on the records of UpdateVersionData.
class VersionData {
 public:
  bool checkExitIsNewest() const;  // true: the server's extension map must be fetched
  bool checkUIIsNewest() const;
  i64 getUISVersion() const;
  std::string exitMapName() const;  // depends on the platform
  static constexpr const char* uiMapName = "suifileMap.db";

  void saveSfileMapMD5(const std::string& path);  // of the extension map, just fetched
  void saveExtVersion();
  void saveUIVersion();
  bool getIsShowNotice();  // whether to show the server's notice: once a run at most

 private:
  std::string platformKey() const;
  std::string mapMd5;
  bool noticeShown = false;
};
