#pragma once
#include "core/ui/widget.h"

/// Red dots on the arrows beside a strip: something that can be done is out of sight on that side.
void markArrow(Widget& strip, bool after, bool lit);
bool showsDotOf(Widget& strip, const Widget* row);  // whether the right end of the row is in sight, where its dot is
template <class Row, class S, class Calls> void showArrowDots(RowList<Row, S>& strip, Calls calls) {
  bool before = false, after = false, passed = false;
  for (auto& step : strip.data()) {
    const bool seen = showsDotOf(*strip, strip.rowOf(step));
    passed = passed || seen;
    if (!seen && calls(step)) (passed ? after : before) = true;
  }
  markArrow(*strip, false, before);
  markArrow(*strip, true, after);
}
template <class Row, class S> void showArrowDots(RowList<Row, S>& strip) {
  showArrowDots(strip, [](auto& step) { return step.isReady(); });
}
