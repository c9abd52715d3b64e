#pragma once
#include "core/ui/widget.h"

/// The arrows beside a strip bear a red dot while something beyond them calls.
void markArrow(Widget& strip, bool after, bool lit);
bool showsDotOf(Widget& strip, const Widget* row);  // which stands at its right end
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
