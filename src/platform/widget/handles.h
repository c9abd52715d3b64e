#pragma once
#include "platform/widget/widget.h"

/// How quickly a list that rolls slows down: it comes as far as its speed, in pixels a second, divided by this.
constexpr float rollFriction = 4;

/// The handles of a list, which show how far it is scrolled, and scroll it: a bar, or an arrow at each end beyond which more lies. Their
/// places are those in the list, and empty for those that aren't there.
struct Handles {
  explicit Handles(const Widget& list);
  Rect bar, back, on;  // back, on: the arrows
  float pace = 0;      // how many pixels the list scrolls when its bar moves by one
};
