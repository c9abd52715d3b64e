/*
 * Sorts the announcement rows once, on first use, and tells from a player's progress which of them
 * are reached, open or taken. The checks keep no state of their own.
 */
#include "qngame/screen/NoviceGuide/Openings.h"

namespace {
struct Order {
  std::vector<Notice> all, listed;
};
const Order& order() {
  auto& order = derived<Order>();
  if (!order.all.empty()) return order;
  for (auto& row : table<OpenSystemNotice>().all()) order.all.push_back(&row);
  // Sorts by day, then type, then level; ties keep the table's order. `listed` is copied
  // afterwards and so inherits it.
  std::ranges::stable_sort(order.all, {}, [](auto& n) { return std::tuple(n->req_start_days, n->type, n->level); });
  std::ranges::copy_if(order.all, std::back_inserter(order.listed), [](auto& n) { return n->hasPreview(); });
  return order;
}
}  // namespace

const std::vector<Notice>& Openings::getNoticeCfg() { return order().all; }
const std::vector<Notice>& Openings::listed() { return order().listed; }

bool Openings::isReached(const OpenSystemNotice& n, const PlayerProgress& player) {
  const i64 own = isForHero(n) ? player.heroLevel : player.level;
  return own >= n.level;
}
bool Openings::isOpen(const OpenSystemNotice& n, const PlayerProgress& player) {
  return isReached(n, player) && player.day >= n.req_start_days;
}
bool Openings::isTaken(const OpenSystemNotice& n, const PlayerProgress& player) {
  const auto [word, bit] = flagOf(n);
  return player.taken.bit(word, bit);
}
Openings::Flag Openings::flagOf(const OpenSystemNotice& n) {
  constexpr i64 bits = 32;
  // Ids count from 1: id 32 gives word 1, bit 32, and id 33 gives word 2, bit 1.
  return {1 + (n.id - 1) / bits, 1 + (n.id - 1) % bits};
}
std::optional<size_t> Openings::firstToShow(const PlayerProgress& player) {
  std::optional<size_t> next;
  for (size_t i = 0; i < listed().size(); ++i) {
    const auto& n = *listed()[i];
    if (isTaken(n, player)) continue;
    // An open row wins even over an earlier one that is still closed, which `next` keeps as the
    // fallback. Empty once all listed rows are taken.
    if (isOpen(n, player)) return i;
    if (!next) next = i;
  }
  return next;
}
