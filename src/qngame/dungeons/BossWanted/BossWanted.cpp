#include "qngame/dungeons/BossWanted/BossWanted.h"

#include "qngame/shared/world/WorldData.h"

static const auto& wantedGroups() { return literal<std::vector<WantedGroup>>(the<ConfigManager>().handWrittenTable("BossWanted")); }
/// Notes for each boss the lowest monster with its look.
static void findMonsters(std::vector<WantedBoss>& bosses) {
  for (auto& row : table<MonsterTypeData>().all()) {
    if (row.first_kill != 1) continue;
    const auto boss = std::ranges::find(bosses, row.look, &WantedBoss::look);
    if (boss == bosses.end()) continue;
    const bool isLowest = !boss->monster || row.level < boss->level;
    if (!isLowest) continue;
    boss->monster = row.id;
    boss->level = row.level;
  }
}
/// Leaves out bosses without a monster. The others keep their ids, by which accounts know them.
static void removeMissing(std::vector<WantedBoss>& bosses) {
  std::erase_if(bosses, [](auto& boss) {
    if (!boss.monster)
      log_error(text("BossWanted.table has the look %s, but no monster with first_kill 1 has it in MonsterTypeData", boss.look));
    return !boss.monster;
  });
}
const std::vector<WantedBoss>& getWantedBosses() {
  struct Wanted {
    std::vector<WantedBoss> bosses;
    Wanted() {
      i64 number = 0;
      for (auto& group : wantedGroups()) {
        ++number;
        if (group.looks.empty())  // its award would be free
          throw Error(text("BossWanted.table: the group %s has no looks", group.name));
        for (i64 look : group.looks) bosses.push_back({.id = std::ssize(bosses) + 1, .group = number, .look = look});
      }
      findMonsters(bosses);
      removeMissing(bosses);
    }
  };
  return derived<Wanted>().bosses;
}
i64 wantedIdOf(i64 look) {
  const auto& all = getWantedBosses();
  const auto boss = std::ranges::find(all, look, &WantedBoss::look);
  return boss == all.end() ? 0 : boss->id;
}
std::span<const WantedBoss> bossesOf(i64 group) {
  const auto found = std::ranges::equal_range(getWantedBosses(), group, {}, &WantedBoss::group);
  return {found.begin(), found.end()};
}
const WantedGroup& getWantedGroup(i64 group) { return nth(wantedGroups(), group); }

bool isWantedKilled(const PlayerFacts& who, i64 boss) {
  return boss > 0 && who.numbers(MODULE_TYPE_MONSTER_WANTED).claimed(wordOf(boss), flagOf(boss));
}
WantedList::WantedList(const PlayerFacts& who) {
  for (auto& boss : getWantedBosses())
    if (!isWantedKilled(who, boss.id)) unbeaten.push_back(boss.id);
  for (i64 group = 1; group <= std::ssize(wantedGroups()); ++group) {
    const auto bosses = bossesOf(group);
    const bool areAllKilled =
        !bosses.empty() && std::ranges::none_of(bosses, [&](auto& boss) { return std::ranges::count(unbeaten, boss.id); });
    groups.push_back(claimOf(areAllKilled, who.numbers(MODULE_TYPE_MONSTER_WANTED).claimed(WANTED_GROUPS_TAKEN, group)));
  }
}

SuperDrops::SuperDrops(const PlayerFacts& who)
    : isActive(who.numbers(MODULE_TYPE_CBTQ)[SUPER_DROPS_ACTIVE] == 1), left(who.numbers(MODULE_TYPE_CBTQ)[SUPER_DROPS_LEFT]) {}
std::span<const SuperPrivilegeData> getSuperDropTiers() {
  if (the<ConfigManager>().sheet("SuperPrivilegeData").getRows().empty()) return {};
  return table<SuperPrivilegeData>().all();
}
SuperDropTiers::SuperDropTiers(const PlayerFacts& who) {
  for (auto& row : getSuperDropTiers()) taken.push_back(who.numbers(MODULE_TYPE_CBTQ).claimed(SUPER_DROPS_TAKEN, row.tier));
}
i64 SuperDropTiers::nextTier() const {
  const auto next = std::ranges::find(taken, false);
  return next == taken.end() ? i64(taken.size()) : next - taken.begin() + 1;
}

DropsLeft::DropsLeft(const PlayerFacts& who)
    : big(who.numbers(MODULE_TYPE_VALUE_TYPE)[VALUE_BOSS_BLAST_FREE] + who.numbers(MODULE_TYPE_VALUE_TYPE)[VALUE_BOSS_BLAST_BOUGHT]),
      super(SuperDrops(who).isActive ? SuperDrops(who).left : 0) {}
