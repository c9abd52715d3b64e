#pragma once
#include "core/ui/widget.h"

/// Puts a small window beside the widget that asked for it, wholly on the screen. Without a widget it stays where its layout has it.
inline void standBeside(Widget& window, W asked, int offx, int offy) {
  if (!asked.widget) return;
  const Rect at = asked->getWorldRect();
  static constexpr float frame = 12;
  const auto inside = [](float v, float size, float screen) { return within(v, frame, std::max(frame, screen - size - frame)); };
  window.setPosition(inside(at.x + float(offx), window.width, 1280), inside(at.y + float(offy), window.height, 720));
}
