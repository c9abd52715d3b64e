/*
 * Looks up registered features by map, and judges from a fighter's guild name and falls whether a
 * war still counts them in.
 */
#include "localserver/additions.h"

#include "localserver/worldstate.h"

std::vector<const Gathering*> Gathering::of(Session& s, i64 map, i64 config) {
  auto all = inOrder();
  std::erase_if(all, [&](auto* source) { return !std::ranges::count(source->things(s, map), config, &Thing::config); });
  return all;
}

// The list is built once, on the first call, so a war registered after that isn't found here.
const War* War::on(i64 map) {
  static const auto wars = all();
  const auto war = std::ranges::find(wars, map, &War::map);
  return war == wars.end() ? nullptr : *war;
}
bool War::isDefender(const Being& fighter) const { return limitsLives() && fighter.info.guild_name.raw() == defenders; }
// A defender with 14 falls is still in, and one with 15 is out; other fighters never are.
bool War::isOut(const Being& fighter) const {
  constexpr int lives = 15;
  return isDefender(fighter) && fighter.falls >= lives;
}
std::vector<const War*> War::all() {
  std::vector<const War*> wars;
  for (auto* row : Row::inOrder()) wars.push_back(&row->war);
  return wars;
}
