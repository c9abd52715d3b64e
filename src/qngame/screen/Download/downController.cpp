#include "core/ask/corequestions.h"
#include "core/sdk/sdkutil.h"
#include "core/update/downloadextlogic.h"
#include "core/update/filemd5data.h"
#include "platform/os/device.h"

namespace {
/// Downloads the files that the installed package leaves out. This happens while the player plays, on phones only over Wi-Fi.
class downController : public BaseController {
 public:
  downController() { replies<&downController::tryInitData>(this); }

 private:
  static DownloadExtLogic::Names wholeFilesOf(const FileMap& map) {
    DownloadExtLogic::Names names;
    for (auto& [name, file] : map)
      if (file.row == 0) names.push_back(name);  // large maps are downloaded as tiles, around the player
    return names;
  }
  void tryInitData(const Ask::tryInitData&) {
    constexpr double untilNextAttempt = 300, untilNextLook = 10;  // seconds
    fetch();
    again = Timer(untilNextAttempt, [this] { fetch(); });  // not every(): that timer would end with the first player's game
    wifiWatch = Timer(untilNextLook, [] { stopWithoutWifi(); });
  }
  /// On a phone without Wi-Fi, drops the files that wait to be fetched in the background. Returns whether this is such a phone.
  static bool stopWithoutWifi() {
    if (!the<Device>().isPhone() || SdkUtil::isWifiEnabled()) return false;
    the<DownloadExtLogic>().clearAllDown();
    the<DownloadExtLogic>().clearAllUI();
    return true;
  }
  void fetch() {
    if (stopWithoutWifi()) return;
    auto& downloads = the<DownloadExtLogic>();
    auto& maps = the<FileMd5Data>();
    const auto fetchUI = [&] { downloads.addAllUI(downloads.missingUI(wholeFilesOf(maps.getUIInfo()))); };
    const FileMap& extensionPack = maps.getExitInfo();
    downloads.addAllDown(downloads.missing(wholeFilesOf(extensionPack)));
    if (maps.getUIInfo().empty())
      downloads.loadUIDB(fetchUI);
    else
      fetchUI();
  }
  Timer again, wifiWatch;
};
const Controller<downController> controller{82};
}  // namespace
