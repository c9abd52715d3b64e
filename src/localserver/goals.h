#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/TargetTask/messages.h"

/// What only the server counts towards goals. Other types above 100, and those of Targets.h without a rule, are counted for one feature
/// alone.
// clang-format off
enum CountedGoal : int {
  BossesKilled = 101,
  GoldSpent = 301, CoinsSpent, HonourGained, BountiesDone = 307, EscortsDone, Sieges, TempleVisits, NightBattles = 312, DiamondFeasts = 314, PassionPoints,
  RightAnswers = 317, BossesDug,
  RingsRaised = 320,  // the best grade of each of four rings
  BossesKilledAbroad = 325, ExperienceRuns, MaterialRuns, DrillGroundStays, ArenaWinsInARow, GreatFinds, ArenaDefeats,
};
// clang-format on
void countGoal(Session& session, i64 type, i64 by = 1);
void setGoal(Session& session, i64 type, i64 count);
void countEvent(Session& session, i64 type);                        // that the player takes part in: once, however often he goes in
void countForEver(Session& session, CommonCount what, i64 by = 1);  // for goals that all features may have
