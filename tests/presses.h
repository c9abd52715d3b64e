#pragma once
#include "core/ui/view.h"

/// Creates all rows of all lists. Normally, only rows in sight exist.
inline void unrollLists(Widget& w) {
  constexpr float endless = 9999;
  w.fill();
  if (auto& s = w.scrolling) {
    auto& length = s->across ? w.width : w.height;
    length = endless;
    if (s->scrolled) s->scrolled();
  }
  for (size_t i = 0; i < w.children.size(); ++i) unrollLists(*w.children[i]);
}
inline size_t countWidgets(const Widget& w) {
  size_t n = 1;
  for (auto& c : w.children) n += countWidgets(*c);
  return n;
}
/// The first flashing button. Pages let buttons flash that the player can use now.
inline Widget* findLit(Widget& within) {
  if (within.flashing && within.enabled) return &within;
  for (auto& child : within.children)
    if (auto* found = child->visible ? findLit(*child) : nullptr) return found;
  return nullptr;
}

constexpr int eachOnce = 1, eachTwice = 2;
/// Finds everything that a player can press in a window, one by one, and each of it `times` times.
class Presses {
 public:
  explicit Presses(int times) : times(times) {}
  struct Press {
    std::string place;  // the widget's path through the window, by which its presses are counted
    std::function<void()> run;
    Widget* widget = nullptr;
  };
  /// The next press in a window, but not on the pages of its tabs: tests that go through all windows open these by themselves.
  std::optional<Press> next(BaseView& window) { return next(window.root(), !window.getRow().tabs); }
  /// Finds the next press within the widget, and counts it. withPages: also looks into the pages of tabs.
  std::optional<Press> next(Widget& w, bool withPages = true, const std::string& within = "") {
    if (!w.visible || !w.enabled) return {};
    const std::string place = within + w.name;
    if (w.clicked && takeTurn(place)) return Press{place, w.clicked, &w};
    if (w.tapped)
      for (int taps : {1, 2})
        if (const std::string tapped = ::text("%s, %s taps", place, taps); takeTurn(tapped))
          return Press{tapped, [tap = w.tapped, taps] { tap(taps); }, &w};
    for (size_t i = 0; i < w.children.size(); ++i)
      if (Widget& c = *w.children[i]; withPages || c.kind != Widget::Kind::View)
        if (auto press = next(c, withPages, ::text("%s.%s ", place, i))) return press;
    return {};
  }

  /// From now on, the last press of that place doesn't count.
  void allowAgain(const std::string& place) { --pressed[place]; }

 private:
  /// Counts a press of that place and returns true, or returns false if the place has been pressed often enough.
  bool takeTurn(const std::string& place) {
    int& presses = pressed[place];
    if (presses == times) return false;
    ++presses;
    return true;
  }
  int times;
  std::map<std::string, int> pressed;  // how often, by place
};
