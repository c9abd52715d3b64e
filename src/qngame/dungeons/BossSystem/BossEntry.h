#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Which boss maps this server offers, and whom they let in.

/// Something that a map asks of its visitors: how much of it the player has, and the text that asks for it.
struct BossDemand {
  i64 held = 0;
  std::string need{};
};
BossDemand bossLevelDemand(BossType kind, i64 value, const PlayerFacts& who = myself());
BossDemand check_condition(BossType kind, i64 value, const PlayerFacts& who = myself());
BossDemand check_req_data(BossType kind, i64 value, const PlayerFacts& who = myself());

/// What a map asks of the player, and whether they have it; without a text it asks nothing.
struct MapDemand {
  bool met = true;
  std::string text{};
};
/// A map can ask for a level and a stage of class change: both count.
MapDemand levelDemand(const BossMapData& map, const PlayerFacts& who = myself());

bool checkMapIsOpen(const BossMap& map);
bool checkMapIsOpen(const BossSystemConst::EliteBoss& elite);
Can checkEnterBossMapLevel(const BossMap& map, const PlayerFacts& who = myself());  // whether the player meets all demands but the price
Can checkEnterBossMap(const BossMap& map);                                          // the same, and whether the player can pay
bool check_highBoss_enter(const BossMap& map, const PlayerFacts& who = myself());

/// On a young server each player has a copy of some maps, where every boss is alive when they come.
enum class YoungServer { ThreeDays, FiveDays };
bool isCopyForPlayer(i64 mapId, YoungServer until = YoungServer::FiveDays, const PlayerFacts& who = myself());

/// How much of something the player has left, and how much they can have.
struct BossGauge {
  i64 current = 0, maximum = 0;
};
BossGauge getTlData(const PlayerFacts& who = myself());    // stamina
BossGauge getTzlData(const PlayerFacts& who = myself());   // challenge tokens
BossGauge getSlData(const PlayerFacts& who = myself());    // god power
BossGauge getYJTLData(const PlayerFacts& who = myself());  // stamina of the otherworld
double secondsPerStamina(const PlayerFacts& who);          // until one more point is back
double secondsPerToken();
struct BossUses {
  i64 used = 0, allowed = 0;
  i64 left() const { return std::max<i64>(allowed - used, 0); }
};
BossUses getHighBossCount(const BossMapData& map, const PlayerFacts& who = myself());
BossUses getTqUseCount(i64 tier, const PlayerFacts& who = myself());
Can meetTheTqCondition(i64 tier, const PlayerFacts& who = myself());
BossUses getRevives(const PlayerFacts& who = myself());  // how often the player may revive a boss today

/// Each boss that falls in the ancient ruins finishes one of nine tasks. After the last one the player may open the chaos behind the ruins.
struct AncientTasks {
  static constexpr i64 all = 9, rewarded = 3;  // rewarded: the state of a task whose reward was taken
  static constexpr i64 prize = 60390021;       // for opening the chaos
  i64 done = 0;
  bool isUnlocked = false;
  explicit AncientTasks(const PlayerFacts& who = myself());
  bool canUnlock() const { return !isUnlocked && done == all; }
};

/// A scroll lets the player into its map for a while.
i64 getUsedItemTime(i64 mapId);  // until when no other is needed; 0: never
bool isUsedItemTime(i64 mapId);
bool isUsedItemMap(i64 mapId);  // whether the server has said that none is needed
