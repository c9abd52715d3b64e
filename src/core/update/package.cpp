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

/// The folders of files that differ from server to server.
static constexpr std::string_view serverFolders[] = {"res_android/ui/", "res_ios/ui/", "res_common/"};

/// Removes the files in serverFolders from a file map. Removes the whole map if it can't be read.
static void forgetServerFiles(Generated kind) {
  const fs::path path = packagePath() / generatedMapName(kind);
  if (!fs::exists(path)) return;
  try {
    FileMap map = readGeneratedMap(kind, Files::readAt(path).value_or(""));
    const auto isOfServer = [](std::string_view name) {
      return std::ranges::any_of(serverFolders, [&](auto folder) { return name.starts_with(folder); });
    };
    std::erase_if(map, [&](auto& entry) { return isOfServer(entry.first); });
    Files::write(path, writeGeneratedMap(kind, map));
  } catch (const Error& e) {
    log_error(e.what());
    fs::remove(path);
  }
}

void removeWhatBlocks(const std::string& name) {
  std::error_code none;
  std::vector<std::string> inTheWay;
  for (size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash + 1))
    if (const auto above = name.substr(0, slash); fs::is_regular_file(packagePath() / above, none)) inTheWay.push_back(above);
  const bool isFolder = fs::is_directory(packagePath() / name, none);
  if (isFolder)
    walkFolder(packagePath() / name, [&](auto& entry) {
      if (entry.is_regular_file(none)) inTheWay.push_back(fs::relative(entry.path(), packagePath()).generic_string());
    });
  for (auto& file : inTheWay) {
    auto* const records = maybe<UpdateFileMd5Data>();
    const bool isRecorded = records && !records->getFileMd5(file).empty();
    if (isRecorded) records->forgetMd5(file);
    if (auto* packs = maybe<FileMd5Data>()) packs->forget(file);
    fs::remove(packagePath() / file, none);
  }
  if (isFolder) fs::remove_all(packagePath() / name, none);
}

void forgetOldTiles(const FileEntry& map) {
  // `mark` holds the MD5 of the picture that the tiles beside it belong to.
  const fs::path folder = packagePath() / map.name;
  const fs::path mark = folder / "md5";
  if (Files::readAt(mark) == map.md5) return;
  std::error_code none;
  fs::remove_all(folder, none);
  removeWhatBlocks(map.name + "/md5");  // a file may stand where one of the folders above `folder` has to be
  fs::create_directories(folder, none);
  std::ofstream(mark) << map.md5;
}

void forgetDownloads() {
  std::error_code none;  // files go first: on a full disk they make room for the records
  for (auto folder : serverFolders) {
    const auto withoutSlash = folder.substr(0, folder.size() - 1);
    fs::remove_all(packagePath() / withoutSlash, none);
  }
  Sqlite::remove(packagePath() / "cfileMap.db");
  forgetServerFiles(Generated::Extension);
  forgetServerFiles(Generated::Ui);
  the<UpdateVersionData>().saveUpdateVersion2();  // the next check compares all files
}
