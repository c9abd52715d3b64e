#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Which boss maps this server offers, and which players may enter them.

/// A requirement that a map's row has as a number. The kind of bosses decides whether it is a level, a VIP level, a suit or something else.
struct BossDemand {
  i64 held = 0;        // how much of it the player has, to be compared with the number in the row
  std::string need{};  // the requirement as text, such as VIP3
};
BossDemand bossLevelDemand(BossType kind, i64 req_level, const PlayerFacts& who = myself());
BossDemand check_condition(BossType kind, i64 condition, const PlayerFacts& who = myself());  // for min_condition and max_condition
BossDemand check_req_data(BossType kind, i64 req_data, const PlayerFacts& who = myself());

/// A requirement as text, and whether the player meets it.
struct MapDemand {
  bool met = true;
  std::string text{};
};
/// The level and the stage of class change that the map asks for: the player may need both.
MapDemand levelDemand(const BossMapData& map, const PlayerFacts& who = myself());

bool checkMapIsOpen(const BossMap& map);  // whether the server offers the map today, and the player hasn't grown too strong for it
bool checkMapIsOpen(const BossSystemConst::EliteBoss& elite);
// Whether the player meets all requirements except the price. If not, the answer is what the player reads, such as 激活周卡可进入.
// For high-drop bosses, check_highBoss_enter() has further requirements.
Can checkEnterBossMapLevel(const BossMap& map, const PlayerFacts& who = myself());
bool canEnterAnyMap(BossType kind);         // whether at least one map of this kind is open and lets the player in
Can checkEnterBossMap(const BossMap& map);  // whether the player also has the tokens, stamina and scrolls that entering takes
/// Whether the player has the level, the VIP level or the card that the map of a high-drop boss asks for, and a challenge left.
Can check_highBoss_enter(const BossMap& map, const PlayerFacts& who = myself());

/// For how many days after its opening a server gives each player their own copy of some maps, with every boss alive.
enum class OwnCopies { ThreeDays, FiveDays };
/// Whether the player has a copy of this map now. With ThreeDays, maps that are copied for five days don't count.
bool isCopyForPlayer(i64 mapId, OwnCopies copiedFor = OwnCopies::FiveDays, const PlayerFacts& who = myself());

/// How much of something the player has left, and how much they can have.
struct BossGauge {
  i64 current = 0, maximum = 0;
};
BossGauge getTlData(const PlayerFacts& who = myself());    // stamina
BossGauge getTzlData(const PlayerFacts& who = myself());   // challenge tokens
BossGauge getSlData(const PlayerFacts& who = myself());    // strength (神力值) for the ancient ruins and the chaos
BossGauge getYJTLData(const PlayerFacts& who = myself());  // stamina for the otherworlds
double secondsPerStamina(const PlayerFacts& who);          // seconds in which the player recovers a point
double secondsPerToken();
struct BossUses {
  i64 used = 0, allowed = 0;
  i64 left() const { return std::max<i64>(allowed - used, 0); }
};
BossUses getHighBossCount(const BossMapData& map, const PlayerFacts& who = myself());  // today's challenges of high-drop bosses
Can hasHighBossUse(const BossMapData& map, const PlayerFacts& who = myself());         // whether one of these is left
BossUses getTqUseCount(i64 tier, const PlayerFacts& who = myself());                   // today's challenges of that PrivilegeBoss
Can meetTheTqCondition(i64 tier, const PlayerFacts& who = myself());  // whether the player has the VIP level or the card for this boss
Can canFightTqBoss(i64 tier, const PlayerFacts& who = myself());      // whether they also have a challenge left
BossUses getRevives(const PlayerFacts& who = myself());  // how many bosses the player has revived today, and how many are allowed
Can mayReviveBosses(const PlayerFacts& who = myself());  // whether the player has the sponsorship that allows it
Can canReviveBoss(const PlayerFacts& who = myself());    // whether they can also revive another one today

/// Whether this is today's wanted boss of that series. `series` is a BossWantedKey.
bool isWantedToday(i64 series, i64 boss, const PlayerFacts& who = myself());

/// The ancient ruins have nine tasks; each boss that falls there finishes one. After the last task, the player may open the chaos behind
/// the ruins.
struct AncientTasks {
  static constexpr i64 all = 9;
  static constexpr i64 rewarded = 3;      // the state of a task whose reward the player has taken
  static constexpr i64 prize = 60390021;  // the item that the player gets for opening the chaos
  i64 done = 0;
  bool isUnlocked = false;
  explicit AncientTasks(const PlayerFacts& who = myself());
  Can canUnlock() const { return !isUnlocked && done >= all ? Can() : "请先完成上古任务"; }
};

// A scroll lets the player into its map again and again for a while.
i64 getUsedItemTime(i64 mapId);  // when the player's last scroll for this map expires; 0: there is none
bool isUsedItemTime(i64 mapId);  // whether that scroll is still valid
bool isUsedItemMap(i64 mapId);   // whether the server has sent that the player needs no scroll for this map
