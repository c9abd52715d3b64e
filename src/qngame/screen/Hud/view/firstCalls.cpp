#include "qngame/screen/Hud/view/firstCalls.h"

/// The lit badges that light the one of the window, without those between them.
static std::set<i64> litIn(const ViewRow& window, const std::vector<List>& litBadges) {
  std::set<i64> own{window.red_dot};
  if (window.tabs)
    for (auto& tab : window.tabs->pages) own.insert(tab.red_dot);
  std::set<i64> lit;
  for (auto& way : litBadges)  // from the badge with the check upwards
    if (std::ranges::any_of(way, [&](i64 badge) { return own.contains(badge); })) lit.insert(way.front());
  return lit;
}
/// Whether anything has been lit in the window since the player last looked. For some minutes after that, nothing counts as new: monsters
/// drop materials for some pages all the time.
bool FirstCalls::isNew(const Call& call, const std::vector<List>& litBadges) {
  constexpr double rest = 600;
  const std::set<i64> lit = litIn(*call.window, litBadges);
  Look& look = looks[call.button];
  if (the<ViewManager>().isOpened(call.window->name)) look = {lit, gameTime()};
  std::erase_if(look.badges, [&](i64 badge) { return !lit.contains(badge); });
  return look.badges.size() < lit.size() && gameTime() >= look.at + rest;
}
void FirstCalls::choose(std::span<const Call> lit) {
  constexpr size_t most = 2;
  const auto litBadges = the<RedDotManager>().getLitBadges();
  bright.clear();
  for (auto& call : lit)
    if (isNew(call, litBadges) && bright.size() < most) bright.push_back(call.button);
}
