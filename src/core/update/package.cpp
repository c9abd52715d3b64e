#include "core/update/package.h"

#include <fstream>

#include "base/log.h"
#include "base/run.h"
#include "core/update/filemap.h"
#include "core/update/filemd5data.h"
#include "core/update/places.h"
#include "core/update/updatefilemd5data.h"
#include "core/update/updateversiondata.h"
#include "platform/os/files.h"
#include "platform/os/sqlite.h"
#include "platform/os/walk.h"

namespace fs = std::filesystem;

static constexpr std::string_view ofServer[] = {"res_android/ui/", "res_ios/ui/", "res_common/"};

static void forgetIn(Generated kind) {
  const fs::path path = packagePath() / generatedMapName(kind);
  if (!fs::exists(path)) return;
  try {
    FileMap map = readGeneratedMap(kind, Files::readAt(path).value_or(""));
    std::erase_if(map,
                  [](auto& entry) { return std::ranges::any_of(ofServer, [&](auto folder) { return entry.first.starts_with(folder); }); });
    Files::write(path, writeGeneratedMap(kind, map));
  } catch (const Error& e) {
    log_error(e.what());
    fs::remove(path);
  }
}

void makeWayFor(const std::string& name) {
  std::error_code none;
  std::vector<std::string> inTheWay;
  for (size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash + 1))
    if (const auto above = name.substr(0, slash); fs::is_regular_file(packagePath() / above, none)) inTheWay.push_back(above);
  const bool folder = fs::is_directory(packagePath() / name, none);
  if (folder)
    walkFolder(packagePath() / name, [&](auto& entry) {
      if (entry.is_regular_file(none)) inTheWay.push_back(fs::relative(entry.path(), packagePath()).generic_string());
    });
  for (auto& gone : inTheWay) {
    if (auto* files = maybe<UpdateFileMd5Data>(); files && !files->getFileMd5(gone).empty()) files->updateFileMd5(gone, "", 0);
    if (auto* packs = maybe<FileMd5Data>()) packs->forget(gone);
    fs::remove(packagePath() / gone, none);
  }
  if (folder) fs::remove_all(packagePath() / name, none);
}

void forgetOldTiles(const FileEntry& map) {
  // `mark` holds the MD5 of the picture that the tiles beside it belong to.
  const fs::path folder = packagePath() / map.name, mark = folder / "md5";
  if (Files::readAt(mark) == map.md5) return;
  std::error_code none;
  fs::remove_all(folder, none);
  makeWayFor(map.name + "/md5");
  fs::create_directories(folder, none);
  std::ofstream(mark) << map.md5;
}

void forgetDownloads() {
  std::error_code none;  // files go first: on a full disk they make room for the records
  for (auto folder : ofServer) fs::remove_all(packagePath() / folder.substr(0, folder.size() - 1), none);
  Sqlite::remove(packagePath() / "cfileMap.db");
  forgetIn(Generated::Extension);
  forgetIn(Generated::Ui);
  the<UpdateVersionData>().saveUpdateVersion2();
}
