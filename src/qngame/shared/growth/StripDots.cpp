#include "qngame/shared/growth/StripDots.h"

void markArrow(Widget& strip, bool after, bool lit) {
  constexpr float side = 22, above = 18;  // side: the dot's size; above: how far it stands above the arrow, so that it doesn't hide it
  Widget& dot = strip.mark(after ? "readyAfter" : "readyBefore", Widget::Kind::Holder);
  dot.setPosition(after ? *strip.width : -side, (*strip.height - side) / 2 - above);
  dot.setSize(side, side);
  dot.redDot = lit;
}
bool showsDotOf(Widget& strip, const Widget* row) {
  if (!row) return false;
  const Rect all = strip.getWorldRect(), one = row->getWorldRect();
  return one.right() > all.x + 1 && one.right() < all.right() + 1;
}
