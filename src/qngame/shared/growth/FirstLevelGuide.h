#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/growth/Step.h"

/// A page whose level is still 0 shows the layer of its feature's guide, which runs as soon as the first step can be taken. With the first
/// level it is done.
class FirstLevelGuide {
 public:
  void show(i64 shown, const Step& step, W layer) {
    if (guide != shown) end();
    guide = shown, level = step.level;
    layer->setVisible(!level);
    if (level || !step.isReady()) return;
    begun = true;
    ask(Ask::startDoEvent{guide});
  }
  void end() const {  // when the page shows something else, or closes
    if (begun && level) ask(Ask::markNovice{guide});
  }
  bool hasBegun() const { return begun; }

 private:
  i64 guide = 0, level = 0;
  bool begun = false;
};
