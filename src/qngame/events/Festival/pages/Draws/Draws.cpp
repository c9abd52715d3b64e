#include "qngame/events/Festival/pages/Draws/Draws.h"

/// How often each button drives the beast away. A request carries one of these numbers as its operation. The operations above `most` take
/// prizes.
static const List& countsOf(const Act& act) {
  constexpr i64 most = BeastHunt::prizesFrom;
  const List& counts = literal<List>(act["cost_num"]);
  if (std::ranges::any_of(counts, [](i64 times) { return times < 1 || times > most; }))
    throw Error(text("cost_num may only have numbers from 1 to %s, but has %s", most, act["cost_num"].toText()));
  return counts;
}
BeastHunt::BeastHunt(const Act& act)
    : conf(&literal<Conf>((*act.conf)[act.stage])),
      counts(&countsOf(act)),
      item(act["cost_item"].number()),
      each(act["cost_num_once"].number()),
      drives(act.number(Drives)),
      owned(act.player->owned(item)) {
  for (auto& extra : conf->extra_prize) {
    const i64 number = std::ssize(tiers) + 1;  // of the prize, from 1
    const i64 operation = prizesFrom + number;
    const i64 bit = number;
    const bool isReached = drives >= extra.req_times;
    tiers.push_back({act.prize(operation, isReached, extra.award, Taken, bit), extra.req_times});
  }
}
/// How full the bar is. The marks of the prizes have fixed places on it, and the bar grows evenly from one mark to the next.
double BeastHunt::progress() const {
  constexpr std::array marks{0.0, 0.10, 0.26, 0.42, 0.58, 0.74, 0.90};
  if (tiers.empty()) return 0;
  const auto next = std::ranges::find_if(tiers, [this](auto& tier) { return tier.times > drives; });
  const auto n = size_t(std::min(next - tiers.begin(), std::ssize(tiers) - 1));  // the tier that comes next, or the last one
  const auto markOf = [&](size_t place) { return marks[std::min(place, marks.size() - 1)]; };
  const i64 timesBefore = n ? tiers[n - 1].times : 0;
  const double step = (markOf(n + 1) - markOf(n)) / double(std::max<i64>(1, tiers[n].times - timesBefore));
  return std::min(100.0, 100 * (markOf(n) + double(drives - timesBefore) * step));
}
