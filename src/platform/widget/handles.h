#pragma once
#include "platform/widget/widget.h"

/// A list that rolls loses so much of its speed in a second: it comes as far as its speed divided by this.
constexpr float rollFriction = 4;

/// What shows where a list stands and moves it, on the list's own place: a bar, or arrows towards where at least a little more lies. Empty
/// where there is none.
struct Handles {
  explicit Handles(const Widget& list);
  Rect bar, back, on;
  float pace = 0;  // how far the list goes for each pixel of the bar's way
};
