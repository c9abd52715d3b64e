#include "core/update/updateversiondata.h"

#include "base/log.h"
#include "core/update/places.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"

static constexpr std::string_view fileName = "version.json";

bool UpdateVersionData::isVersionRecord(const Json& record) {
  return member(record, "exitVersion").is_number() && member(record, "updataVersion").is_number();
}
Json& UpdateVersionData::getVersionInfo() {
  if (!version.is_null()) return version;
  for (auto& place : {packagePath() / fileName, the<Files>().getInstalledPath() / fileName}) {
    version = parseJson(Files::readAt(place).value_or(""));
    if (isVersionRecord(version)) return version;
  }
  version = {{"updataVersion", 0}, {"exitVersion", 0}};  // older than anything
  return version;
}
void UpdateVersionData::saveVersion() { Files::write(packagePath() / fileName, toJson(getVersionInfo())); }

std::string UpdateVersionData::announcedMapMd5(const std::string& serverCode) const {
  return asText(member(serverVersion, serverCode), "0");
}
/// Records that the update is complete. If the fetched file map isn't the announced one, the record stays as it was, so that the next start
/// updates again. Returns whether the record has changed.
bool UpdateVersionData::saveUpdateVersion(const std::string& serverCode) {
  const Json before = getVersionInfo();
  const std::string announced = announcedMapMd5(serverCode);
  if (mapMd5 == announced) {
    version["updataVersion"] = serverVersion.at("updataVersion");
    version[serverCode] = mapMd5;
  } else {
    release_print(text("%s has the md5 %s, but version.json announces %s", serverMapName(serverCode), mapMd5, announced));
  }
  saveVersion();  // even an unchanged record: the first time, packagePath() has no such file yet
  return version != before;
}
/// The record's texts are the MD5s of the file maps that the client's files match, one for each server. Removes them all.
void UpdateVersionData::forgetMaps() {
  Json& record = getVersionInfo();
  for (auto field = record.begin(); field != record.end();) field = field->is_string() ? record.erase(field) : std::next(field);
  saveVersion();
}
/// Forgets the version of the client's files, so that the next check compares them all.
void UpdateVersionData::saveUpdateVersion2() {
  getVersionInfo()["updataVersion"] = 0;  // older than anything
  forgetMaps();                           // where the server's version is 0, the check only compares the MD5s of file maps
}
bool UpdateVersionData::checkIsNewest(const std::string& serverCode) {
  const auto& theirs = serverVersion.at("updataVersion");
  const bool mayBeNewest = theirs == 0 || theirs == getVersionInfo().at("updataVersion");  // 0: the MD5 alone decides
  if (!mayBeNewest) return false;
  const std::string announced = announcedMapMd5(serverCode);
  // The client must have the announced file map, and have completed the update to it.
  return announced == md5OfFile(packagePath() / serverMapName(serverCode)) &&
         announced == asText(member(getVersionInfo(), serverCode), "0");
}
