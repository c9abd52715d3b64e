/*
 * Works out from the player's facts which guild commissions there are and what the player may do
 * with them. Commissions first checks the guild and the system, then makes one Commission for each
 * table row, and judges taking, refreshing and helping last, because the first two count states in
 * the finished list. The results are snapshots: a commission turns done only when it is built
 * again after its end.
 */
#include "qngame/contests/Guild/Commission.h"

#include "core/data/time.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/TransportUtil.h"

Commission::Commission(const PlayerFacts& who, i64 type) : type(type), level(who.character(OfPlayer).level) {
  const auto& numbers = who.numbers(MODULE_TYPE_GUILD);
  stars = within(numbers[GUILD_TASK_STARS + type], 1, mostCommissionStars);
  // The stored state is held below COMMISSION_DONE, which only the check of the time below may
  // set.
  state = within(numbers[GUILD_TASK_STATE + type], COMMISSION_OFFERED, COMMISSION_CLAIMED);
  if (state != COMMISSION_UNDER_WAY) return;
  end = double(numbers[GUILD_TASK_END + type]);
  const double left = end - who.now();
  // A started minute is paid in full: 2.5 minutes left cost as much as 3.
  if (left <= 0)
    state = COMMISSION_DONE;
  else
    finishPrice = i64(std::ceil(left / Time::minute)) * commissionRules().guild_task_finish_diamond_per_min;
}
std::vector<Item> Commission::prizes() const {
  const auto row = table<GuildTaskData>().find(type);
  const i64 kinds = std::ssize(row->prize_types);
  List nums;
  // With 2 kinds and 3 stars, this reads numbers 5 and 6.
  for (i64 kind = 1; kind <= kinds; ++kind) nums.push_back(nth(row->prize_nums, (stars - 1) * kinds + kind));
  return prizeAtLevel(level, row->prize_types, nums);
}

Commissions::Commissions(const PlayerFacts& who) {
  areOpen = hasGuild(who);
  if (areOpen) areOpen = TransportUtil::is_open_sys({SYS_GUILD, 3}, who);
  if (!areOpen) {
    // Both pass on the reason why commissions are closed.
    canRefresh = canHelp = areOpen;
    return;
  }
  for (auto& row : table<GuildTaskData>().all()) all.emplace_back(who, row.type);
  judgeTaking(who);
  judgeRefresh(who);
  judgeHelp(who);
}
void Commissions::judgeTaking(const PlayerFacts& who) {
  const auto& rules = commissionRules();
  const i64 places = check_level(rules.guild_task_second_grid_need_lv, who.character(OfPlayer)) ? 2 : 1;
  const bool isBusy = std::ranges::count(all, COMMISSION_UNDER_WAY, &Commission::state) >= places;
  const bool hasTime = who.timesToday(commissionsOfTheDay) < rules.guild_task_take_times;
  for (auto& task : all)
    if (!hasTime)
      task.canTake = "今日委托次数已用完";
    else if (isBusy)
      task.canTake = text("最多同时进行%s个委托", places);
}
void Commissions::judgeRefresh(const PlayerFacts& who) {
  // Has to come before refreshPrice, which is 0 while free refreshes are left.
  freeRefreshes = std::max<i64>(0, commissionRules().guild_task_refresh_times - who.timesToday(refreshesOfTheDay));
  if (!std::ranges::count(all, COMMISSION_OFFERED, &Commission::state))
    canRefresh = "没有可刷新的委托";
  else if (who.owned(Diamond) < refreshPrice())
    canRefresh = Diamond;
}
void Commissions::judgeHelp(const PlayerFacts& who) {
  const auto& next = who.told<s2c::guild_task_to_help>();
  helped = next.name;
  helpedStars = within(next.stars, 0, mostCommissionStars);
  helpedType = helpedStars ? next.type : 0;
  helpsLeft = std::max<i64>(0, commissionRules().guild_task_help_times - who.timesToday(helpsOfTheDay));
  if (!helpsLeft)
    canHelp = "今日协助次数已用完";
  else if (!helpedStars)
    canHelp = "暂无可协助的委托";
}
const Commission* Commissions::find(i64 type) const {
  const auto at = std::ranges::find(all, type, &Commission::type);
  return at == all.end() ? nullptr : &*at;
}
bool Commissions::invites() const { return canHelp || std::ranges::any_of(all, &Commission::invites); }
