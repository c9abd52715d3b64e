#pragma once
#include "platform/widget/widget.h"

/// How quickly a rolling list slows down. It rolls on by its speed, in pixels a second, divided by this number.
constexpr float rollFriction = 4;

/// The handles of a list, which show how far it is scrolled, and scroll it: a bar, or an arrow at each end where the list goes on. Their
/// places are measured in the list. A handle that isn't there has an empty place.
struct Handles {
  explicit Handles(const Widget& list);
  Rect bar;
  Rect backArrow, forwardArrow;  // towards the list's beginning and its end
  float pace = 0;                // how many pixels the list scrolls when its bar moves by one
};
