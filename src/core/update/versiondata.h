#pragma once
#include "core/data/json.h"

/// The pack versions of the version file, while the game runs. It works on the records that the update has read.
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
  bool getIsShowNotice();  // grants one notice a run

 private:
  std::string platformKey() const;
  std::string mapMd5;
  bool noticeShown = false;
};
