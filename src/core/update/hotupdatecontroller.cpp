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
struct IdleRestarts {  // counts restarts in a row after updates that have replaced no file
  int inARow = 0;
};
const Service<IdleRestarts> idleRestarts{Life::Process, 50};

enum FailedStep : i64 { AtVersion = 1, AtDifference = 2, AtDownload = 3 };
void stage(const char* what) { dispatch(Event::UpdateStage{what}); }
void beacon(UpdateUtil::LoginStep step) { the<UpdateUtil>().uploadLoginStep(step); }
}  // namespace

void HotUpdateController::then(Step step, double seconds) {
  next = after(seconds, [this, step] {
    const bool done = protect("update", [&] { (this->*step)(); });
    if (!done) openRetryUI(AtDownload);  // the disk may be full, for example
  });
}

/// Searches the folders of updates before the installed files: first the files under an asset's own name, then those for this platform,
/// then those for all platforms.
static void searchPackage() {
  auto& files = the<Files>();
  files.addSearchPath(packagePath() / "res_common");
  files.addSearchPath(packagePath() / (the<Device>().isIos() ? "res_ios" : "res_android"));
  files.addSearchPath(packagePath());
}

void HotUpdateController::begin() {
  searchPackage();
  the<Worker>().run([package = packagePath()] { Downloader::sweep(package); }, [] {});
  beacon(UpdateUtil::LOGIN_STEP_OPEN);
  if (the<Config>().UpdateURL.empty()) return the<Game>().start();  // a build without a resource server
  startTick = the<Clock>().now();
  viewLater = after(1, [this] { update_updateStart(); });
  then(&HotUpdateController::update_reqSerVersion);
}
bool HotUpdateController::update_noUpdate() const { return the<Device>().isWin32() || !the<Config>().hasBackEnd(); }
void HotUpdateController::update_reqSerVersion() {
  const auto known = [this](std::string code) {
    the<HotUpdateLogic>().serverCode = std::move(code);
    stage("正在获取版本号");
    checkHotUpdate();
  };
  if (update_noUpdate())
    next = after(0.01, [known] { known("1.7.1.0"); });
  else
    the<UpdateUtil>().requestUpdate(the<UserDefaults>().getInteger("lastServerId"),
                                    [known] { known(the<GameData>().g_serverInfo.server_version); });
}
void HotUpdateController::update_updateStart() {
  the<ViewManager>().open("HotUpdateView");
  if (isAskDownload) showDownload();  // a quick server may answer before there is a view
}

void HotUpdateController::checkHotUpdate() {
  the<UpdateFileMd5Data>().loadDBFileMap([this](bool ready) {
    if (ready)
      finishWebUpdate();
    else
      openRetryUI(AtDownload);
  });
}
void HotUpdateController::finishWebUpdate() {
  beacon(UpdateUtil::LOGIN_STEP_UPDATE_URL);
  then(&HotUpdateController::checkVersion);
}
void HotUpdateController::checkVersion() {
  the<HotUpdateLogic>().checkVersion([this](bool ok, i64 value) {
    if (!ok) return openRetryUI(AtVersion, value);
    beacon(UpdateUtil::LOGIN_STEP_UPDATE_VERSION);
    if (value || update_noUpdate()) return update_finish();
    then(&HotUpdateController::diffFile);
  });
}
void HotUpdateController::diffFile() {
  the<HotUpdateLogic>().diffAllFile([this](bool ok, i64 totalSize, i64) {
    if (!ok) return openRetryUI(the<HotUpdateLogic>().isUnsaved() ? AtDownload : AtDifference);
    stage("正在对比更新文件");
    dispatch(Event::UpdateCompared{});
    askDownload(totalSize);
  });
  stage("正在下载文件清单");
}
void HotUpdateController::askDownload(i64 totalSize) {
  size = totalSize;
  const auto go = [this] {
    isAskDownload = true;
    then(&HotUpdateController::startDownload);
  };
  const double megabytes = double(size) / UpdateUtil::MB_SIZE;
  const bool paysByData = the<Device>().isPhone() && !SdkUtil::isWifiEnabled();
  if (isAskDownload || megabytes < UpdateUtil::UPDATE_TIPS_SIZE || !paysByData) return go();
  open(Open::HotUpdateTips{text("更新大小%.2fMB,建议使用wifi下载", megabytes), guard(go)});
}
void HotUpdateController::showDownload() {
  stage("正在下载更新文件");
  dispatch(Event::UpdateSize{0, size});
}
void HotUpdateController::startDownload() {
  beacon(UpdateUtil::LOGIN_STEP_UPDATE_DOWNLOAD);
  showDownload();
  the<HotUpdateLogic>().startDownload(
      [this](bool ok, const FileMap& failed) {
        if (!ok) return openRetryUI(AtDownload, 0, the<HotUpdateLogic>().isUnsaved() ? FileMap() : failed);
        stage("更新完成...");
        then(&HotUpdateController::saveDownload);
      },
      [](i64 done, i64 total, i64, i64) { dispatch(Event::UpdateSize{done, total}); });
}
void HotUpdateController::saveDownload() {
  beacon(UpdateUtil::LOGIN_STEP_UPDATE);
  const auto& logic = the<HotUpdateLogic>();
  const bool further = the<UpdateVersionData>().saveUpdateVersion(logic.serverCode), replaced = logic.hasReplaced();
  int& idle = the<IdleRestarts>().inARow;
  idle = replaced ? 0 : idle + 1;
  // If the server's file list differs from the one that it announces, or its version changes each time, the client would restart for ever.
  // After one restart that was no use, it plays on with the files that it has.
  if (replaced || (further && idle == 1))
    restartGame();
  else
    update_finish();
}
void HotUpdateController::update_finish() {
  next = after(std::max(0., 1 - (the<Clock>().now() - startTick)), [] { the<Game>().start(); });
}
void HotUpdateController::restartGame() {
  destroyTips();
  the<AudioPlayerManager>().stopAllEffects();
  the<AudioPlayerManager>().stopBackgroundMusic(true);
  the<Game>().restart();
}
void HotUpdateController::destroyTips() {
  viewLater.stop();
  for (auto* view : {"HotUpdateTips", "HotUpdateView"})
    if (the<ViewManager>().isOpened(view)) the<ViewManager>().close(view);
}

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
    the<UpdateVersionData>().setServerVersionInfo(nullptr);
    then(the<UpdateFileMd5Data>().isReady() ? &HotUpdateController::checkVersion : &HotUpdateController::checkHotUpdate);
  };
  open(Open::HotUpdateTips{message, guard(onRetry), "重试"});
}
