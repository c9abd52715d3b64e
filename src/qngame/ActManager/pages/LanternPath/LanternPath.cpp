/*
 * Works out which lanterns burn from the oil poured so far, and from that the gifts that can be
 * taken. The boat's owner is a deal of its own, bought once with diamonds, on which the second row
 * of gifts depends.
 */
#include "qngame/ActManager/pages/LanternPath/LanternPath.h"

LanternPath::LanternPath(const Act& act) : poured(act.number(act.keys[Poured])), oil(act.player->owned(oilItem)) {
  const auto& patron = literal<Patron>(act["patron"]);
  const bool owns = act.number(act.keys[Owner]) > 0;
  owner = {.operation = BecomeOwner,
           .claim = claimOf(true, owns),
           .goods = patron.goods,
           .cost = {{Diamond, patron.diamonds}},
           .key = act.keys[Owner],
           .value = 1};
  for (auto& conf : act.table<Conf>("lanterns")) {
    const i64 n = i64(lanterns.size()) + 1;
    const bool burns = poured >= conf.oil;
    // Lantern 3 has operation 3 for its free gift and 103 for the patron's. The owner's deal is
    // 50, so there must be fewer than 50 lanterns. As burns and owns are looked at together each
    // time, a late owner also gets the gifts of lanterns already lit.
    lanterns.push_back({n, conf.oil, act.prize(n, burns, conf.free, act.keys[TakenFree], n),
                        act.prize(PatronGifts + n, burns && owns, conf.patron, act.keys[TakenPatron], n)});
  }
}
std::vector<Deal> LanternPath::deals() const {
  std::vector<Deal> all{owner};
  for (auto& lantern : lanterns) all.push_back(lantern.free), all.push_back(lantern.patron);
  return all;
}
i64 LanternPath::lit() const {
  return std::ranges::count_if(lanterns, [this](auto& lantern) { return poured >= lantern.oil; });
}
bool LanternPath::isRed(const Act&) const {
  // Oil in hand counts only while a lantern is still dark. That one could become the owner doesn't
  // light the dot.
  return (oil && !isFull()) || std::ranges::any_of(lanterns, [](auto& l) { return isReady(l.free) || isReady(l.patron); });
}
