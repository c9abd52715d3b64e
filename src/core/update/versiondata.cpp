#include "core/update/versiondata.h"

#include "base/parts.h"
#include "core/data/settings.h"
#include "core/update/places.h"
#include "core/update/updateversiondata.h"
#include "platform/os/device.h"
#include "platform/os/md5.h"

static const Service<VersionData> service{Life::Game, 31};

static i64 ours(std::string_view key) { return asInteger(member(the<UpdateVersionData>().getVersionInfo(), key), 0); }
static i64 theirs(std::string_view key) { return asInteger(member(the<UpdateVersionData>().getServerVersionInfo(), key), 0); }

/// Whether the server's file map of a pack must be fetched: it is newer, or the version came with the program, but not the file map.
static bool mustFetch(std::string_view version, const std::string& map) {
  return theirs(version) > ours(version) || (theirs(version) > 0 && !std::filesystem::exists(packagePath() / map));
}
bool VersionData::checkExitIsNewest() const { return mustFetch("exitVersion", exitMapName()); }
bool VersionData::checkUIIsNewest() const { return mustFetch("uiVersion", uiMapName); }
i64 VersionData::getUISVersion() const { return theirs("uiVersion"); }

std::string VersionData::platformKey() const {
  return text("%s%s", the<Device>().isIos() ? "ios" : "android", the<Config>().packOptimize ? "_all" : "");
}
std::string VersionData::exitMapName() const {
  return text("sexitfileMap%s%s.db", the<Device>().isIos() ? "Ios" : "Android", the<Config>().packOptimize ? "_all" : "");
}

void VersionData::saveSfileMapMD5(const std::string& path) { mapMd5 = md5OfFile(path); }
void VersionData::saveExtVersion() {
  auto& records = the<UpdateVersionData>();
  // If this isn't the file map that the server has announced, it is fetched again at the next start.
  if (mapMd5 != asText(member(records.getServerVersionInfo(), platformKey()), "0")) return;
  records.getVersionInfo()["exitVersion"] = theirs("exitVersion");  // the version of the extension pack
  records.saveVersion();
}
void VersionData::saveUIVersion() {
  auto& records = the<UpdateVersionData>();
  records.getVersionInfo()["uiVersion"] = theirs("uiVersion");
  records.saveVersion();
}
/// Whether to show the server's notice. Once the server's version file has asked for it, it counts as shown, and later calls return false.
bool VersionData::getIsShowNotice() {
  const Json& server = the<UpdateVersionData>().getServerVersionInfo();
  if (server.is_null()) return true;
  const Json& show = member(server, "showNotice");
  if (show.is_null() || show == false || show == 0) return false;
  if (noticeShown) return false;  // the player has only returned to the login
  noticeShown = true;
  return true;
}
