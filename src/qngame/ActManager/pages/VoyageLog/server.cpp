/*
 * Keeps the counters that VoyageLog reads: each feat raises a lasting and a nightly number, and a
 * new day clears the nightly ones.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/pages/VoyageLog/VoyageLog.h"
#include "qngame/shared/world/WorldData.h"

namespace {
using Log = VoyageLog;

void note(ActDesk desk, Log::Feat feat) {
  desk.raise(desk.act.keys[Log::Done] + feat);
  desk.raise(desk.act.keys[Log::DoneTonight] + feat);
}
void beginNight(ActDesk desk) {
  desk.set(desk.act.keys[Log::TakenTonight], 0);
  for (const auto feat : {Log::Kills, Log::Bosses, Log::Days}) desk.set(desk.act.keys[Log::DoneTonight] + feat, 0);
  // Must follow the reset, so that the new night starts with its own day counted already.
  note(desk, Log::Days);
}
void noteKill(ActDesk desk, i64 monster) {
  constexpr i64 boss = 2;
  note(desk, Log::Kills);
  // A boss counts twice, as a kill and as a boss.
  if (const auto row = getMonster(monster); row && row->type == boss) note(desk, Log::Bosses);
}
const ActServer steps{{"VoyageLog"}, {.day = beginNight, .killed = noteKill}};
}  // namespace
