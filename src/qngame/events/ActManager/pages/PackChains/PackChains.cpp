#include "qngame/events/ActManager/pages/PackChains/PackChains.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/vip.h"

PackChains::PackChains(const Act& act)
    : group(act["group"].number(4)), onlyToday(act["only_today"].truth()), diamonds(act.player->owned(Diamond)) {
  const i64 today = act.day();
  for (auto& day : act.table<Day>("days")) {
    const bool isOnSale = onlyToday ? day.open_day == today : day.open_day <= today;
    if (!isOnSale) continue;
    days.push_back(&day);
    const i64 word = act.keys[Bought] + (onlyToday ? 0 : day.index);  // the key of the number with a flag for each bought pack
    for (i64 place = 1; place <= std::ssize(day.list); ++place) {
      const Pack& pack = nth(day.list, place);
      const bool isFirst = place % group == 1, unlocked = isFirst || act.player->numbers(act.module).claimed(word, place - 1);
      Row row{act.prize(day.index * perDay + place, unlocked, pack.award, word, place), &pack, day.index, place, unlocked};
      row.gift = place % group == 0;
      if (!row.gift) row.cost = {{Diamond, pack.req_diamond}};
      const i64 sponsorship = pack.req_zzhl_type.value_or(0), vip = act.player->character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL);
      row.entitled = sponsorship ? isSponsor(*act.player, sponsorship) : vip >= pack.req_vip.value_or(0);
      if (!row.entitled && row.claim == Claim::Ready) row.claim = Claim::Locked;
      rows.push_back(std::move(row));
    }
  }
}
std::vector<PackChains::Row> PackChains::offersOf(const Day& day) const {
  std::vector<Row> all;
  std::ranges::copy_if(rows, std::back_inserter(all), [&](auto& row) { return row.day == day.index; });
  if (!onlyToday) return all;
  auto first = all.begin();  // becomes the start of the first group whose gift wasn't taken yet, or else of the last group
  while (all.end() - first > group && first[group - 1].claim == Claim::Taken) first += group;
  return {first, first + std::min(group, i64(all.end() - first))};
}
