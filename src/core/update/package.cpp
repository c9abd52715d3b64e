#include "core/update/package.h"

#include "base/log.h"
#include "base/run.h"
#include "core/update/filemap.h"
#include "core/update/updateversiondata.h"
#include "platform/os/files.h"
#include "platform/os/sqlite.h"

namespace fs = std::filesystem;

fs::path packagePath() { return the<Files>().getWritablePath() / "package"; }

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

void forgetDownloads() {
  Sqlite::remove(packagePath() / "cfileMap.db");
  forgetIn(Generated::Extension);
  forgetIn(Generated::Ui);
  the<UpdateVersionData>().saveUpdateVersion2();
  std::error_code none;
  for (auto folder : ofServer) fs::remove_all(packagePath() / folder.substr(0, folder.size() - 1), none);
}
