#include "core/data/gamedata.h"
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
struct TrialViews {
  Trial trial;
  std::string_view atBegin, atEnd;  // the views that announce that the trial begins and ends
  bool (*isOwnedForGood)();         // whether the player now has the item for good
};
const TrialViews trials[] = {
    {TRIAL_MEMBERSHIP, "guide_byhy_get_tip", "guide_byhy_lost_tip", [] { return ask(Ask::isActiveZanZu{1}); }},
    {TRIAL_WEAPON, "", "guide_xsty_tip", [] { return ask(Ask::IsgetSCAwardByType{1}); }},
};

/// Shows new players when something is lent to them, and when it is taken back.
class TrialsController : public BaseController {
 public:
  TrialsController() { on<Event::ModuleInfoChange, MODULE_TYPE_TRIALS, &TrialsController::announceTrials>(); }
  void reset() override { running.clear(); }

 private:
  /// Announces a trial that has just begun, and starts the timer that will announce its end.
  void announceTrials() {
    for (auto& views : trials) {
      const double end = double(the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, views.trial));
      const double left = end - the<GameData>().getCurServerTime();
      if (left <= 0 || running.contains(views.trial)) continue;
      const bool hasJustBegun = left > trialSeconds - 2;  // false if the player has come back during the trial
      if (hasJustBegun && !views.atBegin.empty() && !views.isOwnedForGood()) the<ViewManager>().open(views.atBegin);
      running[views.trial] = after(left, [&views] {
        if (!views.isOwnedForGood()) the<ViewManager>().open(views.atEnd);
      });
    }
  }
  std::map<Trial, Timer> running;  // each timer runs until its trial ends
};
const Controller<TrialsController> controller{241};
}  // namespace
