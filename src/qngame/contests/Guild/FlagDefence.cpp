/*
 * Lists the prize tiers of the flag defence, marks those reached today, and works out what another
 * tier would still add.
 */
#include "qngame/contests/Guild/FlagDefence.h"

#include "core/data/config.h"
#include "qngame/shared/common/Awards.h"

namespace {
struct GuildCtfData {
  i64 level, req_wave;
  std::span<const i64> prize_types, prize_nums;
};
}  // namespace

FlagDefence::FlagDefence(const PlayerFacts& who) : best(who.timesToday(flagTierOfTheDay)), flagLife(Guild(who).flagLife) {
  for (auto& row : table<GuildCtfData>().all())
    tiers.push_back(
        {row.level, row.req_wave, prizeAtLevel(who.character(OfPlayer).level, row.prize_types, row.prize_nums), row.level <= best});
  canBegin = hasGuild(who);
  if (canBegin && best >= std::ssize(tiers)) canBegin = "今日已守住战旗";
}
std::vector<Item> FlagDefence::newPrizeOf(i64 tier) const {
  std::vector<Item> prize = nth(tiers, tier).prize;
  // If the best tier brought 30 of an item and this one brings 50, 20 remain. Kinds with nothing
  // left to add are dropped below.
  if (best)
    for (auto& known : nth(tiers, best).prize)
      for (auto& item : prize)
        if (item.item_type == known.item_type) item.item_num -= known.item_num;
  std::erase_if(prize, [](auto& item) { return item.item_num <= 0; });
  return prize;
}
