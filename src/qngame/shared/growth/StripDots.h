#pragma once
#include "core/ui/widget.h"

/// Red dots on the arrows beside a strip: something that can be done is out of sight on that side.
void markArrows(Widget& strip, bool before, bool after);
bool isRightEndInSight(Widget& strip, const Widget* row);  // a row has its dot there
template <class Row, class S, class IsReady> void showArrowDots(RowList<Row, S>& strip, IsReady isReady) {
  bool readyBefore = false, readyAfter = false;  // whether something is ready before or after the rows in sight
  bool hasReachedSight = false;                  // whether the loop has come to the rows in sight
  for (auto& step : strip.data()) {
    if (isRightEndInSight(*strip, strip.rowOf(step))) {
      hasReachedSight = true;
      continue;
    }
    if (!isReady(step)) continue;
    if (hasReachedSight)
      readyAfter = true;
    else
      readyBefore = true;
  }
  markArrows(*strip, readyBefore, readyAfter);
}
template <class Row, class S> void showArrowDots(RowList<Row, S>& strip) {
  showArrowDots(strip, [](auto& step) { return step.isReady(); });
}
