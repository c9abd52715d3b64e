#include "platform/widget/handles.h"

Handles::Handles(const Widget& w) {
  const auto& s = *w.scrolling;
  const float room = w.getRoom();
  const float hidden = s.content - room;  // how many pixels of the list aren't in sight
  if (hidden <= 1 || room <= 0) return;
  if (s.arrows) {
    constexpr float side = 22, noticed = 10;  // noticed: an arrow shows if more than so many pixels are hidden at its end
    const float x = (w.width - side) / 2;
    const float y = (w.height - side) / 2;
    if (s.offset > noticed) backArrow = s.across ? Rect{-side, y, side, side} : Rect{x, -side * 0.7f, side, side};
    if (s.offset < hidden - noticed) forwardArrow = s.across ? Rect{w.width, y, side, side} : Rect{x, w.height - side * 0.3f, side, side};
  } else if (!s.paged) {
    constexpr float shortest = 24;  // pixels
    const float length = std::max(shortest, room * room / s.content);
    const float way = room - length;
    const float from = s.offset / hidden * way;
    bar = s.across ? Rect{from, w.height - 4, length, 3} : Rect{w.width - 4, from, 3, length};
    pace = way > 0 ? hidden / way : 0;
  }
}
