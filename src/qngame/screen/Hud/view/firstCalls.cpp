/*
 * Picks the bright buttons by comparing the badges now lit in each window with those remembered
 * from the player's last look.
 */
#include "qngame/screen/Hud/view/firstCalls.h"

#include "core/data/time.h"

bool SeenBadges::hasNew(const List& lit, bool isLooking) {
  constexpr double rest = 10 * Time::minute;  // after a look, until something counts as new again: monsters drop materials all the time
  if (isLooking) {
    seen = lit;
    lookedAt = gameTime();
  }
  // Afterwards seen holds nothing outside lit, so comparing sizes is enough: seen {3, 5} with lit
  // {3, 7} shrinks to {3}, and 1 < 2 means something new.
  std::erase_if(seen, [&](i64 badge) { return !std::ranges::binary_search(lit, badge); });
  return seen.size() < lit.size() && gameTime() >= lookedAt + rest;
}

static bool isBadgeOf(const ViewRow& window, i64 badge) {
  return badge == window.red_dot || (window.tabs && std::ranges::count(window.tabs->pages, badge, &Tab::red_dot));
}
void FirstCalls::choose(std::span<const Call> lit) {
  constexpr size_t most = 2;
  bright.clear();
  for (auto& call : lit) {
    the<RedDotManager>().collectLit(litInWindow, [&call](i64 badge) { return isBadgeOf(*call.window, badge); });
    // Must run even when enough buttons are bright, because hasNew() also updates what is
    // remembered for this one.
    const bool isNew = seen[call.button].hasNew(litInWindow, the<ViewManager>().isOpened(call.window->name));
    if (isNew && bright.size() < most) bright.push_back(call.button);
  }
}
