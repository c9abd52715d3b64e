#pragma once
#include "qngame/screen/Hud/view/namedIcon.h"
#include "qngame/shared/Hud/messages.h"

/// Chooses which badges along the top of the screen are bright. From level 80 on, most buttons there have something to do nearly all the
/// time, so badges that look alike don't tell where to begin. Only the first few with something new are bright, the others are pale.
class FirstCalls {
 public:
  struct Call {
    HudButton button;
    const ViewRow* window;
  };
  void choose(std::span<const Call> lit);  // lit: the buttons with a badge, from the left
  bool isBright(HudButton button) const { return std::ranges::count(bright, button) > 0; }

 private:
  /// What the player has seen in a button's window.
  struct Look {
    std::set<i64> badges;  // those that were lit then, and have been since
    double at = -1e9;      // when the window was last open
  };
  bool isNew(const Call& call, const std::vector<List>& litBadges);
  std::map<HudButton, Look> looks;
  std::vector<HudButton> bright;
};
