#include "core/devtools/memdetect.h"
#include "core/devtools/memoryutil.h"
#include "core/run/game.h"
#include "core/ui/keyboard.h"
#include "platform/widget/screen.h"

namespace {
/// Lets developers begin and end recordings by function keys.
class DeveloperKeys : public Owner {
 public:
  DeveloperKeys() { listen<&DeveloperKeys::onKey>(); }

 private:
  void onKey(const Event::DeveloperKey& e) {
    if (e.key == functionKey(8)) the<MemoryUtil>().Init();
    if (e.key == functionKey(9)) the<MemoryUtil>().PrintAllLog();
    if (e.key == functionKey(11)) the<Memdetect>().StartRecordAlloc();
    if (e.key == functionKey(12)) the<Memdetect>().StopRecordAllocAndDumpStat();
  }
};
const Service<DeveloperKeys> keys{Life::Game, 90};
}  // namespace
