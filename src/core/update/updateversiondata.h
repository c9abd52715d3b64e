#pragma once
#include "core/data/json.h"

/// The version file: the client's own record, and the resource server's.
class UpdateVersionData {
 public:
  Json& getVersionInfo();                                             // ours, read on first need; one that can't be read counts as missing
  const Json& getServerVersionInfo() const { return serverVersion; }  // null before the server has told
  void setServerVersionInfo(Json record) { serverVersion = std::move(record); }
  static bool isVersionRecord(const Json& record);

  void saveVersion();
  void saveSfileMapMD5(std::string md5) { mapMd5 = std::move(md5); }  // of the server's file map, just fetched
  bool saveUpdateVersion();                                           // an update is complete; true when that brought us further
  void saveUpdateVersion2();                                          // compare everything afresh at the next check
  bool checkIsNewest();

 private:
  std::string announcedMapMd5() const;
  Json version, serverVersion;
  std::string mapMd5;
};
