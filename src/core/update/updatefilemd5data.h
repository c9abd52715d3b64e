#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"
#include "platform/os/sqlite.h"

/// The file map of all files that the client has, with their MD5. An update compares it with the server's.
class UpdateFileMd5Data : public Owner {
 public:
  /// Opens the file map. If there is none that can be read, it is made first, beside the main thread.
  void loadDBFileMap(std::function<void(bool ready)> done);
  bool isReady() const { return cdb.isOpen(); }
  std::string getFileMd5(std::string_view name) const;                            // empty for a file that isn't recorded
  bool updateFileMd5(const std::string& name, const std::string& md5, i64 size);  // false if it couldn't be recorded
  void forgetMd5(const std::string& name) { updateFileMd5(name, "", 0); }         // the file then counts as outdated
  bool checkNeedDown(std::string_view name, std::string_view md5) const;
  /// Forgets the MD5 of files that are about to be replaced. If the client ends before they are recorded again, the next update fetches
  /// them once more.
  void forgetMd5sOf(const FileMap& files);

 private:
  bool loadUpdateDB();
  FileMap cfileMap;  // what the database holds
  Sqlite cdb;
};
