#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/growth/Step.h"

/// The guide to the first level of a growth page. Its layer is shown as long as the level is 0. The guide begins as soon as the player can
/// take the first step. If the player has taken it, the guide is marked as done when the page closes.
class FirstLevelGuide {
 public:
  void show(i64 newGuide, const Step& step, W layer) {
    if (guide != newGuide) end();
    guide = newGuide;
    level = step.level;
    layer->setVisible(!level);
    if (level || !step.isReady()) return;
    begun = true;
    ask(Ask::startDoEvent{guide});
  }
  void end() const {  // to be called when the page closes
    if (begun && level) ask(Ask::markNovice{guide});
  }
  bool hasBegun() const { return begun; }

 private:
  i64 guide = 0, level = 0;
  bool begun = false;
};
