/*
 * Plays the server's side of enhancement for the local server. Levels live in the character's
 * Forged part; a request checks them, takes stones, rolls the dice and sends back the full list of
 * levels. Raising the suit costs no stones but needs all ten parts at the required level.
 */
#include <random>

#include "localserver/belongings.h"
#include "localserver/tasks.h"
#include "qngame/ForgingSystem/ForgingSystemController.h"

namespace {
constexpr i64 partCount = 10, levelsInBand = 20, certain = 10000;

// Part p is stored at levels[p - 1]. The dice have a fixed seed, so the same requests in the same
// order draw the same numbers.
struct Forged {
  struct Side {
    List levels = List(partCount);
    i64 suit = 0;
  } role, hero;
  std::mt19937 dice{11};
};
Forged::Side& sideOf(Session& s, bool hero) {
  auto& forged = s.character.part<Forged>();
  return hero ? forged.hero : forged.role;
}
void tell(Session& s, bool hero) {
  const auto& [levels, suit] = sideOf(s, hero);
  if (hero) return s.send(s2c::hero_addition_info{levels, suit});
  // Stores the message in the character's own addition_info part as well as sending it, so that
  // copy follows each change told to the role.
  s.send(s.character.part<s2c::addition_info>() = {levels, suit});
}
bool wears(Session& s, bool hero, i64 part) {
  const auto& packages = Belongings(s).packages();
  const auto worn = packages.find(hero ? PACKAGE_TYPE_HERO_ZSZB : PACKAGE_TYPE_EQUIP_NORMAL);
  return worn != packages.end() && worn->second.contains(part);
}

/// One attempt, which costs its stones whatever comes of it.
void attempt(Session& s, bool hero, i64 part) {
  // The range has to be checked before the part is used as an index below.
  if (part < 1 || part > partCount || !wears(s, hero, part)) return;
  i64& level = sideOf(s, hero).levels[size_t(part - 1)];
  // One table row covers twenty levels: from level 19 the key is 19 / 20 + 1 = 1, from level 20 it
  // is 2.
  const auto next = table<ItemAdditionData>().find(level / levelsInBand + 1);
  // The row is tested first, so a part at its highest level costs no stones.
  if (!next || !Belongings(s).take(enhancementStone, next->req_num)) return;
  // A draw lies between 0 and 9999, so a rate of 10000 succeeds every time. A failure leaves the
  // level as it was.
  const bool rises = i64(s.character.part<Forged>().dice() % certain) < next->rate;
  level += rises;
  s.send(s2c::item_addtion_result{rises});
}
/// Part 0 is all that is worn, the lowest first, each once.
void enhance(Session& s, bool hero, i64 part) {
  List parts{part};
  if (!part) {
    parts = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    // The order matters when stones run short, as the lowest parts try first. The stable sort
    // keeps equal levels in part order.
    std::ranges::stable_sort(parts, {}, [levels = sideOf(s, hero).levels](i64 p) { return levels[size_t(p - 1)]; });
  }
  for (i64 p : parts) attempt(s, hero, p);
  // Levels go out once, after the results of all attempts, and also when nothing has changed.
  tell(s, hero);
  taskProgress(s, TASK_ENHANCE, 0);
}
void raiseSuit(Session& s, bool hero) {
  auto& side = sideOf(s, hero);
  const auto next = table<AdditionSuitData>().find(side.suit + 1);
  if (!next || std::ranges::min(side.levels) < next->req_level) return;
  ++side.suit;
  tell(s, hero);
}

const Answer<c2s::addition_equip_level> role{[](Session& s, const c2s::addition_equip_level& m) { enhance(s, false, m.part); }};
const Answer<c2s::hero_addition_equip_level> hero{[](Session& s, const c2s::hero_addition_equip_level& m) { enhance(s, true, m.part); }};
const Answer<c2s::up_addition_suit> roleSuit{[](Session& s, const c2s::up_addition_suit&) { raiseSuit(s, false); }};
const Answer<c2s::hero_up_addition_suit> heroSuit{[](Session& s, const c2s::hero_up_addition_suit&) { raiseSuit(s, true); }};
// Gives the client both lists on entry, so that later messages have something to be compared with.
const OnEnter levels{30, [](Session& s) {
                       tell(s, false);
                       tell(s, true);
                     }};
}  // namespace
