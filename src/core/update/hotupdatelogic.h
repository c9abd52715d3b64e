#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"
#include "platform/os/downloader.h"

/// The three steps of an update: asking whether there is one, comparing files, and fetching those that differ. It shows nothing: each step
/// hands its result to a callback. What has failed is tried again a few times before that.
class HotUpdateLogic : public Owner {
 public:
  HotUpdateLogic();

  enum Failure : i64 { NoFailure = 0, NoAnswer = 1, Unreadable = 2, NoVersion = 3 };
  struct VersionCheck {
    Failure failure = NoFailure;
    bool isNewest = false;  // whether the client has the server's version
  };
  void checkVersion(std::function<void(VersionCheck)> callback);
  void diffAllFile(std::function<void(bool ok, i64 totalSize, i64 count)> callback);
  using Progress = std::function<void(i64 doneSize, i64 totalSize, i64 doneCount, i64 totalCount)>;
  void startDownload(std::function<void(bool ok, const FileMap& failFiles)> callback, Progress progress);

  void pauseDownload();  // ends the downloads; the list of files stays
  void stopDownload();
  bool isRunning() const { return running; }
  bool hasReplaced() const { return hasReplacedFile; }  // whether any file was replaced in this run
  bool isUnsaved() const { return unsaved; }            // whether the last step has failed at the disk, not at the network

  /// The version of the chosen server. It is a part of file names, and the name of a field in the version file.
  std::string serverCode;
  static bool isValidServerCode(std::string_view code);  // whether it is safe in file names

  std::string addVersionParam(std::string_view url, std::string_view v) const;
  void setUpdateUrl(std::string_view url) { updateUrl = std::string(url) + "/"; }
  const std::string& getUpdateUrl() const { return updateUrl; }

  bool isSecondaryUpdate() const;  // a mark for hidden test servers; no step of the update depends on it
  void setSecondaryUpdate(bool value);

 private:
  void requestVersion();
  void onVersion(const HttpAnswer& answer);
  void preDiffFile();
  void onServerMap(const Downloaded& map);
  void startPass();
  void push(const FileEntry& file);
  void onDownloaded(const Downloaded& file);
  void endPass();
  void pushFile(Download file);
  void end();

  bool running = false, hasReplacedFile = false, unsaved = false;
  FileMap downloadFiles, failFiles;
  std::map<std::string, int, std::less<>> retryTime;  // how often each file was tried again, by its name
  i64 downloadSize = 0, downloadFileNum = 0, downloadedSize = 0, downloadedFileNum = 0;
  int checkVerRetryTimes = 0, downloadRetryTimes = 0;  // never reset in a run
  std::string updateUrl;
  std::string versionCode;  // the server's version, or the time until it is known; a part of each address
  std::function<void(VersionCheck)> versionCallback;
  std::function<void(bool, i64, i64)> diffCallback;
  std::function<void(bool, const FileMap&)> downloadCallback;
  Progress progress;
  Timer pushes;
  Requests requests;
  std::unique_ptr<Downloader> downloader;
};
