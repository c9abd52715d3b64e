#include "core/update/downloadextlogic.h"

#include "base/log.h"
#include "core/ask/corequestions.h"
#include "core/data/settings.h"
#include "core/update/filemd5data.h"
#include "core/update/package.h"
#include "core/update/places.h"
#include "core/update/updateversiondata.h"
#include "core/update/versiondata.h"
#include "core/web/url.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"

static const Service<DownloadExtLogic> service{Life::Game, 33};
static const LoadingStep step{LoadingStep::AllControllers + 10, "extension map", [] { the<DownloadExtLogic>().loadExitDB(); }};

namespace {
constexpr i64 lowSpeed = 150 * 1024, highSpeed = 99999 * 1024;  // bytes a second
constexpr size_t slots = 3;                                     // files that are fetched at a time
constexpr int triesInSeries = 3;                                // how often a file that fails is tried in a row
constexpr int mostFailures = 4;                                 // a file that has failed in so many series isn't fetched in the background
constexpr i64 longestVoice = 2 << 20;                           // bytes
// Seconds until a failed tile may be fetched again, since the map asks for it again and again. Each further failure adds ten seconds.
constexpr double tilePause = 10, longestTilePause = 300;

/// v: the file's MD5 or version. It gives a changed file another address, so that no cache on the way answers with the old one.
std::string address(std::string_view name, std::string_view v) {
  return text("%s%s?v=%s", the<Config>().DownLoadURL, Url::pathOf(name), v);
}
i64 bytesOf(DownloadExtLogic::Speed speed) { return speed == DownloadExtLogic::Speed::High ? highSpeed : lowSpeed; }
std::string takeLast(DownloadExtLogic::Names& names) {
  std::string name = std::move(names.back());
  names.pop_back();
  return name;
}
}  // namespace

// ---- asking for files ----

DownloadExtLogic::Names DownloadExtLogic::missing(const Names& files) const {
  Names out;
  const auto isHere = [](auto& name) { return the<FileMd5Data>().getExitIsDown(name); };
  std::ranges::remove_copy_if(files, std::back_inserter(out), isHere);
  return out;
}
DownloadExtLogic::Names DownloadExtLogic::missingUI(const Names& files) const {
  Names out;
  const auto isHere = [](auto& name) { return the<FileMd5Data>().getUIIsDown(name); };
  std::ranges::remove_copy_if(files, std::back_inserter(out), isHere);
  return out;
}
void DownloadExtLogic::addDown(const Names& files, Speed speed) {
  for (auto& name : files)
    if (!inFlight.contains(packagePath() / name)) extension.push_back({name, speed});
  fetchMoreSoon();
}
void DownloadExtLogic::addDownUI(const Names& files) {
  for (auto& name : files)
    if (!inFlight.contains(packagePath() / name)) uiFiles.push_back(name);
  fetchMoreSoon();
}
void DownloadExtLogic::replaceWaiting(Names& waiting, Names files) {
  const auto failsTooOften = [this](auto& name) { return failures[name] >= mostFailures; };
  std::erase_if(files, failsTooOften);
  waiting = std::move(files);
  fetchMoreSoon();
}
void DownloadExtLogic::clearAllUI() {
  allUI.clear();
  uiFiles.clear();
}

