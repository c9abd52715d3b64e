#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Which boss maps this server offers, and whom they let in.

/// What the player has of what a map asks, and the demand in words.
struct BossDemand {
  i64 held = 0;
  std::string need{};
};
BossDemand bossLevelDemand(BossType kind, i64 value, const PlayerFacts& who = myself());
BossDemand check_condition(BossType kind, i64 value, const PlayerFacts& who = myself());
BossDemand check_req_data(BossType kind, i64 value, const PlayerFacts& who = myself());

/// What a map asks of the player, and whether he has it; "" where it asks nothing.
struct MapDemand {
  bool met = true;
  std::string text{};
};
MapDemand levelDemand(const BossMapData& map,
                      const PlayerFacts& who = myself());  // a level can stand beside a stage of class change: both count

bool checkMapIsOpen(const BossMap& map);
bool checkMapIsOpen(const BossSystemConst::EliteBoss& elite);
Can checkEnterBossMapLevel(const BossMap& map, const PlayerFacts& who = myself());  // what the player must be
Can checkEnterBossMap(const BossMap& map);                                          // and must have to pay with
bool check_highBoss_enter(const BossMap& map, const PlayerFacts& who = myself());

/// On a young server the player has a copy of some maps, where every boss is alive when he comes.
enum class YoungServer { ThreeDays, FiveDays };
bool isCopyForPlayer(i64 mapId, YoungServer until = YoungServer::FiveDays, const PlayerFacts& who = myself());

/// How much there is, of how much.
struct BossGauge {
  i64 current = 0, maximum = 0;
};
BossGauge getTlData(const PlayerFacts& who = myself());    // stamina
BossGauge getTzlData(const PlayerFacts& who = myself());   // challenge tokens
BossGauge getSlData(const PlayerFacts& who = myself());    // god power
BossGauge getYJTLData(const PlayerFacts& who = myself());  // stamina of the otherworld
double secondsPerStamina(const PlayerFacts& who);          // until a point of it is back
double secondsPerToken();
struct BossUses {
  i64 used = 0, allowed = 0;
  i64 left() const { return std::max<i64>(allowed - used, 0); }
};
BossUses getHighBossCount(const BossMapData& map, const PlayerFacts& who = myself());
BossUses getTqUseCount(i64 tier, const PlayerFacts& who = myself());
Can meetTheTqCondition(i64 tier, const PlayerFacts& who = myself());
BossUses getRevives(const PlayerFacts& who = myself());  // of fallen bosses, today

/// Each boss of the ancient ruins is one of nine tasks; they open the way to the chaos behind.
struct AncientTasks {
  static constexpr i64 all = 9, rewarded = 3;  // rewarded: a state of the current one
  static constexpr i64 prize = 60390021;       // for opening it
  i64 done = 0;
  bool isUnlocked = false;
  explicit AncientTasks(const PlayerFacts& who = myself());
  bool canUnlock() const { return !isUnlocked && done == all; }
};

/// While a map lets the player in without a scroll.
i64 getUsedItemTime(i64 mapId);  // until this moment, 0: never
bool isUsedItemTime(i64 mapId);
bool isUsedItemMap(i64 mapId);  // the server has said so
