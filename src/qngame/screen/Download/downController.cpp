#include "core/ask/asks.h"
#include "core/sdk/sdkutil.h"
#include "core/update/downloadextlogic.h"
#include "core/update/filemd5data.h"
#include "platform/os/target.h"

namespace {
/// Fetches what the installed package leaves out, bit by bit while the player plays; a phone's data plan is left alone.
class downController : public BaseController {
 public:
  downController() { replies<&downController::tryInitData>(this); }

 private:
  static DownloadExtLogic::Names namesOf(const FileMap& map) {
    DownloadExtLogic::Names names;
    for (auto& [name, file] : map)
      if (file.row == 0) names.push_back(name);  // large maps come as tiles, around the player
    return names;
  }
  void tryInitData(const Ask::tryInitData&) {
    if (the<Target>().isPhone() && !SdkUtil::isWifiEnabled()) return;
    auto& downloads = the<DownloadExtLogic>();
    auto& maps = the<FileMd5Data>();
    downloads.addAllDown(downloads.missing(namesOf(maps.getExitInfo())));
    downloads.loadUIDB([&] { downloads.addAllUI(downloads.missingUI(namesOf(maps.getUIInfo()))); });
  }
};
const Controller<downController> controller{82};
}  // namespace
