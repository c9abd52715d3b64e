#include "qngame/events/ActManager/pages/PackChains/PackChains.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/vip.h"

/// 每日抢购 lists the packs of each day without a name, 每日特惠 also the day's number and title.
const std::vector<PackChains::Day>& PackChains::daysOf(const Act& act) {
  if (act.view != "ActSubType_21") return act.table<Day>("list");
  struct PlainDays : std::map<const Value*, std::vector<Day>> {};
  auto& days = derived<PlainDays>()[act.conf];
  if (days.empty())
    for (auto& packs : act.table<std::vector<Pack>>("list")) {
      const i64 day = std::ssize(days) + 1;
      days.push_back({.index = day, .open_day = day, .titleName = text("第%s天", day), .list = packs});
      for (auto& pack : days.back().list) pack.req_vip.reset();  // this page neither shows nor checks VIP levels
    }
  return days;
}
/// Today, as 每日抢购 counts its days: its table says how many days of the server pass before the first one.
static i64 dayOfPacks(const Act& act) {
  constexpr i64 sinceMerge = 2, twoWeeks = 14;
  const i64 day = act.dayOfServer(act["time_type"].number(0) == sinceMerge) - act["star_day"].number(twoWeeks);
  return act.open ? day : std::max<i64>(1, day);  // before the page opens, it shows the packs of its first day
}
PackChains::PackChains(const Act& act)
    : groupSize(act.view == "ActSubType_21" ? 3 : 4), onlyToday(act.view == "ActSubType_21"), diamonds(act.player->owned(Diamond)) {
  const i64 today = onlyToday ? dayOfPacks(act) : act.day();
  for (auto& day : daysOf(act)) {
    const bool isOnSale = onlyToday ? day.open_day == today : day.open_day <= today;
    if (!isOnSale) continue;
    days.push_back(&day);
    for (i64 place = 1; place <= std::ssize(day.list); ++place) rows.push_back(rowOf(act, day, place));
  }
  std::ranges::stable_sort(days, {}, [](auto* day) { return std::pair(day->open_day, day->index); });
}
/// What the player can do with the pack at this place of the day's list.
PackChains::Row PackChains::rowOf(const Act& act, const Day& day, i64 place) const {
  const PlayerFacts& player = *act.player;
  const Pack& pack = nth(day.list, place);
  const i64 flags = act.keys[Bought] + (onlyToday ? 0 : day.index);  // the key of the number with a flag for each bought pack
  const bool isFirstOfGroup = place % groupSize == 1;
  const bool isLastOfGroup = place % groupSize == 0;
  const bool unlocked = isFirstOfGroup || player.numbers(act.module).claimed(flags, place - 1);
  Row row{act.prize(day.index * perDay + place, unlocked, pack.award, flags, place)};
  row.conf = &pack;
  row.day = day.index;
  row.place = place;
  row.unlocked = unlocked;
  row.gift = onlyToday ? !pack.old_price : isLastOfGroup;
  if (!row.gift) row.cost = {{Diamond, pack.req_diamond}};

  if (const i64 sponsorship = pack.req_zzhl_type.value_or(0))
    row.entitled = isSponsor(player, sponsorship);
  else
    row.entitled = player.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL) >= pack.req_vip.value_or(0);
  if (!row.entitled && row.claim == Claim::Ready) row.claim = Claim::Locked;
  row.tempting = row.gift ? isReady(row) : isTempting(player, row);
  return row;
}
std::vector<PackChains::Row> PackChains::offersOf(const Day& day) const {
  std::vector<Row> all;
  std::ranges::copy_if(rows, std::back_inserter(all), [&](auto& row) { return row.day == day.index; });
  if (!onlyToday) return all;
  auto first = all.begin();  // becomes the start of the first group whose gift wasn't taken yet, or else of the last group
  while (all.end() - first > groupSize && first[groupSize - 1].claim == Claim::Taken) first += groupSize;
  return {first, first + std::min(groupSize, i64(all.end() - first))};
}
