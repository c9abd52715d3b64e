/*
 * Turns presses, typing and touches into a number, a share or a page. In the stepper every new
 * number goes through choose(), which clamps and reports it; in the slider place() clamps and
 * draws, and only drag() reports. bindPageButtons() gives the list a Gliding that scrolls it,
 * while the list's own scroll callback updates the buttons and calls `turned`, whoever caused the
 * scrolling.
 */
#include "core/ui/controls.h"

#include "base/texts.h"
#include "platform/draw/pictures.h"

Stepper::Stepper(Widget& panel) : WidgetOwner(panel), btnMax(panel.find("btnMax")) {
  onClick<&Stepper::step>(ui.btnLess, i64(-1));
  onClick<&Stepper::step>(ui.btnMore, i64(1));
  if (btnMax) onClick<&Stepper::setMost>(W{btnMax});
  ui.num->edited = [this](const std::string& typed) {
    // An empty box counts as the least number, for the price beside it as well as for a press.
    const i64 number = toNumber(typed).value_or(least);
    // With 5 to 20 allowed, a typed 2 makes the value 5 but leaves the 2 in the box; a typed 25
    // makes both 20.
    choose(number);
    // A number below `least` stays in the box for now, as more digits may follow.
    if (number > most) ui.num->setText(std::to_string(most));
  };
  ui.num->entered = [this](const std::string& typed) {
    const auto number = toNumber(typed);
    if (!number && emptied) emptied();
    set(number.value_or(least));
  };
}
void Stepper::show(i64 wanted, i64 from, i64 to) {
  least = from;
  // std::clamp() needs least <= most: show(1, 1, 0) becomes 1 to 1, which disables the buttons.
  most = std::max(from, to);
  set(wanted);
}
void Stepper::set(i64 wanted) {
  choose(wanted);
  const bool isTyping = ui.num->editing && ui.num->editing->focused;
  if (!isTyping) ui.num->setText(std::to_string(value));
}
void Stepper::choose(i64 wanted) {
  value = std::clamp(wanted, least, most);
  ui.btnLess->setEnabled(value > least);
  ui.btnMore->setEnabled(value < most);
  if (btnMax) btnMax->setEnabled(value < most);
  if (changed) changed(value);
}

widgetSlider::widgetSlider(Widget& holder) : Composite(holder, "widgetSlider") {
  root().setSize(holder.width, holder.height);
  for (W bar : {ui.slider_bg, ui.slider_pro}) {
    // The bar begins half a knob in, so that the knob's middle can reach both its ends. A holder
    // of 300 and a knob of 40 give a bar of 260 at x 20; share 0.5 puts the knob at 130, its
    // middle at 150.
    bar->width = holder.width - ui.slBtn->width;
    bar->setPosition(ui.slBtn->width / 2, (holder.height - bar->height) / 2);
  }
  ui.slBtn->y = (holder.height - ui.slBtn->height) / 2;
  root().touched = [this](const Touch& touch) { drag(touch); };
  place(0);
}
void widgetSlider::show(double value, double maximum) { place(maximum > 0 ? value / maximum : 0); }
void widgetSlider::place(double share) {
  share = std::clamp(share, 0.0, 1.0);
  ui.slider_pro->setProgress(share, 1);
  ui.slBtn->x = float(share) * ui.slider_pro->width;
}
void widgetSlider::drag(const Touch& touch) {
  if (touch.phase == Touch::Began) {
    // `touchable` counts only as a touch begins; a drag under way goes on.
    dragging = touchable;
    // A touch at 140 on a knob 40 wide at x 130 gives -10. Taken off again below, it keeps the
    // knob from jumping.
    const float fromKnob = touch.x - ui.slBtn->x - ui.slBtn->width / 2;
    const bool isOnKnob = std::abs(fromKnob) <= ui.slBtn->width / 2;
    grip = isOnKnob ? fromKnob : 0;  // a touch beside the knob brings it there
  }
  if (!dragging) return;
  // `dragging` may turn false here, yet the code below still runs, so the touch that ends a drag
  // reports its share too.
  dragging = touch.phase == Touch::Began || touch.phase == Touch::Moved;
  if (touch.phase == Touch::Leaved) return;  // the finger slid off: the last value stays
  const double share = std::clamp<double>((touch.x - grip - ui.slider_pro->x) / ui.slider_pro->width, 0, 1);
  place(share);
  if (changed) changed(share);
}

namespace {
/// Scrolls a list evenly to another page.
class Gliding {
 public:
  explicit Gliding(Widget& list) : list(list) {}
  void turn(i64 by, double inSeconds) {
    const i64 last = std::max<i64>(0, std::lround(list.scrolling->content / list.getRoom()) - 1);
    page = std::clamp<i64>((timer ? page : list.getPageIndex()) + by, 0, last);  // a second press counts from where the first one leads
    from = at = list.scrolling->offset;
    begun = gameTime();
    seconds = inSeconds;
    timer = Timer(0.01, [this] { move(); });
  }

 private:
  void move() {
    const double share = std::min(1.0, (gameTime() - begun) / seconds);
    const bool isMovedElsewhere = list.scrolling->speed != 0 || list.scrolling->offset != at;  // by a finger, or by code
    if (isMovedElsewhere || share == 1) timer.stop();
    if (isMovedElsewhere) return;
    list.scrollTo(from + (float(page) * list.getRoom() - from) * float(share));
    // Read back from the list, in case it took another offset than asked; the next move() would
    // take the difference for a foreign scroll and stop.
    at = list.scrolling->offset;
  }
  Widget& list;
  Timer timer;
  i64 page = 0;
  float from = 0, at = 0;
  double begun = 0, seconds = 0;
};
}  // namespace
void bindPageButtons(RowsBase& list, W back, W next, AtEnds atEnds, std::function<void(i64 page, i64 pages)> turned, double secondsBack) {
  const auto allow = [atEnds](W button, bool isAllowed) {
    if (atEnds == AtEnds::Hide)
      button->setVisible(isAllowed);
    else
      button->setEnabled(isAllowed);
  };
  auto show = [&list, back, next, allow, turned = std::move(turned), lastPage = i64(0)]() mutable {
    // Content of 800 in a room of 300 makes 3 pages, 700 makes 2, and an empty list 1.
    const i64 pages = std::max<i64>(1, std::lround(list->scrolling->content / list->getRoom()));
    const i64 page = std::min(list->getPageIndex() + 1, pages);
    allow(back, page > 1);
    allow(next, page < pages);
    if (page == lastPage) return;
    lastPage = page;
    if (turned) turned(page, pages);
  };
  constexpr double secondsOn = 0.5;
  back->clicked = [&list, secondsBack] { list->own<Gliding>().turn(-1, secondsBack); };
  next->clicked = [&list] { list->own<Gliding>().turn(1, secondsOn); };
  show();
  // Handed over only after the first call, so that the list's copy already has lastPage set and
  // doesn't report the same page again.
  list.onScroll(show);
}

PageDots::PageDots() {
  onDraw([](PageDot& dot, const std::string& picture) { dot.self->setPictureName(picture); });
}
void PageDots::show(i64 page, i64 pages) {
  auto& files = the<Pictures>();
  std::vector<std::string> dots(size_t(pages), files.has(other) ? other : "page_dot.png");
  // show(2, 3) lights the second of three points; a page without a place lights none.
  if (hasPlace(dots, page)) nth(dots, page) = files.has(open) ? open : "page_dot_open.png";
  RowList::show(std::move(dots));
}
