#pragma once
#include "platform/os/device.h"
#include "platform/widget/widget.h"

/// Makes a panel at the left edge narrower by the width of the phone's notch, and what it holds, too.
inline void makeRoomForNotch(Widget& panel) {
  constexpr float margin = 8;
  panel.width = panel.width - the<Device>().notch;
  for (auto& part : panel.children) part->width = std::min<float>(part->width, panel.width - margin - part->x);
}
