#include "qngame/events/ActManager/server.h"
#include "localserver/dungeon.h"
#include "qngame/events/ActManager/pages/ChestBosses/ChestBosses.h"

static Can fight(ActDesk desk, i64 n, const std::string&) {
  const ChestBosses now(desk.act);
  if (!hasPlace(now.bosses, n)) return "没有这个BOSS";
  const auto& boss = nth(now.bosses, n);
  if (const Can can = boss.canFight(); !can) return can;
  if (const Can begun = fightBoss(desk.session, ChestBosses::map, boss.conf->monster_type); !begun) return begun;
  // boss.value is the player's number with this boss marked as fought today, but payEntry() takes the change
  const i64 change = boss.value - desk.act.number(boss.key);
  payEntry(desk.session, desk.act.module, boss.key, change);
  return {};
}
/// Each treasure hunt opens a chest.
static void countTodaysHunts(ActDesk desk, ActGoal goal, i64 times) {
  if (goal == ACT_GOAL_HUNTS) desk.raise(desk.act.keys[ChestBosses::Opened], times);
}
static void beginDay(ActDesk desk) {
  for (i64 key : desk.act.keys) desk.set(key, 0);
}
static const ActServer steps{{"ActSubType_3", "FestivalType11"},
                             {.answers = {{RequestNumber{}, fight}}, .day = beginDay, .did = countTodaysHunts}};
