#include "localserver/belongings.h"
#include "localserver/earned.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/today.h"
#include "qngame/events/Daily/WeekGoals.h"

namespace {
const KeptNumbers numbers{MODULE_TYPE_WEEK_GOALS};

Can takeStage(Session& s, const PlayerFacts& who, i64 id) {
  const WeekGoals now(who);
  const auto goal = std::ranges::find(now.goals, id, [](auto& each) { return each.first->id; });
  if (goal == now.goals.end() || goal->claim != Claim::Ready) return "目标尚未达成";
  numbers.raise(s, WEEK_STAGES + id);
  giveAwards(s, goal->stage->prize_ids, goal->stage->prize_amouts);
  return {};
}
Can takeChest(Session& s, const PlayerFacts& who, i64 id) {
  const WeekGoals now(who);
  const auto chest = std::ranges::find(now.chests, id, [](auto& each) { return each.row->id; });
  if (chest == now.chests.end() || chest->claim != Claim::Ready) return "活跃度不足或已领取";
  numbers.claim(s, WEEK_CHESTS, id);
  giveAwards(s, chest->row->prize_ids, chest->row->prize_amounts);
  return {};
}
const Answer<c2s::take_week_goal> stage{
    [](Session& s, const c2s::take_week_goal& m) { s.refuseUnless(takeStage(s, ServerPlayer(s), m.id)); }};
const Answer<c2s::take_week_chest> chest{
    [](Session& s, const c2s::take_week_chest& m) { s.refuseUnless(takeChest(s, ServerPlayer(s), m.id)); }};

/// When a week is over, hands out all prizes that the player could still have taken. The stages come first, since they fill the chests.
const LastMinute untaken{[](Session& s, const PlayerFacts& then) {
  if (WeekGoals::mondayOf(then.now()) == WeekGoals::mondayOf(s.server.calendar.now())) return false;
  bool wereSomeLeft = false;
  for (i64 id : WeekGoals::counted())
    while (takeStage(s, then, id)) wereSomeLeft = true;
  for (auto& row : table<LivenessPrizeData>().all())
    if (takeChest(s, then, row.id)) wereSomeLeft = true;
  return wereSomeLeft;
}};
/// Begins a week: from now on, only what the player does in it counts.
void beginIfNew(Session& s) {
  const ServerPlayer player(s);
  const i64 monday = WeekGoals::mondayOf(player.now());
  if (numbers.get(s, WEEK_MONDAY) == monday) return;
  numbers.set(s, WEEK_MONDAY, monday);
  numbers.set(s, WEEK_CHESTS, 0);
  for (i64 id : WeekGoals::counted()) {
    numbers.set(s, WEEK_COUNTS + id, WeekGoals::countOf(player, id));
    numbers.set(s, WEEK_STAGES + id, 0);
  }
}
// after the last week's prizes, but before today's login counts
const OnDay newWeek{OnDay::Yesterday + 1, beginIfNew};
/// Accounts from before this feature begin with their first login after it. Otherwise all that they have ever done would count.
const OnEnter firstWeek{OnEnter::Features, [](Session& s) {
                          if (numbers.get(s, WEEK_MONDAY)) return;
                          beginIfNew(s);
                          constexpr i64 logins = 1;  // a goal
                          const bool hasLoggedInToday = s.character.part<Today>().day[0] == ServerPlayer(s).today();
                          if (hasLoggedInToday) numbers.raise(s, WEEK_COUNTS + logins, -1);
                        }};
}  // namespace
