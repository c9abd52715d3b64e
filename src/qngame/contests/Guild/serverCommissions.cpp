#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/serverplayer.h"
#include "qngame/contests/Guild/Commission.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/Guild/server.h"
#include "qngame/shared/TargetTask/Targets.h"

/// Commissions: tasks that take a while and need no fight.
namespace {
const CountedGoal commissionsDone{306};

/// Draws how many stars a commission has. High numbers are rarer.
i64 drawStars() {
  constexpr i64 chances[] = {30, 30, 20, 13};  // in percent, for one to four stars
  i64 luck = below(100), stars = 1;
  for (const i64 chance : chances) {
    if (luck < chance) break;
    luck -= chance;
    ++stars;
  }
  return stars;
}
/// Draws new stars for all commissions that haven't been taken.
void drawOffers(Session& s) {
  for (auto& row : table<GuildTaskData>().all())
    if (guildNumbers.get(s, GUILD_TASK_STATE + row.type) == COMMISSION_OFFERED)
      guildNumbers.set(s, GUILD_TASK_STARS + row.type, drawStars());
}
void pay(Session& s, const Commission& task) {
  const auto prizes = task.prizes();
  const auto earned = std::ranges::find(prizes, contribution, &Item::item_type);
  guildNumbers.set(s, GUILD_TASK_STATE + task.type, COMMISSION_CLAIMED);
  givePrizes(s, prizes);
  countGoal(s, commissionsDone);
  tellGuild(s, GUILD_TASK_DONE, s.character.name,
            {std::to_string(task.stars), std::to_string(earned == prizes.end() ? 0 : earned->item_num)});
}
const OnEnter firstOffers{OnEnter::Growth, [](Session& s) {
                            const bool isFirst = !guildNumbers.get(s, GUILD_TASK_STARS + 1);
                            if (isFirst) drawOffers(s);
                          }};
/// When a day is over, all commissions are paid that were taken, also those that aren't done yet, and those of a player who has left the
/// guild since.
const OnDay newDay{OnDay::Prizes, [](Session& s) {
                     for (auto& row : table<GuildTaskData>().all()) {
                       const Commission task(ServerPlayer(s), row.type);
                       if (task.state == COMMISSION_UNDER_WAY || task.state == COMMISSION_DONE) pay(s, task);
                       guildNumbers.set(s, GUILD_TASK_STATE + task.type, COMMISSION_OFFERED);
                     }
                     drawOffers(s);
                   }};

void take(Session& s, const Commission& task) {
  if (!task.canTake) return s.refuse(task.canTake);
  countToday(s, commissionsOfTheDay);
  guildNumbers.set(s, GUILD_TASK_END + task.type, i64(s.server.calendar.now()) + task.minutes() * Time::minute);
  guildNumbers.set(s, GUILD_TASK_STATE + task.type, COMMISSION_UNDER_WAY);
  tellGuild(s, GUILD_TASK_TAKEN, s.character.name, {std::to_string(task.stars)});
}
/// Answers a press on a commission. A press that no longer fits its state, such as the second one on a claim, does nothing.
const Answer<c2s::guild_task> operate{[](Session& s, const c2s::guild_task& m) {
  const Commissions now(ServerPlayer{s});
  const auto* task = now.find(m.type);
  if (!task) return s.refuse(now.areOpen ? "没有这个委托" : now.areOpen);
  if (m.operation == GUILD_TASK_TAKE && task->state == COMMISSION_OFFERED) return take(s, *task);
  if (m.operation == GUILD_TASK_CLAIM && task->state == COMMISSION_DONE) return pay(s, *task);
  if (m.operation != GUILD_TASK_FINISH || task->state != COMMISSION_UNDER_WAY) return;
  if (!Belongings(s).spend(Diamond, task->finishPrice)) return s.refuse(Diamond);
  guildNumbers.set(s, GUILD_TASK_END + task->type, i64(s.server.calendar.now()));
}};
const Answer<c2s::guild_task_refresh> refresh{[](Session& s, const c2s::guild_task_refresh&) {
  const Commissions now(ServerPlayer{s});
  if (!now.canRefresh) return s.refuse(now.canRefresh);
  if (!Belongings(s).spend(Diamond, now.refreshPrice())) return s.refuse(Diamond);
  countToday(s, refreshesOfTheDay);
  drawOffers(s);
}};
const Answer<c2s::guild_task_help> help{[](Session& s, const c2s::guild_task_help&) {
  const Commissions now(ServerPlayer{s});
  if (!now.canHelp) return s.refuse(now.canHelp);
  countToday(s, helpsOfTheDay);
  Belongings(s).give(contribution, now.helpReward());
  tellWhomToHelp(s);
}};
}  // namespace

/// Chooses whom the player can help next. It follows from the date and the number of helps, so that nobody gets a better one by logging in
/// again.
void tellWhomToHelp(Session& s) {
  auto& next = s.character.temporary<s2c::guild_task_to_help>() = {};
  if (const auto comrades = presentComrades(s); !comrades.empty()) {
    const ServerPlayer player(s);
    const i64 seed = player.today() + 7 * player.timesToday(helpsOfTheDay);
    next = {nth(comrades, 1 + seed % std::ssize(comrades)).name, 1 + seed % std::ssize(table<GuildTaskData>().all()),
            1 + seed * 3 % 11 % mostCommissionStars};
  }
  s.send(next);
}
