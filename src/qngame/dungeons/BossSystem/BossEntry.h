#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Which boss maps this server offers, and which players may enter them.

/// A requirement of a map: how much of something the player needs and has, and the text that says so.
struct BossDemand {
  i64 held = 0;
  std::string need{};
};
BossDemand bossLevelDemand(BossType kind, i64 value, const PlayerFacts& who = myself());
BossDemand check_condition(BossType kind, i64 value, const PlayerFacts& who = myself());
BossDemand check_req_data(BossType kind, i64 value, const PlayerFacts& who = myself());

/// A requirement as text, and whether the player meets it. Without a text, the map asks for nothing.
struct MapDemand {
  bool met = true;
  std::string text{};
};
/// The level and the stage of class change that the map asks for: the player may need both.
MapDemand levelDemand(const BossMapData& map, const PlayerFacts& who = myself());

bool checkMapIsOpen(const BossMap& map);
bool checkMapIsOpen(const BossSystemConst::EliteBoss& elite);
// whether the player meets all requirements except the price
Can checkEnterBossMapLevel(const BossMap& map, const PlayerFacts& who = myself());
Can checkEnterBossMap(const BossMap& map);  // whether the player meets all requirements, including the price
bool check_highBoss_enter(const BossMap& map, const PlayerFacts& who = myself());

/// For how many days after its opening a server gives each player their own copy of some maps, with every boss alive.
enum class YoungServer { ThreeDays, FiveDays };
bool isCopyForPlayer(i64 mapId, YoungServer until = YoungServer::FiveDays, const PlayerFacts& who = myself());

/// How much of something the player has left, and how much they can have.
struct BossGauge {
  i64 current = 0, maximum = 0;
};
BossGauge getTlData(const PlayerFacts& who = myself());    // stamina
BossGauge getTzlData(const PlayerFacts& who = myself());   // challenge tokens
BossGauge getSlData(const PlayerFacts& who = myself());    // god power
BossGauge getYJTLData(const PlayerFacts& who = myself());  // stamina for the otherworld
double secondsPerStamina(const PlayerFacts& who);          // seconds until the player has one more point
double secondsPerToken();
struct BossUses {
  i64 used = 0, allowed = 0;
  i64 left() const { return std::max<i64>(allowed - used, 0); }
};
BossUses getHighBossCount(const BossMapData& map, const PlayerFacts& who = myself());
BossUses getTqUseCount(i64 tier, const PlayerFacts& who = myself());
Can meetTheTqCondition(i64 tier, const PlayerFacts& who = myself());
BossUses getRevives(const PlayerFacts& who = myself());  // how many bosses the player has revived today, and how many are allowed

/// The ancient ruins have nine tasks; each boss that falls there finishes one. After the last task, the player may open the chaos behind
/// the ruins.
struct AncientTasks {
  static constexpr i64 all = 9, rewarded = 3;  // rewarded: the state of a task whose reward the player has taken
  static constexpr i64 prize = 60390021;       // the item for opening the chaos
  i64 done = 0;
  bool isUnlocked = false;
  explicit AncientTasks(const PlayerFacts& who = myself());
  bool canUnlock() const { return !isUnlocked && done == all; }
};

/// Until when the player needs no other scroll for this map; 0 if they need one now. A scroll is good for a while.
i64 getUsedItemTime(i64 mapId);  // until when no other is needed; 0: never
bool isUsedItemTime(i64 mapId);
bool isUsedItemMap(i64 mapId);  // whether the server has said that the player needs no scroll for this map
