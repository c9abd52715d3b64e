#include "localserver/resourceserver.h"

#include <unistd.h>

#include <sstream>

#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "platform/os/sqlite.h"
#include "platform/os/walk.h"

namespace fs = std::filesystem;

ResourceServer::ResourceServer(Resources offered, int port)
    : resources(std::move(offered)), http([this](const WebRequest& request) { return handle(request); }, port) {
  std::lock_guard lock(mutex);  // the first request may come already
  build();
}
/// "map/1001.jpg/0_2.jpg" is a tile of the map picture "map/1001.jpg": its row and its column.
static void addFile(Resources& out, Resources::Pack& pack, const std::string& name, const std::string& content) {
  const size_t end = name.find(".jpg/");
  if (end == name.npos) {
    pack[name] = {content};
    return;
  }
  i64 row = 0, column = 0;
  std::istringstream place(name.substr(end + 5));
  place >> row;
  place.ignore();
  place >> column;
  auto& whole = pack[name.substr(0, end + 4)];
  whole.content += content;  // so that a changed tile changes the digest of the picture
  whole.row = std::max(whole.row, row + 1);
  whole.col = std::max(whole.col, column + 1);
  out.loose[name] = content;
}
Resources resourcesFrom(const fs::path& folder) {
  Resources out;
  i64 latest = 1;  // the latest change is the version
  const auto read = [&](const char* part, Resources::Pack& pack) {
    walkFolder(folder / part, [&](auto& entry) {
      if (!entry.is_regular_file()) return;
      const std::string name = fs::relative(entry.path(), folder / part).generic_string();
      addFile(out, pack, name, Files::readAt(entry.path()).value_or(""));
      const auto changed = std::chrono::file_clock::to_sys(entry.last_write_time()).time_since_epoch();
      latest = std::max<i64>(latest, std::chrono::duration_cast<std::chrono::seconds>(changed).count());
    });
  };
  read("update", out.update);
  read("extension", out.extension);
  read("ui", out.ui);
  // updataVersion 0: clients only compare the digests of the file map.
  out.version = {{"updataVersion", 0}, {"exitVersion", latest}, {"uiVersion", latest}};
  return out;
}

void ResourceServer::change(const std::function<void(Resources&)>& fn) {
  std::lock_guard lock(mutex);
  fn(resources);
  served.clear();
  build();
}

/// The name under which an update's file is served: its digest stands before its own name.
static std::string md5Name(const std::string& name, const std::string& digest) {
  const size_t slash = name.rfind('/') + 1;  // 0 if the name has no folder
  return name.substr(0, slash) + digest + name.substr(slash);
}

enum FileNames { Plain, WithDigest };
/// The bytes of a database that lists these files with their sizes and digests.
static std::string fileMap(const Resources::Pack& pack, FileNames names) {
  std::string path = fs::temp_directory_path() / "map-XXXXXX";
  ::close(::mkstemp(path.data()));
  Sqlite db(path);
  db.excuteNonQuery("begin");
  db.excuteNonQuery("create table fileMap(filename text, md5 text, size integer, row integer, col integer)");
  for (auto& [name, file] : pack) {
    const std::string digest = md5(file.content);
    db.excuteNonQuery("insert into fileMap values(?, ?, ?, ?, ?)",
                      {names == WithDigest ? md5Name(name, digest) : name, digest, i64(file.content.size()), file.row, file.col});
  }
  db.excuteNonQuery("commit");
  db.close();
  const std::string bytes = Files::readAt(path).value_or("");
  fs::remove(path);
  return bytes;
}

void ResourceServer::build() {
  Json version = resources.version;
  const std::string update = fileMap(resources.update, WithDigest);
  const std::string extension = fileMap(resources.extension, WithDigest);
  const std::string announced = resources.liesAboutMaps ? md5("another map") : md5(update);
  served["/sfileMap.db"] = update;  // handle() also answers requests for sfileMap1.db and the like by this file
  for (const char* key : {"android", "ios", "android_all", "ios_all"}) version[key] = md5(extension);
  for (const char* name : {"Android", "Ios", "Android_all", "Ios_all"}) served[text("/sexitfileMap%s.db", name)] = extension;
  served["/suifileMap.db"] = fileMap(resources.ui, Plain);
  // Clients look under the code of their game server: 1 on the local back-end, and 1.7.1.0 without any back-end.
  version["1"] = version["1.7.1.0"] = announced;
  served["/version.json"] = toJson(version);
  for (auto* pack : {&resources.update, &resources.extension})
    for (auto& [name, file] : *pack) served["/" + md5Name(name, md5(file.content))] = file.content;
  for (auto& [name, file] : resources.ui) served["/" + name] = file.content;
  for (auto& [name, content] : resources.loose) served["/" + name] = content;
}

WebResponse ResourceServer::handle(const WebRequest& request) {
  std::lock_guard lock(mutex);
  std::string path = request.path;
  if (path.starts_with("/sfileMap")) path = "/sfileMap.db";  // sfileMap1.db and the like are the same file
  if (resources.alwaysChanges && path == "/version.json") {
    resources.version["updataVersion"] = resources.version["updataVersion"].get<i64>() + 1;
    build();
  }
  const auto at = served.find(path);
  return at == served.end() ? WebResponse{404} : WebResponse{200, at->second};
}
