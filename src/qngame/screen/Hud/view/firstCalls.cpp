#include "qngame/screen/Hud/view/firstCalls.h"

#include "core/data/time.h"

bool SeenBadges::hasNew(const std::set<i64>& lit, bool isLooking) {
  constexpr double rest = 10 * Time::minute;  // after a look, nothing counts as new for that time: materials come in all the time
  if (isLooking) {
    seen = lit;
    lookedAt = gameTime();
  }
  std::erase_if(seen, [&](i64 badge) { return !lit.contains(badge); });
  return seen.size() < lit.size() && gameTime() >= lookedAt + rest;
}
std::set<i64> litBelow(const std::set<i64>& badges, const std::vector<List>& litBadges) {
  std::set<i64> lit;
  for (auto& way : litBadges)  // from the badge with the check upwards
    if (std::ranges::any_of(way, [&](i64 badge) { return badges.contains(badge); })) lit.insert(way.front());
  return lit;
}

static std::set<i64> badgesOf(const ViewRow& window) {
  std::set<i64> badges{window.red_dot};
  if (window.tabs)
    for (auto& tab : window.tabs->pages) badges.insert(tab.red_dot);
  return badges;
}
void FirstCalls::choose(std::span<const Call> lit) {
  constexpr size_t most = 2;
  const auto litBadges = the<RedDotManager>().getLitBadges();
  bright.clear();
  for (auto& [button, window] : lit) {
    const bool isNew = seen[button].hasNew(litBelow(badgesOf(*window), litBadges), the<ViewManager>().isOpened(window->name));
    if (isNew && bright.size() < most) bright.push_back(button);
  }
}
