#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"
#include "platform/os/sqlite.h"

/// The files that the client has, with their MD5: the map that an update compares with the server's.
class UpdateFileMd5Data : public Owner {
 public:
  /// Opens the map, and makes it first, off the main thread, when there is none that can be read.
  void loadDBFileMap(std::function<void(bool ready)> done);
  bool isReady() const { return cdb.isOpen(); }
  std::string getFileMd5(std::string_view name) const;                            // empty for a file that isn't recorded
  bool updateFileMd5(const std::string& name, const std::string& md5, i64 size);  // false: it could not be recorded
  bool checkNeedDown(std::string_view name, std::string_view md5) const;
  /// Forgets the MD5 of files that are about to be replaced: if the client ends before they are recorded again, they are fetched again.
  void expectChange(const FileMap& files);

 private:
  bool loadUpdateDB();
  FileMap cfileMap;
  Sqlite cdb;
};
