#pragma once
#include "localserver/testclient.h"

/// What the player has been told since the last call: floating texts, oldest first, then what is lacking.
inline std::vector<std::string> tipsSeen(TestClient& client) {
  std::vector<std::string> seen;
  auto& views = the<ViewManager>();
  if (views.isOpened("FloatingTips"))
    for (int i = 1; i <= 4; ++i)
      if (const auto line = text("line_%s", i); client.widget("FloatingTips", line).visible)
        seen.push_back(client.text("FloatingTips", line + ".lab"));
  if (views.isOpened("GetWayView")) seen.push_back(client.text("GetWayView", "title"));
  views.close("FloatingTips");
  views.close("GetWayView");
  return seen;
}
