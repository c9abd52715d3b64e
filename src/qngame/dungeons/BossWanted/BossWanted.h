#pragma once
#include "core/data/literal.h"
#include "qngame/dungeons/BossWanted/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

/// Wanted bosses, whose first kill drops more, and the super-drop privilege.

/// A wanted boss is identified by its look: all monsters with this look and a first_kill count as one boss. BossWanted.table lists the
/// looks.
struct WantedBoss {
  i64 id = 0, look = 0, monster = 0, level = 0;  // id: from 1; monster and level: the lowest monster with this look
  bool isSame(const WantedBoss& o) const { return id == o.id; }
};
const std::vector<WantedBoss>& getWantedBosses();  // sorted by id
i64 wantedIdOf(i64 look);                          // 0 if no wanted boss has this look
constexpr i64 bossesOfGroup = 4;
std::span<const WantedBoss> bossesOf(i64 group);  // groups count from 1
struct WantedGroup {
  std::string name;
  List looks;
  std::vector<Goods> award;
};
const WantedGroup& getWantedGroup(i64 group);

/// Keys of MODULE_TYPE_MONSTER_WANTED. Each key from 1 on holds the flags of 30 killed bosses, WANTED_GROUPS_TAKEN those of the groups'
/// rewards.
constexpr i64 bossesOfWord = 30, WANTED_GROUPS_TAKEN = 100;
constexpr i64 wordOf(i64 boss) { return (boss - 1) / bossesOfWord + 1; }
constexpr i64 flagOf(i64 boss) { return (boss - 1) % bossesOfWord + 1; }
bool isWantedKilled(const PlayerFacts& who, i64 boss);

struct WantedList {
  std::vector<bool> killed;   // boss by boss
  std::vector<Claim> groups;  // the rewards, group by group
  explicit WantedList(const PlayerFacts& who);
  bool operator==(const WantedList&) const = default;
};

/// How many of the next bosses drop more, as big drops (大爆) and super drops (超爆).
struct DropsLeft {
  i64 big, super;
  explicit DropsLeft(const PlayerFacts& who);
  bool operator==(const DropsLeft&) const = default;
};
/// A tier of the super-drop privilege. All tiers are free.
struct SuperPrivilegeData {
  i64 tier;
  std::string_view desc;
  std::span<const i64> prize_types, prize_nums;
  i64 big_bang_times;  // how many super drops the tier gives
};
constexpr i64 superDropItem = 26;
/// Keys of MODULE_TYPE_CBTQ.
enum SuperDropKey : int { SUPER_DROPS_ACTIVE = 1, SUPER_DROPS_TAKEN, SUPER_DROPS_LEFT = 4 };
struct SuperDrops {
  bool isActive;
  i64 left;
  std::vector<bool> taken;  // by tier
  explicit SuperDrops(const PlayerFacts& who);
  i64 first() const;  // the first tier that the player hasn't taken; if there is none, the last one
  bool operator==(const SuperDrops&) const = default;
};
