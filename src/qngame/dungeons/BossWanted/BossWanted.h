#pragma once
#include "core/data/literal.h"
#include "qngame/dungeons/BossWanted/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

/// Bosses whose first kill drops more, and the super-drop privilege.

/// Wanted bosses are known by their looks: all monsters of a look that have a first kill are one boss. BossWanted.table lists them.
struct WantedBoss {
  i64 id = 0, look = 0, monster = 0, level = 0;  // id: from 1; the lowest of its monsters
  bool isSame(const WantedBoss& o) const { return id == o.id; }
};
const std::vector<WantedBoss>& getWantedBosses();  // by id
i64 wantedIdOf(i64 look);                          // 0: it is none
constexpr i64 bossesOfGroup = 4;
std::span<const WantedBoss> bossesOf(i64 group);  // from 1
struct WantedGroup {
  std::string name;
  List looks;
  std::vector<Goods> award;
};
const WantedGroup& getWantedGroup(i64 group);

/// Keys of MODULE_TYPE_MONSTER_WANTED: the flags of 30 bosses each from 1 on, and those of the groups' rewards.
constexpr i64 bossesOfWord = 30, WANTED_GROUPS_TAKEN = 100;
constexpr i64 wordOf(i64 boss) { return (boss - 1) / bossesOfWord + 1; }
constexpr i64 flagOf(i64 boss) { return (boss - 1) % bossesOfWord + 1; }
bool isWantedKilled(const PlayerFacts& who, i64 boss);

struct WantedList {
  std::vector<bool> killed;   // by boss
  std::vector<Claim> groups;  // their rewards
  explicit WantedList(const PlayerFacts& who);
  bool operator==(const WantedList&) const = default;
};

/// What bosses may still drop more of: their next so many falls.
struct DropsLeft {
  i64 big, super;
  explicit DropsLeft(const PlayerFacts& who);
  bool operator==(const DropsLeft&) const = default;
};
/// Free tiers of the super-drop privilege.
struct SuperPrivilegeData {
  i64 tier;
  std::string_view desc;
  std::span<const i64> prize_types, prize_nums;
  i64 big_bang_times;  // super drops; 0 for none
};
constexpr i64 superDropItem = 26;
/// Keys of MODULE_TYPE_CBTQ.
enum SuperDropKey : int { SUPER_DROPS_ACTIVE = 1, SUPER_DROPS_TAKEN, SUPER_DROPS_LEFT = 4 };
struct SuperDrops {
  bool isActive;
  i64 left;
  std::vector<bool> taken;  // tier by tier
  explicit SuperDrops(const PlayerFacts& who);
  i64 first() const;  // the first tier that is not taken; the last one when all are
  bool operator==(const SuperDrops&) const = default;
};
