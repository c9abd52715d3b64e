#include "core/ask/corequestions.h"
#include "core/sdk/sdkutil.h"
#include "core/update/downloadextlogic.h"
#include "core/update/filemd5data.h"
#include "platform/os/device.h"

namespace {
/// Downloads the files that the installed package leaves out, one after the other while the player plays; on phones only over Wi-Fi.
class downController : public BaseController {
 public:
  downController() { replies<&downController::tryInitData>(this); }

 private:
  static DownloadExtLogic::Names namesOf(const FileMap& map) {
    DownloadExtLogic::Names names;
    for (auto& [name, file] : map)
      if (file.row == 0) names.push_back(name);  // large maps are downloaded as tiles, around the player
    return names;
  }
  void tryInitData(const Ask::tryInitData&) {
    constexpr double pause = 300, glance = 10;  // seconds; pause: between two attempts to download; glance: between two checks of the Wi-Fi
    fetch();
    again = Timer(pause, [this] { fetch(); });  // not every(): that timer would end with the first player's game
    watch = Timer(glance, [] { restsWithoutWifi(); });
  }
  static bool restsWithoutWifi() {
    if (!the<Device>().isPhone() || SdkUtil::isWifiEnabled()) return false;
    the<DownloadExtLogic>().clearAllDown();
    the<DownloadExtLogic>().clearAllUI();
    return true;
  }
  void fetch() {
    if (restsWithoutWifi()) return;
    auto& downloads = the<DownloadExtLogic>();
    auto& maps = the<FileMd5Data>();
    const auto fetchUI = [&] { downloads.addAllUI(downloads.missingUI(namesOf(maps.getUIInfo()))); };
    downloads.addAllDown(downloads.missing(namesOf(maps.getExitInfo())));
    if (maps.getUIInfo().empty())
      downloads.loadUIDB(fetchUI);
    else
      fetchUI();
  }
  Timer again, watch;
};
const Controller<downController> controller{82};
}  // namespace