void DownloadExtLogic::loadExitDB() {
  // Reads the file map also after a failure, as there may be an older one.
  downExitMapFile(the<VersionData>().exitMapName(), [](bool) { the<FileMd5Data>().downExitDb(); });
}
void DownloadExtLogic::loadUIDB(std::function<void()> fetchFiles) {
  if (!the<Config>().uiPack) return;  // without the pack, there are no files to fetch either
  downUIMapFile(VersionData::uiMapName, [fetchFiles = std::move(fetchFiles)](bool newest) {
    the<FileMd5Data>().downUIDb(newest);
    if (fetchFiles) fetchFiles();
  });
}
/// Fetches the file map of the extension pack, here called "exit", unless ours is the newest.
void DownloadExtLogic::downExitMapFile(const std::string& file, std::function<void(bool)> callback) {
  const bool isOursOld = the<VersionData>().checkExitIsNewest();  // the function's name says the opposite of what it returns
  if (!isOursOld) return callback(true);
  fetchFileMap(file, asInteger(member(the<UpdateVersionData>().getServerVersionInfo(), "exitVersion"), 0), std::move(callback));
}
void DownloadExtLogic::downUIMapFile(const std::string& file, std::function<void(bool)> callback) {
  const bool isOursOld = the<VersionData>().checkUIIsNewest();  // the function's name says the opposite of what it returns
  if (!isOursOld) return callback(true);
  fetchFileMap(file, the<VersionData>().getUISVersion(), std::move(callback));
}
void DownloadExtLogic::fetchFileMap(const std::string& file, i64 version, std::function<void(bool)> callback) {
  push({.kind = Job::Database,
        .name = file,
        .download =
            {.path = packagePath() / file, .url = address(file, std::to_string(version)), .speed = highSpeed, .whole = Download::Database},
        .tries = -1,                       // one try more than other files get: nothing of a pack can be fetched without its file map
        .ended = {std::move(callback)}});  // called also after a failure, as there may be an older file map
}
void DownloadExtLogic::downYuyinFile(const std::filesystem::path& path, const std::string& url, std::function<void(bool)> callback) {
  const auto inside = path.lexically_normal().lexically_relative(ChatVoicePath());
  if (!isSafeName(inside.generic_string()) || !url.starts_with(the<Config>().ChatVoiceServer + "/")) {
    log_error("refused a voice message that isn't on the voice server, or whose file name isn't safe");
    return callback(false);
  }
  push({.kind = Job::Voice,
        .name = path,
        .download = {.path = path, .url = url, .speed = highSpeed, .longest = longestVoice},
        .ended = {std::move(callback)}});
}
void DownloadExtLogic::downUIFile(const std::string& path, std::function<void(bool)> callback) {
  if (!isResourceName(path)) {
    log_error(text("refused to download a picture with an invalid name: %s", path));
    if (callback) callback(false);
    return;
  }
  const auto offered = the<FileMd5Data>().getUIServerInfo(path);
  Download download{.path = packagePath() / path, .url = address(path, offered ? offered->md5 : "0"), .speed = highSpeed};
  if (offered)
    download.md5 = offered->md5;
  else
    download.whole = Download::Picture;  // without a digest, only checks that the picture is complete
  push({.kind = Job::Ui, .name = path, .download = download, .size = offered ? offered->size : 0, .ended = {std::move(callback)}});
}

// ---- tiles around the player ----

/// Only notes the tile: resortMapPicList() has it fetched.
void DownloadExtLogic::downMapPic(const std::string& path, const std::string& map, i64 key) {
  if (isResourceName(path) && !isDownMapPic(map, key)) wantedTiles[path] = {.name = path, .map = map, .key = key};
}
/// Chooses which of the noted tiles are fetched next, the last of them first. Reports those that are here already.
void DownloadExtLogic::resortMapPicList(const Names& paths) {
  nextTiles.clear();
  for (auto& path : paths) {
    const auto at = wantedTiles.find(path);
    if (at == wantedTiles.end()) continue;
    const MapTile& tile = at->second;
    if (isDownMapPic(tile.map, tile.key))
      dispatch(Event::MapPicReady{path});
    else if (!inFlight.contains(packagePath() / path) && the<Clock>().now() >= pausedUntil[path])
      nextTiles.push_back(tile);
  }
  fetchNext();
}
/// Ends the pause of tiles that have failed, and forgets their failures: if one fails again, its pause is as short as after the first time.
void DownloadExtLogic::lineIsBack() {
  for (auto& [tile, until] : pausedUntil) failures.erase(tile);
  pausedUntil.clear();
}
void DownloadExtLogic::fetchPriorityTile() {
  const MapTile tile = std::move(nextTiles.back());
  nextTiles.pop_back();
  const auto path = packagePath() / tile.name;
  const auto map = the<FileMd5Data>().getExitServerInfo(tile.map);
  fetchMoreSoon();
  if (!wantedTiles.contains(tile.name) || isDownMapPic(tile.map, tile.key) || inFlight.contains(path)) return;
  push({.kind = Job::PriorityTile,
        .name = tile.name,
        .download = {.path = path, .url = address(tile.name, map ? map->md5 : "0"), .speed = highSpeed, .whole = Download::Picture},
        .tile = tile});
}

