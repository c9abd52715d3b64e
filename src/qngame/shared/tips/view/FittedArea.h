#pragma once
#include "core/ui/widget.h"

/// The part of a small window whose content differs in height. The window becomes as high as that needs, up to what its layout has.
class FittedArea {
 public:
  FittedArea(Widget& window, Widget& area) : window(window), area(area), most(area.height) {}
  void fit(Widget& content) {
    arrange(content);
    fit(content.scrolling ? content.scrolling->content : float(content.height));
  }
  void fit(float content) {
    constexpr float least = 60;
    const float change = std::clamp(content, std::min(least, most), most) - area.height, end = area.y + area.height;
    for (auto& w : window.children)
      if (w->y >= end) w->y = w->y + change;
    area.height = area.height + change;
    window.height = window.height + change;
    window.y = window.y - change / 2;
  }

 private:
  Widget &window, &area;
  float most;
};
