#pragma once
#include "platform/widget/widget.h"

/// Creates all rows of all lists. Normally, only rows in sight exist.
inline void unrollLists(Widget& w) {
  constexpr float endless = 9999;
  w.fill();
  if (auto& s = w.scrolling) {
    (s->across ? w.width : w.height) = endless;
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

/// Finds everything that a player can press in a window, one by one, and each of it `times` times.
class Presses {
 public:
  explicit Presses(int times) : times(times) {}
  struct Press {
    std::string place;
    std::function<void()> run;
    Widget* widget = nullptr;
  };
  std::optional<Press> next(Widget& w, bool withPages = true, const std::string& within = "") {
    if (!w.visible || !w.enabled) return {};
    const std::string place = within + w.name;
    if (w.clicked && done[place]++ < times) return Press{place, w.clicked, &w};
    for (int taps : {1, 2})
      if (w.tapped && done[::text("%s, %s taps", place, taps)]++ < times)
        return Press{::text("%s, %s taps", place, taps), [tapped = w.tapped, taps] { tapped(taps); }, &w};
    for (size_t i = 0; i < w.children.size(); ++i)
      if (Widget& c = *w.children[i]; withPages || c.kind != Widget::Kind::View)
        if (auto press = next(c, withPages, ::text("%s.%s ", place, i))) return press;
    return {};
  }

  void allowAgain(const std::string& place) { --done[place]; }

 private:
  int times;
  std::map<std::string, int> done;
};
