#pragma once
#include <filesystem>

#include "platform/os/http.h"

struct Download {
  std::filesystem::path path{};  // the path of the finished file, which appears only once it is whole and verified
  std::string url{};
  std::string md5{};  // digest that the file must have; empty: any
  i64 speed = 0;      // bytes a second; 0: as fast as the downloader may
  i64 longest = 0;    // bytes; 0: any length
  // For files without a digest: the client checks only that the file is a whole JPEG or PNG, or a whole SQLite file.
  enum { Anything, Picture, Database } whole = Anything;
};
struct Downloaded {
  std::filesystem::path path{};  // the path of its Download
  bool arrived = false;          // whether the file is there now
  i64 size = 0;
  std::string md5{}, error{};
  bool unsaved = false;  // the file couldn't be written: the fault is the disk's, not the network's
};

/// Fetches files in the order in which they were pushed, a few at a time. A file whose bytes stop coming for some seconds fails. It isn't
/// tried again here: that is up to `ended`. The destructor drops files that aren't there yet.
class Downloader {
 public:
  explicit Downloader(std::function<void(const Downloaded&)> ended);  // `ended` runs on the main thread, never inside pushFile
  Downloader(const Downloader&) = delete;
  ~Downloader();
  void setSpeed(i64 bytesPerSecond);  // the speed of all files together; 0: no limit
  void pushFile(Download file);
  static void removeRemains(const std::filesystem::path& folder);  // removes half-loaded files of clients that were killed

 private:
  struct Shared;
  std::shared_ptr<Shared> shared;
};
