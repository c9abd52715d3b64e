#include "core/update/filemd5data.h"

#include "base/log.h"
#include "core/ask/corequestions.h"
#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/update/places.h"
#include "core/update/updatefilemd5data.h"
#include "core/update/versiondata.h"
#include "platform/os/files.h"

static const Service<FileMd5Data> service{Life::Game, 32};

FileMd5Data::FileMd5Data() : saver(every(20, [this] { saveMD5(); })) {
  listen<&FileMd5Data::onEnd, &FileMd5Data::onBackground>();
  if (the<Config>().IsUpdate) the<UpdateFileMd5Data>().loadDBFileMap([](bool) {});  // the game goes on without it, too
}
void FileMd5Data::onEnd(const Event::RunEnds&) { saveMD5(); }
void FileMd5Data::onBackground(const Event::EnterBackground&) { saveMD5(); }  // the player may not come back

// ---- the file maps ----

/// Downloads nothing: reads the file map of the extension pack ("exit") as it was last fetched.
void FileMd5Data::downExitDb() {
  auto& versions = the<VersionData>();
  versions.saveSfileMapMD5(packagePath() / versions.exitMapName());
  if (readServerMap(extensionPack, versions.exitMapName(), Naming::WithMd5)) versions.saveExtVersion();
  readClientMap(extensionPack);
  std::error_code none;
  // earlier builds kept the client's own file map in this folder
  std::filesystem::remove(packagePath() / "res_common" / generatedMapName(extensionPack.kind), none);
  ask(Ask::tryInitData{});  // begins to fetch the files that the client lacks
}
/// Downloads nothing: reads the file map of the UI pack as it was last fetched.
void FileMd5Data::downUIDb(bool newest) {
  if (readServerMap(uiPack, VersionData::uiMapName, Naming::Plain) && newest) the<VersionData>().saveUIVersion();
  readClientMap(uiPack);
}
bool FileMd5Data::readServerMap(Pack& pack, const std::string& name, Naming naming) {
  pack.server.clear();
  if (!std::filesystem::exists(packagePath() / name)) return false;
  try {
    pack.server = readFileMap(packagePath() / name, naming);
    return true;
  } catch (const Error& e) {
    log_error(e.what());
    return false;
  }
}
void FileMd5Data::readClientMap(Pack& pack) {
  const std::string name = generatedMapName(pack.kind);
  for (auto& place : {packagePath() / name, the<Files>().getInstalledPath() / name}) {
    const auto text = Files::readAt(place);
    if (!text || text->empty()) continue;
    try {
      FileMap stored = readGeneratedMap(pack.kind, *text);
      pack.client.merge(stored);  // merge() keeps the records of files that have arrived meanwhile: they are newer
      break;
    } catch (const Error& e) { log_error(e.what()); }
  }
  pack.loaded = true;
}

// ---- files that are here ----

static std::string_view md5Of(const FileMap& map, std::string_view name) {
  const auto at = map.find(name);
  return at == map.end() ? std::string_view() : at->second.md5;
}
static Found<FileEntry> entryOf(const FileMap& map, std::string_view name) {
  const auto at = map.find(name);
  return at == map.end() ? nullptr : &at->second;
}
/// Whether a file of the extension pack, here called "exit", needn't be downloaded as a whole.
bool FileMd5Data::getExitIsDown(std::string_view name) const {
  const auto offered = getExitServerInfo(name);
  if (!offered) return false;
  const bool comesInTiles = the<Config>().packOptimize && offered->row > 0;  // a map picture, whose tiles are fetched one by one
  return comesInTiles || md5Of(extensionPack.client, name) == offered->md5;
}
bool FileMd5Data::getUIIsDown(std::string_view name) const { return md5Of(uiPack.client, name) == md5Of(uiPack.server, name); }
/// What the server's file map says about a file of the extension pack.
Found<FileEntry> FileMd5Data::getExitServerInfo(std::string_view name) const { return entryOf(extensionPack.server, name); }
Found<FileEntry> FileMd5Data::getUIServerInfo(std::string_view name) const { return entryOf(uiPack.server, name); }

/// A file that is already in the map keeps its old size there: only the MD5 is ever compared.
void FileMd5Data::record(Pack& pack, const std::string& name, const std::string& md5, i64 size) {
  const auto [at, isNew] = pack.client.try_emplace(name, FileEntry{.name = name, .filename = name, .md5 = md5, .size = size});
  if (!isNew && at->second.md5 == md5) return;
  at->second.md5 = md5;
  pack.changed = true;
}
void FileMd5Data::updateFileMd5(const std::string& name, const std::string& md5, i64 size) { record(extensionPack, name, md5, size); }
void FileMd5Data::updateUIMd5(const std::string& name, const std::string& md5, i64 size) {
  record(uiPack, name, md5, size);
  saveUI();
}
void FileMd5Data::forget(const std::string& name) {
  for (auto* pack : {&extensionPack, &uiPack})
    if (pack->client.erase(name)) pack->changed = true;
}
void FileMd5Data::save(Pack& pack) {
  if (!pack.loaded || !pack.changed) return;  // writing the file map before it was read would lose its old content
  Files::write(packagePath() / generatedMapName(pack.kind), writeGeneratedMap(pack.kind, pack.client));
  pack.changed = false;
}
void FileMd5Data::saveMD5() {
  save(extensionPack);
  save(uiPack);
}
void FileMd5Data::saveUI() { save(uiPack); }
