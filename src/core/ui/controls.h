#pragma once
#include "core/ui/composite.h"

/// A number that the player steps up and down: a panel of the layout with `btnLess`, `num` (a label, or an edit box to type into) and
/// `btnMore`, and `btnMax` where it is wanted. Held buttons go on stepping where the layout says "repeats".
///   ui.amount->own<Stepper>().onChange([this](i64 count) { showPrice(count); });
///   ui.amount->own<Stepper>().show(1, 1, mostAffordable);
class Stepper : public WidgetOwner {
  struct {
    W btnLess, num, btnMore;
  } ui = bound();
  Widget* btnMax = nullptr;  // only some layouts have it

 public:
  explicit Stepper(Widget& panel);
  void onChange(std::function<void(i64)> fn) { changed = std::move(fn); }
  /// Called when the player leaves the box empty: the least number is taken.
  void onEmpty(std::function<void()> fn) { emptied = std::move(fn); }
  void show(i64 value, i64 least, i64 most);
  i64 getValue() const { return value; }

 private:
  void set(i64 wanted);
  void choose(i64 wanted);  // leaves the box as it is: the player may still be typing
  void step(i64 by) { set(value + by); }
  void setMost() { set(most); }
  std::function<void(i64)> changed;
  std::function<void()> emptied;
  i64 value = 1, least = 1, most = 1;
};

/// A bar with a knob to drag. It reports the share that the player wants, from 0 to 1.
///   ui.volume->own<widgetSlider>().onProChange([this](double share) { ... });
class widgetSlider : public Composite {
  struct {
    W slider_bg, slider_pro, slBtn;
  } ui = bound();

 public:
  explicit widgetSlider(Widget& holder);
  void onProChange(std::function<void(double share)> fn) { changed = std::move(fn); }
  void show(double value, double maximum);
  void setTouchable(bool on) { touchable = on; }

 private:
  void drag(const Touch& touch);
  void place(double share);
  std::function<void(double)> changed;
  bool touchable = true, dragging = false;
  float grip = 0;  // how far from the middle of the knob the finger holds it
};

/// Lets two buttons turn the pages of a list, as a finger does. Call it whenever the list shows other rows. `turned` is called with the
/// page, from 1, and how many there are: at once, and whenever another page comes in sight. The list glides on in half a second, and back
/// in secondsBack.
enum class AtEnds { Rest, Hide };  // what a button does where there is no further page
void bindPageButtons(RowsBase& list, W back, W next, AtEnds atEnds = AtEnds::Rest, std::function<void(i64 page, i64 pages)> turned = {},
                     double secondsBack = 0.3);

/// A row of points, one for each page of a list. That of the open page is lit:
///   row dots 0,520 600x20 gap=6 center          in the layout, with the size of a point
///     picture point 14x14
///   struct { PageDots dots; } ui = bound();
///   bindPageButtons(ui.list, ui.btnBack, ui.btnNext, AtEnds::Rest, [this](i64 page, i64 pages) { ui.dots.show(page, pages); });
struct PageDot {
  W self;
};
class PageDots : public RowList<PageDot, std::string> {
 public:
  PageDots();
  void show(i64 page, i64 pages);                                            // page: from 1
  std::string open = "common_item_bg10.png", other = "common_item_bg9.png";  // while these files are missing, small discs are drawn
};
template <> inline constexpr reflect::Kind reflect::kindOf<PageDots> = reflect::Kind::Rows;

/// Shows goods in the places that they have on the open page, even if they would be sorted otherwise by now: a player who touches the same
/// place again buys the same thing again. `which` tells them apart.
template <class Line, class T, class Which> void showInPlace(RowList<Line, T>& list, std::vector<T> goods, Which which) {
  const auto placeOf = [&](const T& row) { return std::ranges::find(list.data(), std::invoke(which, row), which) - list.data().begin(); };
  if (std::ranges::is_permutation(goods, list.data(), {}, which, which)) std::ranges::sort(goods, {}, placeOf);
  list.show(std::move(goods));
}
