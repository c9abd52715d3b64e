/*
 * Turns the player's numbers and the stage's table into goals and two gifts, each with its claim.
 * The claims of the goals decide on dayGift, the stored count of completed days on extraGift.
 */
#include "qngame/events/Festival/pages/Targets/DailyTargets.h"

#include "qngame/shared/TargetTask/Targets.h"

DailyTargets::DailyTargets(const Act& act) : days(act.number(Days)) {
  const Value& conf = (*act.conf)[act.stage];
  constexpr i64 prize = 60036801;  // later goals bring more of it; pages don't show it
  for (auto& target : literal<std::vector<Conf>>(conf)) {
    const i64 have = getTargetTaskPro(*act.player, target.req_type, {}, act.module);
    const i64 operation = target.id;
    const i64 flag = target.id;  // the bit of Taken for this prize
    // Goal 3 on stage 2 brings 5 * 3 * 2 = 30 of the prize. The row keeps a pointer to its goal,
    // so the parsed table must outlive it.
    rows.push_back({act.prize(operation, have >= target.req_value, {{prize, 5 * target.id * act.stage}}, Taken, flag), &target, have});
  }
  const auto& extra = literal<Extra>(conf["extra_cfg"]);
  needed = extra.req_day;
  // isDone() reads the claims in rows, so the loop must come first: for an empty list it is true.
  dayGift = {.operation = takeDayGift,
             .claim = claimOf(isDone(), act.number(DayTaken) == 1),
             .goods = literal<std::vector<Goods>>(conf["per_daily_award"]),
             .isPrize = true,
             .key = DayTaken,
             .value = 1};
  extraGift = {.operation = takeExtraGift,
               .claim = claimOf(days >= needed, act.number(ExtraTaken) == 1),
               .goods = extra.award,
               .isPrize = true,
               .key = ExtraTaken,
               .value = 1};
}
std::vector<Deal> DailyTargets::deals() const {
  std::vector<Deal> all(rows.begin(), rows.end());
  all.push_back(dayGift);
  all.push_back(extraGift);
  return all;
}
