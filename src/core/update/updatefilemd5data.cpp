#include "core/update/updatefilemd5data.h"

#include <fcntl.h>
#include <unistd.h>

#include "base/log.h"
#include "core/update/places.h"
#include "platform/os/device.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "platform/os/walk.h"
#include "platform/os/worker.h"

namespace fs = std::filesystem;

template <class F> static void eachFile(const fs::path& folder, F&& f) {
  walkFolder(folder, [&](auto& entry) {
    if (entry.is_regular_file())
      if (const std::string name = fs::relative(entry.path(), folder).generic_string(); isResourceName(name)) f(entry, name);
  });
}

/// Makes the client's file map from the one that came with the program, or from the installed files themselves if there is none.
static void makeClientMap(const fs::path& installed, const fs::path& package) {
  const fs::path target = package / "cfileMap.db";
  const fs::path beside = package / "cfileMap.db.new";
  Sqlite::remove(target);
  Sqlite::remove(beside);
  std::error_code none;
  const bool copied = fs::copy_file(installed / "cfileMap.db", beside, none);
  Sqlite db(beside);
  db.excuteNonQuery("begin");
  if (!copied) {
    db.excuteNonQuery("create table fileMap(filename text, md5 text, size integer, row integer, col integer)");
    eachFile(installed, [&](auto& entry, const std::string& name) {
      db.excuteNonQuery("insert into fileMap values(?, ?, ?, 0, 0)", {name, md5OfFile(entry.path()), i64(entry.file_size())});
    });
  }
  // Files of earlier downloads hide the installed ones, but no record says any more what they are. Without an MD5, they count as outdated.
  eachFile(package, [&](auto&, const std::string& name) { db.excuteNonQuery("update fileMap set md5 = '' where filename = ?", {name}); });
  const int result = db.excuteNonQuery("commit");
  db.close();
  const int file = ::open(beside.c_str(), O_RDONLY | O_CLOEXEC);
  const bool moved = result == 0 && file >= 0 && moveIntoPlace(file, beside, target);
  if (file >= 0) ::close(file);
  if (!moved) throw Error(text("%s can't be written", target.string()));
}

void UpdateFileMd5Data::loadDBFileMap(std::function<void(bool)> done) {
  if (cdb.isOpen() || loadUpdateDB()) return done(true);
  const auto failure = std::make_shared<std::string>();
  the<Worker>().run(
      [installed = the<Files>().getInstalledPath(), package = packagePath(), failure] {
        try {
          makeClientMap(installed, package);
        } catch (const std::exception& e) { *failure = e.what(); }
      },
      guard([this, failure, done = std::move(done)] {
        if (!failure->empty()) log_error(*failure);
        done(loadUpdateDB());
      }));
}
bool UpdateFileMd5Data::loadUpdateDB() {
  cfileMap.clear();
  try {
    const fs::path path = packagePath() / "cfileMap.db";
    if (!fs::exists(path) || !cdb.open(path)) return false;
    cdb.excute("pragma journal_mode = wal");  // each file is recorded at once, without waiting for the disk
    cdb.excuteNonQuery("pragma synchronous = normal");
    cdb.excuteNonQuery("create index if not exists byName on fileMap(filename)");
    cdb.each("select * from fileMap", {}, [this](const Sqlite::Row& row) {
      FileEntry e{.name = row.text(0),
                  .filename = row.text(0),  // the client's own file map has only one name for a file
                  .md5 = row.text(1),
                  .size = row.number(2),
                  .row = row.number(3),
                  .col = row.number(4)};
      cfileMap.insert_or_assign(e.name, std::move(e));
    });
    return true;
  } catch (const std::exception&) {
    cdb.close();
    return false;
  }
}

std::string UpdateFileMd5Data::getFileMd5(std::string_view name) const {
  const auto at = cfileMap.find(name);
  return at == cfileMap.end() ? std::string() : at->second.md5;
}
/// Records the MD5 of a file. A file that is already in the map keeps its old size there: updates only compare the MD5.
bool UpdateFileMd5Data::updateFileMd5(const std::string& name, const std::string& md5, i64 size) {
  const auto [at, isNew] = cfileMap.try_emplace(name, FileEntry{.name = name, .filename = name, .md5 = md5, .size = size});
  at->second.md5 = md5;
  // 0, 0: the file isn't cut into rows and columns of tiles
  const int result = isNew ? cdb.excuteNonQuery("insert into fileMap values(?, ?, ?, 0, 0)", {name, md5, size})
                           : cdb.excuteNonQuery("update fileMap set md5 = ? where filename = ?", {md5, name});
  if (result != 0) log_error(text("%s can't be recorded in the file map (SQLite error %s)", name, result));
  return result == 0;
}
void UpdateFileMd5Data::forgetMd5sOf(const FileMap& files) {
  cdb.excute("begin immediate");
  for (auto& [name, file] : files)
    if (cfileMap.contains(name)) forgetMd5(name);  // if the update is interrupted, the next one fetches the file again
  if (cdb.excuteNonQuery("commit") == 0) return;
  cdb.excuteNonQuery("rollback");
  throw Error("the file map can't be written");
}
bool UpdateFileMd5Data::checkNeedDown(std::string_view name, std::string_view md5) const {
  const std::string_view ofOtherSystem = the<Device>().isIos() ? "res_and" : "res_ios";
  if (name.starts_with(ofOtherSystem)) return false;
  return getFileMd5(name) != md5;
}