// ---- which file is fetched next ----

void DownloadExtLogic::fetchMoreSoon() {
  next = after(0, [this] {
    fetchNext();
    checkDownAll();
  });
}
void DownloadExtLogic::fetchNext() {
  const auto freeSlots = [this] { return inFlight.size() < slots ? slots - inFlight.size() : 0; };
  if (freeSlots() == 0) return;
  if (!urgent.empty()) {
    Job job = std::move(urgent.front());
    urgent.erase(urgent.begin());
    fetchMoreSoon();
    return push(std::move(job));
  }
  if (!nextTiles.empty()) return fetchPriorityTile();
  if (freeSlots() < 2) return;                       // the last free slot is kept for tiles around the player and other urgent files
  if (!uiFiles.empty()) fetchUI(takeLast(uiFiles));  // no return: a file of the extension pack may begin at the same time
  if (!extension.empty()) {
    const Wish wish = std::move(extension.back());
    extension.pop_back();
    return fetchExtension(wish.name, wish.speed);
  }
  if (tiles.hasWaiting()) return fetchTile();
  if (freeSlots() < slots) return;  // whole packs come only when nothing else is fetched
  if (!allDown.empty()) fetchExtension(takeLast(allDown), Speed::Low);
  if (!allUI.empty()) fetchUI(takeLast(allUI));
}
void DownloadExtLogic::fetchUI(const std::string& name) {
  const auto offered = the<FileMd5Data>().getUIServerInfo(name);
  fetchMoreSoon();  // also if this file needs no download
  if (!offered || inFlight.contains(packagePath() / name) || the<FileMd5Data>().getUIIsDown(name)) return;
  push({.kind = Job::Ui,
        .name = name,
        .download = {.path = packagePath() / name, .url = address(name, offered->md5), .md5 = offered->md5, .speed = lowSpeed},
        .size = offered->size});
}
void DownloadExtLogic::fetchExtension(const std::string& name, Speed speed) {
  const auto offered = the<FileMd5Data>().getExitServerInfo(name);
  fetchMoreSoon();  // even if this file isn't needed, others may wait
  if (!offered) return;
  const bool comesInTiles = offered->row > 0;
  if (comesInTiles) return tiles.expand(*offered);
  if (inFlight.contains(packagePath() / name) || the<FileMd5Data>().getExitIsDown(name)) return;
  push({.kind = Job::Extension,
        .name = name,
        .download =
            {.path = packagePath() / name, .url = address(offered->filename, offered->md5), .md5 = offered->md5, .speed = bytesOf(speed)},
        .size = offered->size});
}
void DownloadExtLogic::fetchTile() {
  const auto tile = tiles.next();
  fetchMoreSoon();  // also if this tile isn't needed
  if (!tile || inFlight.contains(packagePath() / tile->name)) return;
  const auto offeredMap = the<FileMd5Data>().getExitServerInfo(tile->map);
  push({.kind = Job::Tile,
        .name = tile->name,
        .download = {.path = packagePath() / tile->name,
                     .url = address(tile->name, offeredMap->md5),
                     .speed = lowSpeed,
                     .whole = Download::Picture},
        .tile = *tile});
}

// ---- files that have arrived or failed ----

