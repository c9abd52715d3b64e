#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Guides.h"

/// A page whose level is still 0 runs its feature's guide and shows the layer on which the guide points. With the first level it is done.
class FirstLevelGuide {
 public:
  void show(i64 shown, i64 reached, W layer) {
    if (guide != shown) end();
    guide = shown, level = reached;
    layer->setVisible(!level);
    if (level) return;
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
