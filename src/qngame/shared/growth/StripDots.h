#pragma once
#include "core/ui/widget.h"

/// The arrows beside a strip bear a red dot while something beyond them can be raised.
void markArrow(Widget& strip, bool after, bool lit);
template <class Row, class S> void showArrowDots(RowList<Row, S>& strip) {
  bool before = false, after = false, passed = false;
  for (auto& step : strip.data()) {
    const bool seen = strip.rowOf(step);
    passed = passed || seen;
    if (!seen && step.isReady()) (passed ? after : before) = true;
  }
  markArrow(*strip, false, before);
  markArrow(*strip, true, after);
}
