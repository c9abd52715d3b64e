#include "core/data/gamedata.h"
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
struct Told {
  Trial trial;
  std::string_view begins, ends;  // views
  bool (*isOwned)();              // whether the player has it for good by now
};
const Told told[] = {
    {TRIAL_MEMBERSHIP, "guide_byhy_get_tip", "guide_byhy_lost_tip", [] { return ask(Ask::isActiveZanZu{1}); }},
    {TRIAL_WEAPON, "", "guide_xsty_tip", [] { return ask(Ask::IsgetSCAwardByType{1}); }},
};

/// Tells new players when something has been lent to them, and when it is taken back.
class TrialsController : public BaseController {
 public:
  TrialsController() { on<Event::ModuleInfoChange, MODULE_TYPE_TRIALS, &TrialsController::follow>(); }
  void reset() override { ends.clear(); }

 private:
  void follow() {
    for (auto& each : told) {
      const double left = double(the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, each.trial)) - the<GameData>().getCurServerTime();
      if (left <= 0 || ends.contains(each.trial)) continue;
      const bool begins = left > trialSeconds - 2;  // otherwise the player has come back during the trial
      if (begins && !each.begins.empty() && !each.isOwned()) the<ViewManager>().open(each.begins);
      ends[each.trial] = after(left, [&each] {
        if (!each.isOwned()) the<ViewManager>().open(each.ends);
      });
    }
  }
  std::map<Trial, Timer> ends;
};
const Controller<TrialsController> controller{241};
}  // namespace
