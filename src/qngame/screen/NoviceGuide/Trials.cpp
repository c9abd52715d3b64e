#include "core/data/gamedata.h"
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
struct Told {
  Trial trial;
  std::string_view begins, ends;  // views that announce the trial; begins: its beginning; ends: its end
  bool (*isOwned)();              // whether the player now has the item for good
};
const Told told[] = {
    {TRIAL_MEMBERSHIP, "guide_byhy_get_tip", "guide_byhy_lost_tip", [] { return ask(Ask::isActiveZanZu{1}); }},
    {TRIAL_WEAPON, "", "guide_xsty_tip", [] { return ask(Ask::IsgetSCAwardByType{1}); }},
};

/// Shows new players when something is lent to them, and when it is taken back.
class TrialsController : public BaseController {
 public:
  TrialsController() { on<Event::ModuleInfoChange, MODULE_TYPE_TRIALS, &TrialsController::follow>(); }
  void reset() override { ends.clear(); }

 private:
  void follow() {
    for (auto& each : told) {
      const double left = double(the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, each.trial)) - the<GameData>().getCurServerTime();
      if (left <= 0 || ends.contains(each.trial)) continue;
      const bool begins = left > trialSeconds - 2;  // false if the player has come back during the trial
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
