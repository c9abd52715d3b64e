#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/growth/Step.h"

/// While the level of a page is 0, the page shows the layer of its feature's guide. The guide begins as soon as the first step can be
/// taken, and is done with the first level.
class FirstLevelGuide {
 public:
  void show(i64 shown, const Step& step, W layer) {
    if (guide != shown) end();
    guide = shown;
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
