#pragma once
#include "core/ui/widget.h"

/// Red dots on the arrows beside a strip: something that can be done is out of sight on that side.
void markArrows(Widget& strip, bool before, bool after);
bool showsDotOf(Widget& strip, const Widget* row);  // whether the right end of the row is in sight, where its dot is
template <class Row, class S, class IsReady> void showArrowDots(RowList<Row, S>& strip, IsReady isReady) {
  bool readyBefore = false, readyAfter = false;  // whether something is ready before or after the rows in sight
  bool isBeforeSight = true;                     // whether the rows in sight are still to come
  for (auto& step : strip.data()) {
    if (showsDotOf(*strip, strip.rowOf(step)))
      isBeforeSight = false;
    else if (isReady(step))
      (isBeforeSight ? readyBefore : readyAfter) = true;
  }
  markArrows(*strip, readyBefore, readyAfter);
}
template <class Row, class S> void showArrowDots(RowList<Row, S>& strip) {
  showArrowDots(strip, [](auto& step) { return step.isReady(); });
}
