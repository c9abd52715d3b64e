#include "qngame/shared/growth/StripDots.h"

void markArrows(Widget& strip, bool before, bool after) {
  constexpr float side = 22;
  const auto mark = [&](std::string_view name, float x, bool lit) {
    constexpr float above = 18;  // how far the dot stands above the middle of the arrow, so that it doesn't hide the arrow
    Widget& dot = strip.mark(name, Widget::Kind::Holder);
    dot.setPosition(x, (*strip.height - side) / 2 - above);
    dot.setSize(side, side);
    dot.redDot = lit;
  };
  mark("readyBefore", -side, before);
  mark("readyAfter", *strip.width, after);
}
bool isRightEndInSight(Widget& strip, const Widget* row) {
  if (!row) return false;
  const Rect all = strip.getWorldRect();
  const Rect one = row->getWorldRect();
  constexpr float rounding = 1;
  return one.right() > all.x + rounding && one.right() < all.right() + rounding;  // the dot is at the row's right end
}
