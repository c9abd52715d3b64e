#pragma once
#include <algorithm>

/// A place on the screen or in a widget: from the upper left corner, in pixels of the 1280x720 design.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  bool operator==(const Rect&) const = default;
  float right() const { return x + width; }
  float bottom() const { return y + height; }
  bool isEmpty() const { return width <= 0 || height <= 0; }
  bool has(float px, float py) const { return px >= x && py >= y && px < right() && py < bottom(); }
  Rect operator&(const Rect& o) const {  // what both cover
    const float l = std::max(x, o.x);
    const float t = std::max(y, o.y);
    return {l, t, std::max(0.f, std::min(right(), o.right()) - l), std::max(0.f, std::min(bottom(), o.bottom()) - t)};
  }
  Rect operator|(const Rect& o) const {  // what holds both
    const float l = std::min(x, o.x);
    const float t = std::min(y, o.y);
    return {l, t, std::max(right(), o.right()) - l, std::max(bottom(), o.bottom()) - t};
  }
  Rect grown(float by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
};
