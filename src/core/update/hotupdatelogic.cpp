/*
 * Works through an update in three calls, in this order: checkVersion(), diffAllFile() and
 * startDownload(). The answer for version.json goes into UpdateVersionData and gives the version
 * that later addresses carry. The server's file map is then held against UpdateFileMd5Data to fill
 * downloadFiles. A pass moves each file out of that list, either recorded or into failFiles, and
 * the failed ones make up the next pass. The last two calls throw while `running` is set, so it is
 * cleared before a result is handed on.
 */
#include "core/update/hotupdatelogic.h"

#include "base/chance.h"
#include "base/log.h"
#include "core/data/settings.h"
#include "core/update/package.h"
#include "core/update/places.h"
#include "core/update/updatefilemd5data.h"
#include "core/update/updateversiondata.h"
#include "core/web/url.h"
#include "platform/os/clock.h"
#include "platform/os/userdefaults.h"

namespace {
constexpr i64 speedOfAll = 2000 * 1024, speedOfEach = 99999 * 1024;  // limits in bytes a second, for all files together and for each
constexpr int mostRepeats = 3;                                       // of a request, of each file, and then of all files that have failed
constexpr const char* DB_KEY_SECONDARY_UPDATE = "isSecondaryUpdate";
/// The time makes an address differ from those of earlier requests, so that no cache on the way answers with an old file.
std::string timeText() { return Url::toText(the<Clock>().wallTime()); }
}  // namespace

// File names are appended to this address as it is, so UpdateURL has to end with a slash;
// setUpdateUrl() adds one by itself.
HotUpdateLogic::HotUpdateLogic() : updateUrl(the<Config>().UpdateURL), versionCode(timeText()) {}

bool HotUpdateLogic::isValidServerCode(std::string_view code) {
  // Without the cast, a byte above 127 could reach isalnum() as a negative number, which is
  // undefined.
  const auto fits = [](char c) { return std::isalnum(std::uint8_t(c)) || c == '.' || c == '_' || c == '-'; };
  return !code.empty() && code.size() <= 64 && std::ranges::all_of(code, fits);
}
std::string HotUpdateLogic::addVersionParam(std::string_view url, std::string_view v) const {
  return text("%s?v=%s&version=%s", url, v, versionCode);
}
void HotUpdateLogic::pushFile(Download file) {
  const bool hasSpeedLimits = the<Config>().packOptimize;
  if (hasSpeedLimits) file.speed = speedOfEach;
  downloader->pushFile(std::move(file));
}

// ---- whether there is an update ----

void HotUpdateLogic::checkVersion(std::function<void(VersionCheck)> callback) {
  versionCallback = std::move(callback);
  running = true;
  requestVersion();
}
void HotUpdateLogic::requestVersion() {
  const auto newEachTime = timeText() + std::to_string(upTo(65536));
  requests.cancel();
  requests.send({.url = addVersionParam(updateUrl + "version.json", newEachTime)}, [this](const HttpAnswer& answer) { onVersion(answer); });
}
void HotUpdateLogic::onVersion(const HttpAnswer& answer) {
  const bool hasFailed = answer.status != 200;
  if (hasFailed) {
    release_print(text("%sversion.json: %s %s", updateUrl, answer.status, answer.error));
    // The first check sends up to four requests: one and three repeats. The count isn't set back,
    // so once it is used up, a later check gives up at its first failure.
    if (checkVerRetryTimes < mostRepeats) {
      ++checkVerRetryTimes;
      return requestVersion();
    }
    running = false;
    return versionCallback({.failure = NoAnswer});
  }
  running = false;
  Json record = parseJson(answer.body);
  if (!UpdateVersionData::isVersionRecord(record)) {
    release_print(
        text("%sversion.json must have numbers for updataVersion and exitVersion, but is: %s", updateUrl, answer.body.substr(0, 200)));
    // An object or array without the two numbers gives NoVersion, and a bare value such as a
    // string gives Unreadable. Neither is requested again.
    return versionCallback({.failure = record.is_structured() ? NoVersion : Unreadable});
  }
  auto& data = the<UpdateVersionData>();
  // Read before the record is moved away.
  versionCode = asText(record["updataVersion"]);
  data.setServerVersionInfo(std::move(record));
  versionCallback({.isNewest = data.checkIsNewest(serverCode)});
}

// ---- which files it changes ----

/// Prepares a comparison of files, which diffAllFile() then begins.
void HotUpdateLogic::preDiffFile() {
  if (running || the<UpdateVersionData>().getServerVersionInfo().is_null()) throw Error("checkVersion before");
  stopDownload();  // clears the results of the last comparison, too
  // Set only now, since stopDownload() clears it through end().
  running = true;
}
/// Fetches the server's file map, a database. onServerMap() compares it with the client's files, and calls back.
void HotUpdateLogic::diffAllFile(std::function<void(bool, i64, i64)> callback) {
  preDiffFile();
  diffCallback = std::move(callback);
  downloader = std::make_unique<Downloader>([this](const Downloaded& map) { onServerMap(map); });
  downloader->setSpeed(speedOfAll);
  const std::string v = asText(member(the<UpdateVersionData>().getServerVersionInfo(), "updataVersion"));
  const std::string map = UpdateVersionData::serverMapName(serverCode);
  pushFile({.path = packagePath() / map, .url = addVersionParam(updateUrl + map, v), .whole = Download::Database});
}
void HotUpdateLogic::onServerMap(const Downloaded& map) {
  end();
  unsaved = map.unsaved;
  if (!map.arrived) {
    release_print(text("%s: %s", map.path.filename().string(), map.error));
    return diffCallback(false, 0, 0);
  }
  the<UpdateVersionData>().saveSfileMapMD5(map.md5);
  FileMap served;
  try {
    served = readFileMap(map.path, Naming::WithMd5);
  } catch (const Error& e) {
    log_error(e.what());
    return diffCallback(false, 0, 0);
  }
  for (auto& [name, file] : served) {
    // A file that the client has no record of counts as having an empty MD5, and so differs. Files
    // that the server no longer lists are left as they are.
    if (!the<UpdateFileMd5Data>().checkNeedDown(name, file.md5)) continue;
    downloadSize += file.size;
    downloadFiles.emplace(name, file);
  }
  downloadFileNum = i64(downloadFiles.size());
  diffCallback(true, downloadSize, downloadFileNum);
}

