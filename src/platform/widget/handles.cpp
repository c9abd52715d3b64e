#include "platform/widget/handles.h"

Handles::Handles(const Widget& w) {
  constexpr float more = 10, side = 22, least = 24;
  const auto& s = *w.scrolling;
  const float length = w.getRoom(), beyond = s.content - length;
  if (beyond <= 1 || length <= 0) return;
  if (s.arrows) {
    const float across = (w.width - side) / 2, down = (w.height - side) / 2;
    if (s.offset > more) back = s.across ? Rect{-side, down, side, side} : Rect{across, -side * 0.7f, side, side};
    if (s.offset < beyond - more) on = s.across ? Rect{w.width, down, side, side} : Rect{across, w.height - side * 0.3f, side, side};
  } else if (!s.paged) {
    const float size = std::max(least, length * length / s.content), way = length - size, from = s.offset / beyond * way;
    bar = s.across ? Rect{from, w.height - 4, size, 3} : Rect{w.width - 4, from, 3, size};
    pace = way > 0 ? beyond / way : 0;
  }
}
