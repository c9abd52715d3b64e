#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"
#include "platform/os/downloader.h"

/// The three steps of an update: is there one, which files does it change, fetch them.
/// It shows nothing: each step tells its result by a callback.
class HotUpdateLogic : public Owner {
 public:
  HotUpdateLogic();

  enum Refusal : i64 { NoAnswer = 1, Unreadable = 2, NoVersion = 3 };
  void checkVersion(std::function<void(bool ok, i64 isNewestOrRefusal)> callback);
  void diffAllFile(std::function<void(bool ok, i64 totalSize, i64 count)> callback);
  using Progress = std::function<void(i64 doneSize, i64 totalSize, i64 doneCount, i64 totalCount)>;
  void startDownload(std::function<void(bool ok, const FileMap& failFiles)> callback, Progress progress);

  void pauseDownload();  // ends what is under way; the list of files stays
  void stopDownload();
  bool isRunning() const { return running; }
  bool hasReplaced() const { return replaced; }  // whether a file was replaced in this run
  bool isUnsaved() const { return unsaved; }     // whether the last step has failed at the disk, not at the network

  /// The version of the chosen server. It is a part of a file's name, and the name of a field of the version file.
  std::string serverCode;
  static bool isServerCode(std::string_view code);

  std::string addVersionParam(std::string_view url, std::string_view v) const;
  void setUpdateUrl(std::string_view url) { updateUrl = std::string(url) + "/"; }
  const std::string& getUpdateUrl() const { return updateUrl; }

  bool isSecondaryUpdate() const;  // of hidden test servers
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

  bool running = false, replaced = false, unsaved = false;
  FileMap downloadFiles, failFiles;
  std::map<std::string, int, std::less<>> retryTime;  // by name
  i64 downloadSize = 0, downloadFileNum = 0, downloadedSize = 0, downloadedFileNum = 0;
  int checkVerRetryTimes = 0, downloadRetryTimes = 0;  // never reset in a run
  std::string updateUrl, versionCode;
  std::function<void(bool, i64)> versionCallback;
  std::function<void(bool, i64, i64)> diffCallback;
  std::function<void(bool, const FileMap&)> downloadCallback;
  Progress progress;
  Timer pushes;
  Requests requests;
  std::unique_ptr<Downloader> downloader;
};
