#include "core/devtools/memdetect.h"
#include "core/devtools/memoryutil.h"
#include "core/run/game.h"
#include "core/ui/keyboard.h"
#include "platform/widget/screen.h"

namespace {
/// Lets developers begin and end recordings by function keys. Only one of the two recorders runs at a time, as each would record the other.
class DeveloperKeys : public Owner {
 public:
  DeveloperKeys() { listen<&DeveloperKeys::onKey>(); }

 private:
  void onKey(const Event::DeveloperKey& e) {
    auto& functions = the<MemoryUtil>();
    auto& lines = the<Memdetect>();
    if (e.key == functionKey(8)) {
      lines.stop();
      functions.Init();
    }
    if (e.key == functionKey(9)) functions.PrintAllLog();
    if (e.key == functionKey(11)) {
      if (functions.stop())
        lines.StopRecordAllocAndDumpStat();
      else
        lines.StartRecordAlloc();
    }
    if (e.key == functionKey(12)) {
      functions.stop();
      lines.StopRecordAllocAndDumpStat();
    }
  }
};
const Service<DeveloperKeys> keys{Life::Game, 90};
}  // namespace