DownloadExtLogic::Job* DownloadExtLogic::find(const std::filesystem::path& path) {
  if (const auto at = inFlight.find(path); at != inFlight.end()) return &at->second;
  const auto waiting = std::ranges::find(urgent, path, [](auto& job) { return job.download.path; });
  return waiting == urgent.end() ? nullptr : &*waiting;
}
void DownloadExtLogic::push(Job job) {
  if (Job* const same = find(job.download.path)) {  // the file comes already, and now for one more who waits for it
    std::ranges::move(job.ended, std::back_inserter(same->ended));
    return;
  }
  if (inFlight.size() < slots)
    begin(std::move(job));
  else
    urgent.push_back(std::move(job));
}
void DownloadExtLogic::createDownloader() {
  downloader = std::make_unique<Downloader>([this](const Downloaded& file) { onEnded(file); });
  constexpr i64 usual = 150;
  constexpr i64 most = 1 << 20;
  const i64 kilobytes = asInteger(member(the<UpdateVersionData>().getServerVersionInfo(), "speed"), usual);  // a second
  downloader->setSpeed(std::clamp<i64>(kilobytes, 0, most) * 1024);
}
void DownloadExtLogic::begin(Job job) {
  if (!downloader) createDownloader();
  const bool hasSpeedLimits = the<Config>().packOptimize;
  if (!hasSpeedLimits) job.download.speed = 0;
  if (job.kind != Job::Voice) removeWhatBlocks(job.name);  // voice messages have a folder of their own, where nothing blocks them
  if (job.size) job.download.longest = job.size;
  ++job.tries;
  downloader->pushFile(job.download);
  inFlight.insert_or_assign(job.download.path, std::move(job));
}
void DownloadExtLogic::onEnded(const Downloaded& file) {
  const auto at = inFlight.find(file.path);
  if (at == inFlight.end()) return;
  Job job = std::move(inFlight.extract(at).mapped());
  const bool hadLastFailed = std::exchange(hasLastFailed, !file.arrived);
  if (file.arrived) {
    succeeded(job);
  } else {
    // Of several failures in a row, only the first is logged: with a wrong address or without a connection, all files fail. But each
    // damaged file is named.
    const bool isDamaged = file.error.starts_with("md5 file failed");
    if (!hadLastFailed || isDamaged) release_print(text("%s: %s", job.download.url, file.error));
    failed(std::move(job));
  }
  fetchNext();
  checkDownAll();
}
void DownloadExtLogic::succeeded(const Job& job) {
  auto& maps = the<FileMd5Data>();
  switch (job.kind) {
    case Job::Extension:
      maps.updateFileMd5(job.name, job.download.md5, job.size);
      dispatch(Event::DownloadEnd{job.name});
      break;
    case Job::Ui:
      maps.updateUIMd5(job.name, job.download.md5, job.size);
      dispatch(Event::DownloadEnd{job.name});
      break;
    case Job::Tile: {
      const bool complete = tiles.noteArrival(job.tile);
      dispatch(Event::MapTileArrived{job.tile.map, job.name, complete});
      if (const auto map = maps.getExitServerInfo(job.tile.map); complete && map) {
        maps.updateFileMd5(map->name, map->md5, map->size);
        dispatch(Event::DownloadEnd{job.tile.map});
      }
      break;
    }
    case Job::PriorityTile:
      tiles.markFetched(job.tile);
      dispatch(Event::MapPicReady{job.name});
      break;
    case Job::Voice:
    case Job::Database: break;
  }
  callEnded(job, true);
}
void DownloadExtLogic::failed(Job job) {
  const bool isTriedOnlyOnce = job.kind == Job::Voice || job.kind == Job::PriorityTile;
  if (!isTriedOnlyOnce && job.tries < triesInSeries) return push(std::move(job));
  const int series = ++failures[job.name];
  if (job.kind == Job::PriorityTile) pausedUntil[job.name] = the<Clock>().now() + std::min(tilePause * series, longestTilePause);
  callEnded(job, false);
}
void DownloadExtLogic::callEnded(const Job& job, bool arrived) {
  for (auto& ended : job.ended)
    if (ended) protect(job.name, [&] { ended(arrived); });
}
/// Ends the downloader once there is nothing left to fetch.
void DownloadExtLogic::checkDownAll() {
  const bool hasFiles = !urgent.empty() || !extension.empty() || !uiFiles.empty() || !allDown.empty() || !allUI.empty();
  const bool hasTiles = !nextTiles.empty() || tiles.hasWaiting();
  if (!downloader || !inFlight.empty() || hasFiles || hasTiles) return;
  the<FileMd5Data>().saveMD5();
  downloader.reset();
}
