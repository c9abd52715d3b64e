#pragma once
#include "core/ui/widget.h"

/// The part of a small window whose content varies in height. The window becomes as high as the content needs, but not higher than in its
/// layout.
class FittedArea {
 public:
  FittedArea(Widget& window, Widget& area) : window(window), area(area), most(area.height), around(window.height - area.height) {}
  void fit(Widget& content, float unused = 0) {
    arrange(content);
    fit(content.scrolling ? content.scrolling->content : float(content.height), unused);
  }
  void fit(float content, float unused = 0) {  // unused: height of the empty space below the area
    constexpr float least = 60;
    const float change = std::clamp(content, std::min(least, most), most) - area.height, end = area.y + area.height;
    for (auto& part : window.children)
      if (part->y >= end) part->y = part->y + change;
    area.height = area.height + change;
    const float height = area.height + around - unused;
    window.y = window.y + (window.height - height) / 2;
    window.height = height;
  }

 private:
  Widget &window, &area;
  float most;    // the height of the area in the layout
  float around;  // the height of what is above and below the area
};
