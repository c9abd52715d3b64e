#include "core/update/hotupdatecontroller.h"

#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/sdk/sdkutil.h"
#include "core/update/hotupdatelogic.h"
#include "core/update/messages.h"
#include "core/update/places.h"
#include "core/update/updatefilemd5data.h"
#include "core/update/updateutil.h"
#include "core/update/updateversiondata.h"
#include "platform/os/audio.h"
#include "platform/os/clock.h"
#include "platform/os/device.h"
#include "platform/os/files.h"
#include "platform/os/userdefaults.h"
#include "platform/os/worker.h"

// clang-format off
static const Service<UpdateVersionData> versions{Life::Run, 72};
static const Service<UpdateFileMd5Data> files{Life::Run, 73};
static const Service<HotUpdateLogic> logic{Life::Run, 74};
static const Service<HotUpdateController> controller{Life::Run, 75};
static const UpdateGate gate{[] { the<HotUpdateController>().begin(); }};
static const LoadingStep end{2900, "update views", [] { the<HotUpdateController>().destroyTips(); }};  // the login comes next
// clang-format on

namespace {
struct Restarts {  // counts the restarts after updates, until the game begins
  int inARow = 0;
};
const Service<Restarts> restarts{Life::Process, 50};

enum FailedStep : i64 { AtVersion = 1, AtDifference = 2, AtDownload = 3 };
void showStage(const char* what) { dispatch(Event::UpdateStage{what}); }
void uploadStep(UpdateUtil::LoginStep step) { the<UpdateUtil>().uploadLoginStep(step); }
}  // namespace

void HotUpdateController::then(Step step, double seconds) {
  next = after(seconds, [this, step] {
    const bool done = protect("update", [&] { (this->*step)(); });
    if (!done) openUnsavedUI();  // such as after an error of Files::write()
  });
}

/// From now on, assets are looked for in the folders of updates before the installed files: first under their own name, then among those
/// for this platform, then among those for all platforms.
static void addSearchPaths() {
  auto& files = the<Files>();  // searches the folder that was added last before the others
  files.addSearchPath(packagePath() / "res_common");
  files.addSearchPath(packagePath() / (the<Device>().isIos() ? "res_ios" : "res_android"));
  files.addSearchPath(packagePath());
}

void HotUpdateController::begin() {
  addSearchPaths();
  the<Worker>().run([package = packagePath()] { Downloader::removeRemains(package); }, [] {});
  uploadStep(UpdateUtil::LOGIN_STEP_OPEN);
  startTick = the<Clock>().now();
  if (the<Config>().UpdateURL.empty()) return update_finish();  // a build without a resource server
  viewLater = after(1, [this] { update_updateStart(); });
  then(&HotUpdateController::update_reqSerVersion);
}
/// Whether this client never updates.
bool HotUpdateController::update_noUpdate() const { return the<Device>().isWin32() || !the<Config>().hasBackEnd(); }
void HotUpdateController::update_reqSerVersion() {
  const auto onServerCode = [this](std::string code) {
    the<HotUpdateLogic>().serverCode = std::move(code);
    showStage("正在获取版本号");
    checkHotUpdate();
  };
  const bool neverUpdates = update_noUpdate();
  if (neverUpdates)
    next = after(0.01, [onServerCode] { onServerCode("1.7.1.0"); });  // the code if no back-end is asked; a moment later, like all steps
  else
    the<UpdateUtil>().requestUpdate(the<UserDefaults>().getInteger("lastServerId"),
                                    [onServerCode] { onServerCode(the<GameData>().g_serverInfo.server_version); });
}
void HotUpdateController::update_updateStart() {
  the<ViewManager>().open("HotUpdateView");
  if (mayDownload) showDownload();  // a quick server may answer before there is a view
}

