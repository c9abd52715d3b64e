#pragma once
#include "platform/widget/widget.h"

/// Finds one thing after another that a player can press in a window, each so many times.
class Presses {
 public:
  explicit Presses(int times) : times(times) {}
  struct Press {
    std::string place;
    std::function<void()> run;
  };
  std::optional<Press> next(Widget& w, bool withPages = true, const std::string& within = "") {
    if (!w.visible || !w.enabled) return {};
    const std::string place = within + w.name;
    if (w.clicked && done[place]++ < times) return Press{place, w.clicked};
    for (int taps : {1, 2})
      if (w.tapped && done[::text("%s, %s taps", place, taps)]++ < times)
        return Press{::text("%s, %s taps", place, taps), [tapped = w.tapped, taps] { tapped(taps); }};
    for (size_t i = 0; i < w.children.size(); ++i)
      if (Widget& c = *w.children[i]; withPages || c.kind != Widget::Kind::View)
        if (auto press = next(c, withPages, ::text("%s.%s ", place, i))) return press;
    return {};
  }

 private:
  int times;
  std::map<std::string, int> done;
};
