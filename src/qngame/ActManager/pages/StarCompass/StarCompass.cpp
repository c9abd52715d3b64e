/*
 * Puts the stars together with whether they are taken, and takes the price of the next turn from
 * the number of turns made.
 */
#include "qngame/ActManager/pages/StarCompass/StarCompass.h"

StarCompass::StarCompass(const Act& act) : last(act.number(act.keys[Last])), owned(act.player->owned(glowItem)) {
  const auto& numbers = act.player->numbers(act.module);
  for (auto& conf : act.table<Conf>("stars")) {
    // The size is read before the star is added, so the first star asks for number 1.
    stars.push_back({&conf, numbers.claimed(act.keys[Taken], i64(stars.size()) + 1)});
    turns += stars.back().taken;
  }
  const auto& prices = act.table<i64>("prices");
  // After three turns this is prices[3], the fourth. With no star left the price stays 0, which
  // the other code reads as the end.
  if (turns < i64(stars.size())) price = prices.at(size_t(turns));
}
i64 StarCompass::weight() const {
  i64 sum = 0;
  for (auto& star : stars)
    if (!star.taken) sum += star.conf->weight;
  return sum;
}
