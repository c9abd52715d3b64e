#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"

/// The gate between the logo and the game. It makes the client's files the same as the server's, and then restarts the client or starts the
/// game. While it runs, nothing of the game exists yet.
class HotUpdateController : public Owner {
 public:
  void begin();
  void checkHotUpdate();  // opens the list of the files on this device, and goes on with the update
  void destroyTips();     // closes the update's views, before the login or a restart

 private:
  using Step = void (HotUpdateController::*)();
  void then(Step step, double seconds = 0.01);  // takes the step a little later, never within the callback that leads to it
  bool update_noUpdate() const;
  void update_reqSerVersion();
  void update_updateStart();
  void update_finish();
  void finishWebUpdate();
  void checkVersion();
  void diffFile();
  void askDownload(i64 size);
  void showDownload();
  void startDownload();
  void saveDownload();
  void restartGame();
  void openRetryUI(i64 step, i64 reason = 0, const FileMap& failedFiles = {});
  void openUnsavedUI();  // says that files can't be saved, as on a full disk, and lets the player retry

  Timer next;                // takes the next step
  Timer viewLater;           // opens the update's view, which a quick start never needs
  double startTick = 0;      // when begin() was called, by the Clock
  i64 size = 0;              // bytes to download
  bool mayDownload = false;  // whether the download may begin, so that the player isn't asked again
};
