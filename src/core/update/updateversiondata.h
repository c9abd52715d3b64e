#pragma once
#include "core/data/json.h"

/// The version file: the client's own, and that of the resource server.
class UpdateVersionData {
 public:
  Json& getVersionInfo();  // the client's own, read when first needed; if it can't be read, it counts as missing
  const Json& getServerVersionInfo() const { return serverVersion; }  // null before the server has sent it
  void setServerVersionInfo(Json record) { serverVersion = std::move(record); }
  static bool isVersionRecord(const Json& record);

  void saveVersion();
  void saveSfileMapMD5(std::string md5) { mapMd5 = std::move(md5); }  // the MD5 of the server's file map, which has just been fetched
  /// Records that the update for that server is complete. Returns whether the record has changed.
  bool saveUpdateVersion(const std::string& serverCode);
  void forgetMaps();          // call this before files change: they match no server's file map until the update is complete
  void saveUpdateVersion2();  // makes the next check compare all files
  bool checkIsNewest(const std::string& serverCode);
  static std::string serverMapName(std::string_view serverCode) { return text("sfileMap%s.db", serverCode); }

 private:
  std::string announcedMapMd5(const std::string& serverCode) const;
  Json version, serverVersion;
  std::string mapMd5;
};