/// The first step of the check for an update: opens the list of the files on this device. checkVersion() takes the next step.
void HotUpdateController::checkHotUpdate() {
  the<UpdateFileMd5Data>().loadDBFileMap([this](bool ready) {
    if (ready)
      finishWebUpdate();
    else
      openUnsavedUI();
  });
}
/// All is ready for asking the resource server which version is the newest.
void HotUpdateController::finishWebUpdate() {
  uploadStep(UpdateUtil::LOGIN_STEP_UPDATE_URL);
  then(&HotUpdateController::checkVersion);
}
void HotUpdateController::checkVersion() {
  the<HotUpdateLogic>().checkVersion([this](HotUpdateLogic::VersionCheck check) {
    if (check.failure) return openRetryUI(AtVersion, check.failure);
    uploadStep(UpdateUtil::LOGIN_STEP_UPDATE_VERSION);
    const bool neverUpdates = update_noUpdate();
    // If the version changes each time, or differs between two servers that share an address, the client would restart for ever. So after
    // two restarts it plays on with the files that it has.
    constexpr int mostRestarts = 2;
    const bool hasRestartedEnough = the<Restarts>().inARow >= mostRestarts;
    if (check.isNewest || neverUpdates || hasRestartedEnough) return update_finish();
    then(&HotUpdateController::diffFile);
  });
}
void HotUpdateController::diffFile() {
  the<HotUpdateLogic>().diffAllFile([this](bool ok, i64 totalSize, i64) {
    if (!ok && the<HotUpdateLogic>().isUnsaved()) return openUnsavedUI();
    if (!ok) return openRetryUI(AtDifference);
    showStage("正在对比更新文件");
    dispatch(Event::UpdateCompared{});
    askDownload(totalSize);
  });
  showStage("正在下载文件清单");
}
void HotUpdateController::askDownload(i64 totalSize) {
  size = totalSize;
  const auto go = [this] {
    mayDownload = true;
    then(&HotUpdateController::startDownload);
  };
  const double megabytes = double(size) / UpdateUtil::MB_SIZE;
  const bool paysByData = the<Device>().isPhone() && !SdkUtil::isWifiEnabled();
  if (mayDownload || megabytes < UpdateUtil::UPDATE_TIPS_SIZE || !paysByData) return go();
  open(Open::HotUpdateTips{.message = text("更新大小%.2fMB,建议使用wifi下载", megabytes), .onSure = guard(go)});
}
void HotUpdateController::showDownload() {
  showStage("正在下载更新文件");
  dispatch(Event::UpdateSize{0, size});
}
void HotUpdateController::startDownload() {
  uploadStep(UpdateUtil::LOGIN_STEP_UPDATE_DOWNLOAD);
  showDownload();
  the<HotUpdateLogic>().startDownload(
      [this](bool ok, const FileMap& failed) {
        if (!ok && the<HotUpdateLogic>().isUnsaved()) return openUnsavedUI();
        constexpr i64 noReason = 0;  // the message names the files instead
        if (!ok) return openRetryUI(AtDownload, noReason, failed);
        showStage("更新完成...");
        then(&HotUpdateController::saveDownload);
      },
      [](i64 done, i64 total, i64, i64) { dispatch(Event::UpdateSize{done, total}); });
}
/// Records the new version. Then the client restarts, or the game begins.
void HotUpdateController::saveDownload() {
  uploadStep(UpdateUtil::LOGIN_STEP_UPDATE);
  const auto& logic = the<HotUpdateLogic>();
  const bool isNewVersion = the<UpdateVersionData>().saveUpdateVersion(logic.serverCode);
  if (logic.hasReplaced() || isNewVersion)
    restartGame();
  else
    update_finish();
}
void HotUpdateController::update_finish() {
  the<Restarts>().inARow = 0;
  constexpr double shortest = 1;  // seconds that the logo is shown, at least
  const double shown = the<Clock>().now() - startTick;
  next = after(std::max(0., shortest - shown), [] { the<Game>().start(); });
}
void HotUpdateController::restartGame() {
  ++the<Restarts>().inARow;
  destroyTips();
  the<AudioPlayerManager>().stopAllEffects();
  constexpr bool atOnce = true;  // without fading
  the<AudioPlayerManager>().stopBackgroundMusic(atOnce);
  the<Game>().restart();
}
void HotUpdateController::destroyTips() {
  viewLater.stop();
  for (auto* view : {"HotUpdateTips", "HotUpdateView"})
    if (the<ViewManager>().isOpened(view)) the<ViewManager>().close(view);
}

void HotUpdateController::openUnsavedUI() { openRetryUI(AtDownload); }
void HotUpdateController::openRetryUI(i64 step, i64 reason, const FileMap& failedFiles) {
  std::string message = text("更新失败，请检查网络(%s)(%s)", step, reason);
  if (step == AtDownload) {
    message = "下载失败：";
    if (failedFiles.empty()) message += "文件无法保存，请检查存储空间";
    constexpr size_t named = 3;  // how many files are named: the dialog has no room for more
    for (auto& [name, file] : failedFiles | std::views::take(named)) message += " " + name + " ";
    if (failedFiles.size() > named) message += text("等%s个文件", failedFiles.size());
  }
  const auto onRetry = [this] {
    if (the<HotUpdateLogic>().serverCode.empty()) return then(&HotUpdateController::update_reqSerVersion);
    the<UpdateVersionData>().setServerVersionInfo(nullptr);  // checkVersion() asks for it again
    // checkHotUpdate() first opens the file map of the client's own files.
    then(the<UpdateFileMd5Data>().isReady() ? &HotUpdateController::checkVersion : &HotUpdateController::checkHotUpdate);
  };
  open(Open::HotUpdateTips{.message = message, .onSure = guard(onRetry), .sureName = "重试"});
}
