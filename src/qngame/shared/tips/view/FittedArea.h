#pragma once
#include "core/ui/widget.h"

/// The part of a small window whose content varies in height. The window becomes as high as the content needs, but not higher than in its
/// layout.
class FittedArea {
 public:
  FittedArea(Widget& window, Widget& area) : window(window), area(area), most(area.height), around(window.height - area.height) {}
  void fit(Widget& content, float emptyBelow = 0) {
    arrange(content);
    fit(content.scrolling ? content.scrolling->content : float(content.height), emptyBelow);
  }
  /// emptyBelow: the height of the empty space below the area, which the window doesn't need.
  void fit(float content, float emptyBelow = 0) {
    constexpr float least = 60;
    const float growth = within(content, std::min(least, most), most) - area.height;
    const float bottom = area.y + area.height;
    for (auto& part : window.children) {
      const bool isBelowArea = part->y >= bottom;
      if (isBelowArea) part->y = part->y + growth;
    }
    area.height = area.height + growth;

    const float height = area.height + around - emptyBelow;
    window.y = window.y + (window.height - height) / 2;  // the window's middle stays in place
    window.height = height;
  }

 private:
  Widget &window, &area;
  float most;    // the height of the area in the layout
  float around;  // the height of what is above and below the area
};
