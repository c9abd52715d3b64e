#include "core/ui/controls.h"

#include "base/texts.h"

Stepper::Stepper(Widget& panel) : WidgetOwner(panel) {
  onClick<&Stepper::step>(ui.btnLess, i64(-1));
  onClick<&Stepper::step>(ui.btnMore, i64(1));
  if (auto* all = panel.find("btnMax")) onClick<&Stepper::setMost>(W{all});
  ui.num->edited = [this](const std::string& typed) {
    // An empty box counts as the least number, for the price beside it as well as for a press.
    const i64 number = toNumber(typed).value_or(least);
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
  if (changed) changed(value);
}

widgetSlider::widgetSlider(Widget& holder) : Composite(holder, "widgetSlider") {
  root().setSize(holder.width, holder.height);
  for (W bar : {ui.slider_bg, ui.slider_pro}) {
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
    dragging = touchable;
    const float fromKnob = touch.x - ui.slBtn->x - ui.slBtn->width / 2;
    const bool isOnKnob = std::abs(fromKnob) <= ui.slBtn->width / 2;
    grip = isOnKnob ? fromKnob : 0;  // a touch beside the knob brings it there
  }
  if (!dragging) return;
  dragging = touch.phase == Touch::Began || touch.phase == Touch::Moved;
  if (touch.phase == Touch::Leaved) return;  // the finger slid off: the last value stays
  const double share = std::clamp<double>((touch.x - grip - ui.slider_pro->x) / ui.slider_pro->width, 0, 1);
  place(share);
  if (changed) changed(share);
}

void bindPageButtons(RowsBase& list, W back, W next, AtEnds atEnds, std::function<void(i64 page, i64 pages)> turned) {
  const auto allow = [atEnds](W button, bool isAllowed) {
    if (atEnds == AtEnds::Hide)
      button->setVisible(isAllowed);
    else
      button->setEnabled(isAllowed);
  };
  auto show = [&list, back, next, allow, turned = std::move(turned), lastPage = i64(0)]() mutable {
    const i64 pages = std::max<i64>(1, std::lround(list->scrolling->content / list->getRoom()));
    const i64 page = std::min(list->getPageIndex() + 1, pages);
    allow(back, page > 1);
    allow(next, page < pages);
    if (page == lastPage) return;
    lastPage = page;
    if (turned) turned(page, pages);
  };
  back->clicked = [&list] { list->showPage(list->getPageIndex() - 1); };
  next->clicked = [&list] { list->showPage(list->getPageIndex() + 1); };
  show();
  list.onScroll(show);
}
