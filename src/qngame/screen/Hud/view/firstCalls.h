#pragma once
#include "qngame/screen/Hud/view/namedIcon.h"
#include "qngame/shared/Hud/messages.h"

/// Remembers which badges the player has seen in a window, to tell whether it has something new.
class SeenBadges {
 public:
  /// lit: the badges that are lit in the window now, sorted. isLooking: whether the player has it open.
  bool hasNew(const List& lit, bool isLooking);

 private:
  List seen;               // the badges that were lit when the player last looked, and have stayed lit since
  double lookedAt = -1e9;  // when the window was last open
};

/// Chooses which badges along the top of the screen are bright. From level 80 on, most buttons there have something to do nearly all the
/// time, so badges that look alike don't tell where to begin. Only the first two with something new are bright, the others are pale.
class FirstCalls {
 public:
  struct Call {
    HudButton button;
    const ViewRow* window;
  };
  void choose(std::span<const Call> lit);  // lit: the buttons with a badge, from the left
  bool isBright(HudButton button) const { return std::ranges::count(bright, button) > 0; }

 private:
  std::map<HudButton, SeenBadges> seen;
  std::vector<HudButton> bright;
  List litInWindow;  // only used within choose(), and kept so that nothing is allocated each second
};
