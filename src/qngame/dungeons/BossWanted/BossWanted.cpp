/*
 * Builds the wanted bosses from BossWanted.table and MonsterTypeData, and reads from a player's
 * numbers what they have killed, taken and have left. wantedGroups turns either form of the table
 * into groups; getWantedBosses joins their bosses into one list, on which the lookups and
 * WantedList rest. Boss ids, group numbers and tiers choose flags in the player's numbers, so
 * counting them differently would attach old kills and rewards to others.
 */
#include "qngame/dungeons/BossWanted/BossWanted.h"

#include "qngame/shared/world/WorldData.h"

/// Reads a table that lists the looks of each group. A boss's id is its place among all of them.
static std::vector<WantedGroup> groupsByLook(const Value& table) {
  struct Listed {
    std::string name;
    List looks;
    std::optional<std::vector<Goods>> award;
  };
  std::vector<WantedGroup> groups;
  i64 id = 0;
  for (auto& listed : literal<std::vector<Listed>>(table)) {
    auto& group = groups.emplace_back(listed.name, listed.award.value_or(std::vector<Goods>()));
    // The group is already in the list, so the list's size is its number. Ids run on across
    // groups: after a first group of four looks, the second group starts with id 5.
    for (i64 look : listed.looks) group.bosses.push_back({.id = ++id, .group = std::ssize(groups), .looks = {look}});
  }
  return groups;
}
/// Reads a table that has a list for each of these: the ids of each group's bosses, the groups' names and awards, the ids by look.
static std::vector<WantedGroup> groupsById(const Value& table) {
  std::map<i64, List> looks;  // by id
  // Several looks may share an id: if 3101 and 3205 both map to 33, boss 33 has two looks.
  for (auto& [look, id] : table["LOOK_TO_ID"].numbered()) looks[id->number()].push_back(look);
  std::vector<WantedGroup> groups;
  for (auto& ids : literal<std::vector<List>>(table["BOOS_GROUP"])) {
    const i64 number = std::ssize(groups) + 1;
    auto& group = groups.emplace_back(std::string(table["BOOS_GROUP_NAME"][number].text("")));
    if (const Value& award = table["BOSS_AWARD"][number])
      group.award = goodsIn(literal<List>(award["award_item"]), literal<List>(award["award_num"]));
    // An id without a look gets an empty list. Such a boss matches no monster and is removed
    // later, even if ID_TO_MONSTER names one.
    for (i64 id : ids) group.bosses.push_back({.id = id, .group = number, .looks = looks[id]});
  }
  return groups;
}
static const std::vector<WantedGroup>& wantedGroups() {
  struct Groups {
    std::vector<WantedGroup> all;
    Groups() {
      const Value& table = the<ConfigManager>().handWrittenTable("BossWanted");
      all = table["BOOS_GROUP"] ? groupsById(table) : groupsByLook(table);
    }
  };
  return derived<Groups>().all;
}
/// Notes for each boss the lowest monster with one of its looks.
static void findMonsters(std::vector<WantedBoss>& bosses) {
  for (auto& row : table<MonsterTypeData>().all()) {
    if (row.first_kill != 1) continue;
    const auto boss = std::ranges::find_if(bosses, [&](auto& boss) { return boss.hasLook(row.look); });
    if (boss == bosses.end()) continue;
    // On equal levels the earlier row stays: of levels 80, 60 and 60, the second row is noted.
    const bool isLowest = !boss->monster || row.level < boss->level;
    if (!isLowest) continue;
    boss->monster = row.id;
    boss->level = row.level;
  }
}
/// Notes the monsters that the table names for some bosses.
static void takeNamedMonsters(std::vector<WantedBoss>& bosses) {
  const Value& named = the<ConfigManager>().handWrittenTable("BossWanted")["ID_TO_MONSTER"];
  for (auto& boss : bosses) {
    if (!named[boss.id]) continue;
    const auto monster = getMonster(named[boss.id].number());
    if (!monster) continue;
    // The looks stay as they are, so kills of other monsters with these looks still count.
    boss.monster = monster->id;
    boss.level = monster->level;
  }
}
/// Leaves out bosses without a monster. The others keep their ids, by which accounts know them.
static void removeMissing(std::vector<WantedBoss>& bosses) {
  std::erase_if(bosses, [](auto& boss) {
    if (!boss.monster)
      log_error(text("BossWanted.table: boss %s of group %s is left out, as no monster with first_kill 1 in MonsterTypeData has its look",
                     boss.id, boss.group));
    return !boss.monster;
  });
}
const std::vector<WantedBoss>& getWantedBosses() {
  struct Wanted {
    std::vector<WantedBoss> bosses;
    Wanted() {
      for (auto& group : wantedGroups()) {
        if (group.bosses.empty())  // its award would be free
          throw Error(text("BossWanted.table: the group %s has no bosses", group.name));
        bosses.insert(bosses.end(), group.bosses.begin(), group.bosses.end());
      }
      // The order matters: a boss must be found by its look to stay in the list, and only then may
      // a named monster replace the one found.
      findMonsters(bosses);
      removeMissing(bosses);
      takeNamedMonsters(bosses);
    }
  };
  return derived<Wanted>().bosses;
}
i64 wantedIdOf(i64 look) {
  const auto& all = getWantedBosses();
  const auto boss = std::ranges::find_if(all, [look](auto& boss) { return boss.hasLook(look); });
  return boss == all.end() ? 0 : boss->id;
}
std::span<const WantedBoss> bossesOf(i64 group) {
  // The binary search needs the list sorted by group, as getWantedBosses joins it. An unknown
  // group gives an empty span.
  const auto found = std::ranges::equal_range(getWantedBosses(), group, {}, &WantedBoss::group);
  return {found.begin(), found.end()};
}
const WantedGroup& getWantedGroup(i64 group) { return nth(wantedGroups(), group); }

