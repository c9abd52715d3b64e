#pragma once
#include <filesystem>

#include "platform/os/http.h"

struct Download {
  std::filesystem::path path{};  // where the file appears, whole and verified or not at all
  std::string url{};
  std::string md5{};                                      // what the file must be; empty: anything
  i64 speed = 0;                                          // bytes a second; 0: as fast as the downloader may
  i64 longest = 0;                                        // bytes; 0: any length
  enum { Anything, Picture, Database } whole = Anything;  // without a digest: at least a whole JPEG or PNG, or a whole SQLite file
};
struct Downloaded {
  std::filesystem::path path;  // as it was pushed
  bool ret = false;            // it is there
  i64 size = 0;
  std::string md5, error;
  bool unsaved = false;  // it came, and the disk has not taken it
};

/// Fetches files one after the other, a few at a time. What is still loading when it goes is dropped.
class Downloader {
 public:
  explicit Downloader(std::function<void(const Downloaded&)> ended);  // on the main thread, never inside pushFile
  Downloader(const Downloader&) = delete;
  ~Downloader();
  void setSpeed(i64 bytesPerSecond);  // of all files together; 0: no limit
  void pushFile(Download file);
  static void sweep(const std::filesystem::path& folder);  // what clients that were killed have left half loaded

 private:
  struct Shared;
  std::shared_ptr<Shared> shared;
};
