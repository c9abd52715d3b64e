#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/TargetTask/messages.h"

/// Goal types that only the server counts, and that several features use. Types that aren't listed here are counted by the one feature that
/// uses them.
/// A count never goes back to 0: for a goal of the day or the week, an OnDay notes the count at the beginning, and the feature subtracts
/// that.
// clang-format off
inline const CountedGoal BossesKilled{101},
    GoldSpent{301}, CoinsSpent{302}, HonourGained{303}, ExpTasksDone{305}, BountiesDone{307}, EscortsDone{308}, Sieges{TARGET_SIEGES}, TempleVisits{310}, NightBattles{312},
    DiamondFeasts{314}, PassionPoints{315}, RightAnswers{317}, BossesDug{318},
    RingsRaised{320, 4},  // the best grade of each of four rings
    CrossServerBossesKilled{325}, ExperienceRuns{TARGET_EXPERIENCE_RUNS}, MaterialRuns{327}, DrillGroundStays{328}, ArenaWinsInARow{329}, GreatFinds{330}, ArenaDefeats{331},
    TempleBossesKilled{TARGET_TEMPLE_BOSSES}, PaymentDays{TARGET_PAYMENT_DAYS}, SiegesWon{TARGET_SIEGES_WON};
// clang-format on
void countGoal(Session& session, i64 type, i64 by = 1);
void setGoal(Session& session, i64 type, i64 count);
void countEvent(Session& session, i64 type);  // counts an event that the player joins: only once, however often they go in
void countForEver(Session& session, CommonCount what, i64 by = 1);  // raises a count that never goes back to 0
