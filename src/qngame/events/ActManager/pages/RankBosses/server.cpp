#include "qngame/events/ActManager/server.h"
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/dungeon.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/events/ActManager/pages/RankBosses/RankBosses.h"

namespace {
using Ladder = RankBosses;

Can fight(ActDesk desk, i64 n, const std::string&) {
  const Ladder now(desk.act);
  if (!hasPlace(now.conf->list, n)) return "没有这个BOSS";
  if (const Can can = now.canFight(n); !can) return can;
  const auto& boss = nth(now.conf->list, n);
  constexpr double first = 0.8, last = 0.15;  // the chance to win falls from nearly `first` for the first boss to `last` for the last
  const double height = double(n) / double(now.conf->list.size());
  if (const Can begun = fightBoss(desk.session, Ladder::map, boss.monster_type, std::lerp(first, last, height)); !begun) return begun;
  // payEntry() adds a change to the stored number of challenges. At the first fight of the day that change may be above 0, since it also
  // stores the free challenges.
  const i64 key = desk.act.keys[Ladder::Stored];
  const i64 stored = desk.act.number(key);
  const i64 leftNow = now.left - 1;
  const i64 change = leftNow - stored;
  payEntry(desk.session, desk.act.module, key, change);
  payEntry(desk.session, MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY, Ladder::madeToday, 1);
  return {};
}
void reward(ActDesk desk, i64 monster) {
  const Ladder now(desk.act);
  const auto& bosses = now.conf->list;
  const auto boss = std::ranges::find(bosses, monster, &Ladder::Boss::monster_type);
  if (boss == bosses.end() || World(desk.session).getMap() != Ladder::map) return;
  const i64 place = boss - bosses.begin() + 1;
  if (hasPlace(*now.prizes, place)) desk.give(nth(*now.prizes, place));
  desk.set(desk.act.keys[Ladder::Beaten], std::max(now.beaten, place));
}
/// Counts spent diamonds: every extra_times_diamond of them bring a challenge.
void countSpent(ActDesk desk, ActGoal goal, i64 diamonds) {
  if (goal != ACT_GOAL_DIAMONDS) return;
  const i64 before = moduleValue(desk.session, MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY, Ladder::spentToday);
  const i64 each = Ladder(desk.act).conf->extra_times_diamond;
  setModule(desk.session, MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY, Ladder::spentToday, before + diamonds);
  if (each) desk.raise(desk.act.keys[Ladder::Stored], (before + diamonds) / each - before / each);
}
const ActServer steps{{"ActSubType_55"}, {.answers = {{RequestNumber{}, fight}}, .did = countSpent}};
/// The player gets the reward even if the page has closed during the fight.
const OnKill won{[](Session& s, i64 monster) {
  if (!isBoss(monster)) return;
  const ServerPlayer player(s);
  for (auto& act : getActs(player))
    if (steps.serves(act)) reward({s, act}, monster);
}};
}  // namespace