bool isWantedKilled(const PlayerFacts& who, i64 boss) {
  // Boss 31 has flag 1 under key 2. Id 0 stands for no wanted boss and has no flag, so it counts
  // as not killed.
  return boss > 0 && who.numbers(MODULE_TYPE_MONSTER_WANTED).claimed(wordOf(boss), flagOf(boss));
}
WantedList::WantedList(const PlayerFacts& who) {
  for (auto& boss : getWantedBosses())
    if (!isWantedKilled(who, boss.id)) unbeaten.push_back(boss.id);
  for (i64 group = 1; group <= std::ssize(wantedGroups()); ++group) {
    const auto bosses = bossesOf(group);
    // If all bosses of a group were removed, none_of alone would be true and open the reward
    // without a kill.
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
  constexpr i64 mostTiers = 31;  // the prizes that one number can remember
  i64 highest = 0;
  // The size follows the highest tier, not the number of rows: tiers 1, 2 and 4 make four places,
  // and the third stays true. A tier above 31 gets no place.
  for (auto& row : getSuperDropTiers())
    if (row.tier <= mostTiers) highest = std::max(highest, row.tier);
  taken.resize(size_t(highest), true);  // a tier that the table lacks counts as taken
  for (auto& row : getSuperDropTiers())
    if (hasPlace(taken, row.tier)) nth(taken, row.tier) = who.numbers(MODULE_TYPE_CBTQ).claimed(SUPER_DROPS_TAKEN, row.tier);
}
i64 SuperDropTiers::nextTier() const {
  // With the first two of six tiers taken, this gives 3; with all six taken, 6; without tiers, 0.
  const auto next = std::ranges::find(taken, false);
  return next == taken.end() ? i64(taken.size()) : next - taken.begin() + 1;
}

// One free and five bought drops make six big ones. Super drops stored without the privilege count
// as 0.
DropsLeft::DropsLeft(const PlayerFacts& who)
    : big(who.numbers(MODULE_TYPE_VALUE_TYPE)[VALUE_BOSS_BLAST_FREE] + who.numbers(MODULE_TYPE_VALUE_TYPE)[VALUE_BOSS_BLAST_BOUGHT]),
      super(SuperDrops(who).isActive ? SuperDrops(who).left : 0) {}
