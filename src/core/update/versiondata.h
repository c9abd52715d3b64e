#pragma once
#include "core/data/json.h"

/// The versions of the packs, in the version file that UpdateVersionData keeps. For use while the game runs.
class VersionData {
 public:
  bool checkExitIsNewest() const;  // true if the server's file map of the extension pack must be fetched
  bool checkUIIsNewest() const;    // like checkExitIsNewest(), for the UI pack
  i64 getUISVersion() const;
  std::string exitMapName() const;  // the server's file map of the extension pack for this platform
  static constexpr const char* uiMapName = "suifileMap.db";

  void saveSfileMapMD5(const std::string& path);  // notes the MD5 of the extension pack's file map, which has just been fetched
  void saveExtVersion();                          // records that this file map is here, if it is the one that the server has announced
  void saveUIVersion();
  bool getIsShowNotice();  // whether to show the server's notice: true once a run at most, but always without the server's version file

 private:
  std::string platformKey() const;  // the field of the server's version file with the MD5 of the file map exitMapName()
  std::string mapMd5;
  bool noticeShown = false;
};