// ---- fetching these files ----

void HotUpdateLogic::startDownload(std::function<void(bool, const FileMap&)> callback, Progress progress_) {
  if (running) throw Error("an update is already running");
  downloadCallback = std::move(callback);
  progress = std::move(progress_);
  if (downloadFiles.empty()) return downloadCallback(true, {});
  // The records go before any file is replaced, so an interrupted update can't leave an MD5 that
  // no longer fits its file. If they can't be written, forgetMd5sOf() throws while `running` is
  // still false, and the call can be repeated.
  the<UpdateVersionData>().forgetMaps();
  the<UpdateFileMd5Data>().forgetMd5sOf(downloadFiles);
  startPass();
}
void HotUpdateLogic::startPass() {
  running = true;
  unsaved = false;
  downloadedSize = downloadedFileNum = 0;
  failFiles.clear();
  downloader = std::make_unique<Downloader>([this](const Downloaded& file) { onDownloaded(file); });
  downloader->setSpeed(speedOfAll);
  progress(0, downloadSize, 0, downloadFileNum);
  pushes = after(0.1, [this] {  // never within the callback that leads here
    for (auto& [name, file] : downloadFiles) push(file);
  });
}
void HotUpdateLogic::push(const FileEntry& file) {
  removeWhatBlocks(file.name);
  const std::string& nameOnServer = file.filename;  // the same name with the MD5 in it
  pushFile({.path = packagePath() / file.name,
            .url = addVersionParam(updateUrl + Url::pathOf(nameOnServer), file.md5),
            .md5 = file.md5,
            .longest = file.size});
}
void HotUpdateLogic::onDownloaded(const Downloaded& done) {
  const std::string name = done.path.lexically_relative(packagePath()).generic_string();
  const auto at = downloadFiles.find(name);
  if (at == downloadFiles.end()) return;
  const FileEntry& file = at->second;
  // Set even if recording fails below, since the file on the device has changed by then.
  if (done.arrived) hasReplacedFile = true;
  const bool isRecorded = done.arrived && the<UpdateFileMd5Data>().updateFileMd5(name, file.md5, file.size);
  if (isRecorded) {
    downloadedSize += file.size;
    ++downloadedFileNum;
    downloadFiles.erase(at);
  } else {
    release_print(text("%s: %s", name, done.error));
    const bool lacksOnlyRecord = done.arrived;  // the file is here, but couldn't be recorded
    if (done.unsaved || lacksOnlyRecord) unsaved = true;
    // The counts outlast a pass. A file that keeps failing is asked for four times in the first
    // pass and once in each of the three repeated ones, seven times in all.
    int& repeats = retryTime[name];
    if (repeats < mostRepeats) {
      ++repeats;
      return push(file);
    }
    failFiles.insert(downloadFiles.extract(at));
  }
  progress(downloadedSize, downloadSize, downloadedFileNum, downloadFileNum);
  // A file that is tried again stays in the list and keeps the pass open, so an empty list means
  // that each one is recorded or has failed.
  if (downloadFiles.empty()) endPass();
}
void HotUpdateLogic::endPass() {
  end();
  if (failFiles.empty()) return downloadCallback(true, {});
  // Done even when no pass is left, so that startDownload() can be called again for the failed
  // files without a new comparison.
  downloadFiles = failFiles;
  downloadFileNum = i64(downloadFiles.size());
  downloadSize = 0;
  for (auto& [name, file] : downloadFiles) downloadSize += file.size;
  if (downloadRetryTimes < mostRepeats) {
    ++downloadRetryTimes;
    return startPass();
  }
  // This is failFiles itself, not a copy: the next pass or stopDownload() empties it.
  downloadCallback(false, failFiles);
}

// The timer has to stop together with the downloader: if a pass ends within its first 0.1 seconds,
// push() would otherwise use a downloader that is gone.
void HotUpdateLogic::end() {
  running = false;
  pushes.stop();
  downloader.reset();
}
void HotUpdateLogic::pauseDownload() { end(); }
// Needs a new comparison before startDownload(), which takes an empty list for success. Files get
// their repeats back, but downloadRetryTimes stays.
void HotUpdateLogic::stopDownload() {
  end();
  downloadFiles.clear();
  failFiles.clear();
  retryTime.clear();
  downloadSize = downloadFileNum = 0;
}

bool HotUpdateLogic::isSecondaryUpdate() const { return the<UserDefaults>().getBool(DB_KEY_SECONDARY_UPDATE); }
void HotUpdateLogic::setSecondaryUpdate(bool value) { the<UserDefaults>().setBool(DB_KEY_SECONDARY_UPDATE, value); }
