#include "qngame/events/Fuli/MissedActivities.h"

#include "qngame/contests/Guild/Commission.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/growth/JuLingZhu/ExpBead.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/ExpTask/ExpTask.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"

using Activity = MissedActivities::Activity;
using Way = MissedActivities::Way;

i64 dungeonOf(i64 activity) {
  constexpr i64 first = 7;  // the dungeons follow each other in the table as their maps do
  const auto& maps = RiChangFuBenConst::FB_MAP_ID;
  const i64 place = activity - first;
  return place >= 0 && place < std::ssize(maps) ? maps[size_t(place)] : 0;
}
TimesOfDay timesOfDay(const PlayerFacts& who, i64 activity) {
  enum { DemonSlaying = 1, Commissions = 3, Escorts = 5, Beads = 6 };
  if (activity == DemonSlaying) return {ExpTasks::perDay, who.timesToday(expTasksOfTheDay)};
  if (activity == Commissions) return {hasGuild(who) ? commissionRules().guild_task_take_times : 0, who.timesToday(commissionsOfTheDay)};
  if (activity == Escorts) return {NpcViewConst::Max_YaBiaoCnt, who.timesToday(escortsOfTheDay)};
  if (activity == Beads) {
    const ExpBead bead(who);
    return {bead.used + bead.usesLeft, bead.used};
  }
  const i64 map = dungeonOf(activity);
  if (!map) return {};
  return {gradeOf(map, 1)->times.value_or(0), who.numbers(MODULE_TYPE_MATERIAL_BOSS)[map]};
}

/// The table has the price and the prizes for all times that the activity can be done in a day.
static Way wayFor(const PlayerFacts& who, const FindResourceData& row, i64 missed, Money money) {
  const auto& amounts = money == Diamond ? row.prize_amount_diamond : row.prize_amount_gold;
  const i64 column = money == Diamond ? 2 : 1;  // in the list of prices
  if (!hasPlace(row.req_num, column)) throw TableError(text("FindResourceData has no price in %s for %s", Money_Name(money), row.name));
  const i64 priceOfAll = nth(row.req_num, column);
  const i64 timesADay = std::max<i64>(1, row.times);
  List nums;
  for (i64 amount : amounts) nums.push_back(amount * missed / timesADay);
  Way way{.money = money,
          .price = (priceOfAll * missed + timesADay - 1) / timesADay,
          .prize = prizeAtLevel(who.character(OfPlayer).level, row.prize_type, nums)};
  constexpr i64 demonToken = 60110002;  // nothing takes it, and demon-slaying tasks don't bring it either
  std::erase_if(way.prize, [](auto& item) { return item.item_type == demonToken; });
  if (who.owned(money) < way.price) way.canPay = money;
  return way;
}
MissedActivities::MissedActivities(const PlayerFacts& who) {
  const auto& numbers = who.numbers(MODULE_TYPE_FULI);
  if (numbers[MISSED_DATE] != who.today()) return;
  for (auto& row : table<FindResourceData>().all()) {
    const i64 missed = numbers[MISSED_FIRST + row.type];
    if (!missed) continue;
    // an activity without a price can't be had back, but the others can
    protect("missed activities",
            [&] { all.push_back({&row, missed, {wayFor(who, row, missed, YuanBao), wayFor(who, row, missed, Diamond)}}); });
  }
}
