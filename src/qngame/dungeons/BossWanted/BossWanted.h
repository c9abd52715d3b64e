#pragma once
#include "core/data/literal.h"
#include "qngame/dungeons/BossWanted/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

/// Wanted bosses, whose first kill drops more, and the super-drop privilege. The two bosses that are wanted for a day, and leave a box,
/// belong to dungeons/BossSystem.

/// A wanted boss is identified by its looks: all monsters with one of them and a first_kill count as one boss. BossWanted.table lists the
/// looks.
struct WantedBoss {
  i64 id = 0, group = 0;  // both count from 1
  List looks{};
  i64 monster = 0, level = 0;  // the one that the table names, or else the lowest with one of these looks
  bool hasLook(i64 look) const { return std::ranges::count(looks, look) > 0; }
  bool isSame(const WantedBoss& o) const { return id == o.id; }
};
const std::vector<WantedBoss>& getWantedBosses();  // sorted by group; without those whose looks no monster has
i64 wantedIdOf(i64 look);                          // 0 if no wanted boss has this look
std::span<const WantedBoss> bossesOf(i64 group);
struct WantedGroup {
  std::string name;
  std::vector<Goods> award;  // may be empty
  std::vector<WantedBoss> bosses;
};
const WantedGroup& getWantedGroup(i64 group);

/// In MODULE_TYPE_MONSTER_WANTED, each number from key 1 on has a flag for each of 30 bosses: whether the player has killed it. The flags
/// of WANTED_GROUPS_TAKEN say which groups' rewards they have taken.
constexpr i64 bossesOfWord = 30, WANTED_GROUPS_TAKEN = 100;
constexpr i64 wordOf(i64 boss) { return (boss - 1) / bossesOfWord + 1; }  // the key of the number with this boss's flag
constexpr i64 flagOf(i64 boss) { return (boss - 1) % bossesOfWord + 1; }  // which of its flags belongs to this boss
bool isWantedKilled(const PlayerFacts& who, i64 boss);

struct WantedList {
  List unbeaten;              // the ids of the bosses that the player has never killed
  std::vector<Claim> groups;  // the state of each group's reward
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
enum SuperDropKey : int {
  SUPER_DROPS_ACTIVE = 1,  // whether the player has the privilege
  SUPER_DROPS_TAKEN,       // which of its tiers they have taken
  SUPER_DROPS_LEFT = 4
};
struct SuperDrops {
  bool isActive;
  i64 left;
  explicit SuperDrops(const PlayerFacts& who);
};
/// All tiers; none if the owner's table has no rows. The player keeps big and super drops even then.
std::span<const SuperPrivilegeData> getSuperDropTiers();
struct SuperDropTiers {
  std::vector<bool> taken;  // by tier, from 1
  explicit SuperDropTiers(const PlayerFacts& who);
  i64 nextTier() const;  // the first one that the player hasn't taken; if there is none, the last one
  bool operator==(const SuperDropTiers&) const = default;
};
