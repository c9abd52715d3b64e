#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/growth/Step.h"

/// The guide to the first level of a growth page. At level 0, the page shows `activation`, a part with the button for the first step. The
/// guide begins as soon as the player can take that step. If they have taken it, the guide is marked as done when the page closes.
class FirstLevelGuide {
 public:
  void show(i64 newGuide, const Step& step, W activation) {
    if (guide != newGuide) end();
    guide = newGuide;
    level = step.level;
    activation->setVisible(!level);
    if (level || !step.isReady()) return;
    begun = true;
    ask(Ask::startDoEvent{guide});
  }
  void end() const {  // to be called when the page closes
    if (begun && level) ask(Ask::markNovice{guide});
  }
  bool hasGuided() const { return begun; }

 private:
  i64 guide = 0, level = 0;
  bool begun = false;
};
