/*
 * Measures how far a player is with a goal of a given type. A type either has a rule, which works
 * out the value from the PlayerFacts and up to two parameters of the goal, or it is a plain count
 * that is read from a module's numbers. The templates below build rules for the common cases, such
 * as an attribute, a stored number or a count of worn pieces, and the table at the end creates
 * them all. TargetRule::all() gathers the rules by type at its first call and keeps that map, so
 * they have to exist by then.
 */
#include "qngame/shared/TargetTask/Targets.h"

#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"

const std::map<i64, const TargetRule*>& TargetRule::all() {
  // Runs once, at the first call. If it throws, the map isn't kept, and the next call tries again.
  static const auto byType = [] {
    std::map<i64, const TargetRule*> rules;
    std::map<i64, i64> uses;  // how many rules and counted goals have each type
    for (auto* rule : inOrder()) {
      // A second rule of the same type replaces the first here, but the count in `uses` still
      // gives it away below.
      rules[rule->type] = rule;
      ++uses[rule->type];
    }
    // A counted goal can take several types in a row: with type 200 and types 3, it uses 200, 201
    // and 202.
    for (auto* goal : CountedGoal::inOrder())
      for (i64 type = goal->type; type < goal->type + goal->types; ++type) ++uses[type];
    // The map is sorted, so its last key is the highest type in use: if that is 210, the message
    // proposes 211. `uses` can't be empty here, as the table below supplies rules.
    const i64 freeType = uses.rbegin()->first + 1;
    for (auto [type, times] : uses)
      if (times > 1) throw Error(text("two goals have the target type %s. Give one of them another, such as %s", type, freeType));
    return rules;
  }();
  return byType;
}
i64 getTargetTaskPro(const PlayerFacts& who, i64 type, const List& params, ModuleType counted) {
  const auto& rules = TargetRule::all();
  // A rule takes precedence, and `counted` then has no effect.
  if (const auto rule = rules.find(type); rule != rules.end()) return rule->second->value(who, valueAt(params, 0), valueAt(params, 1));
  // Type 0 means no goal here and gives 0 without a look at the counts.
  return type ? who.numbers(counted)[type] : 0;
}
bool isMeasured(i64 type) {
  constexpr std::array notBuilt{TARGET_INNER_FORCE, TARGET_FIRST_OVERLORD, TARGET_EXPERIENCE_JADES,
                                TARGET_BOWLS_OPENED};  // these types have a rule, but nothing raises their values yet
  // Has to come first: these types have a rule, so the test below would call them measured.
  if (std::ranges::count(notBuilt, type)) return false;
  return TargetRule::all().contains(type) ||
         std::ranges::any_of(CountedGoal::inOrder(), [type](auto* goal) { return type >= goal->type && type < goal->type + goal->types; });
}

namespace {
using Who = const PlayerFacts&;

// ---- numbers ----

template <RoleAttribute key, bool hero = false> TargetRule attribute(i64 type) {
  // The key and the choice of player or hero are template arguments, so the lambda captures
  // nothing. It ignores both parameters of the goal.
  return {type, [](Who who, i64, i64) { return who.character(hero).getAttr(key); }};
}
template <ModuleType module, i64 key> TargetRule number(i64 type) {
  return {type, [](Who who, i64, i64) { return who.numbers(module)[key]; }};
}
template <CommonCount key> TargetRule common(i64 type) { return number<MODULE_TYPE_COMMON_COUNT, key>(type); }

// ---- worn pieces ----

/// A dragon-slayer piece counts as the ordinary one that it carries.
i64 countedType(const Item& item) {
  // Zero means that the piece carries no other, and then its own type counts.
  const i64 carried = item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP];
  return carried ? carried : item.item_type;
}
template <PackageType... packages, class F> i64 count(Who who, F counts) {
  // Adds up over all the given packages; `counts` answers true or false, which adds 1 or 0 for
  // each piece.
  i64 n = 0;
  for (auto package : {packages...})
    for (auto& [grid, item] : who.package(package)) n += counts(item);
  return n;
}
/// Counts the pieces whose grade is at least the goal's first parameter.
template <PackageType... packages> TargetRule graded(i64 type) {
  return {type, [](Who who, i64 grade, i64) {
            // For a goal with grade 3, pieces of the grades 2, 3 and 5 give 2.
            return count<packages...>(who, [&](auto& item) { return getEquipLevelByItemType(countedType(item)) >= grade; });
          }};
}
/// Like graded(), but a dragon-slayer piece counts by its own grade.
template <PackageType... packages> TargetRule gradedByThemselves(i64 type) {
  return {type, [](Who who, i64 grade, i64) {
            return count<packages...>(who, [&](auto& item) { return getEquipLevelByItemType(item.item_type) >= grade; });
          }};
}
/// Counts all pieces that have a grade.
template <PackageType... packages> TargetRule withAnyGrade(i64 type) {
  return {type, [](Who who, i64, i64) {
            // Pieces of grade 0 are left out, and the goal's parameters play no part.
            return count<packages...>(who, [](auto& item) { return getEquipLevelByItemType(countedType(item)) >= 1; });
          }};
}
/// Like graded(), but counts only the pieces of one sort.
template <PackageType package, ItemSort sort> TargetRule ofSort(i64 type) {
  return {type, [](Who who, i64 grade, i64) {
            return count<package>(who, [&](auto& item) {
              // Sort and grade are both read from the piece's own type, not from countedType().
              return getNewItemType(item.item_type) == sort && getEquipLevelByItemType(item.item_type) >= grade;
            });
          }};
}
/// Equipment that only reincarnated players can wear is measured by the level that it requires, all other pieces by their grade.
i64 levelOrGradeOf(i64 itemtype) {
  const bool needsReincarnation = judge_is_normal_equip(itemtype);
  // A type without item data falls through to its grade.
  if (needsReincarnation)
    if (const auto row = getItemData(itemtype)) return row->level_require;
  return getEquipLevelByItemType(itemtype);
}
/// Counts the pieces whose level or grade is at least the goal's first parameter.
template <PackageType package> TargetRule byLevelOrGrade(i64 type) {
  return {type, [](Who who, i64 least, i64) {
            // One parameter is compared with two scales. With 80, a reincarnation piece that
            // requires level 90 counts, while another piece of grade 5 doesn't. The goal's number
            // therefore has to suit the equipment in that package.
            return count<package>(who, [&](auto& item) { return levelOrGradeOf(countedType(item)) >= least; });
          }};
}

i64 typeAt(Who who, PackageType package, i64 grid) {
  const auto& items = who.package(package);
  const auto item = items.find(grid);
  // An empty position gives 0, which the functions below rely on.
  return item == items.end() ? 0 : item->second.item_type;
}
// Takes the tens and hundreds digits of the type: 123456 / 10 is 12345, and % 100 leaves 45. For
// type 0, an empty position, the grade is 0.
constexpr i64 gradeInId(i64 itemtype) { return itemtype / 10 % 100; }
/// 1 if a piece of at least that grade is worn at that position, else 0.
i64 isFilled(Who who, PackageType package, i64 grid, i64 grade) {
  const i64 worn = typeAt(who, package, grid);
  // The test of `worn` is needed for goals with grade 0: an empty position has grade 0 as well and
  // would otherwise count as filled.
  return worn && gradeInId(worn) >= grade;
}
/// Counts those of the positions `grids` where a piece is worn whose grade is at least the goal's first parameter.
template <PackageType package, i64... grids> TargetRule filled(i64 type) {
  // Each position adds 0 or 1. With the positions 1 and 2, a goal of grade 3, a piece of grade 4
  // in the first and nothing in the second, the sum is 1 + 0 = 1.
  return {type, [](Who who, i64 grade, i64) { return (isFilled(who, package, grids, grade) + ...); }};
}
template <PackageType package, i64 grid> TargetRule gradeIn(i64 type) {
  // The result is the grade itself, not a count, and 0 while nothing is worn there.
  return {type, [](Who who, i64, i64) { return gradeInId(typeAt(who, package, grid)); }};
}
template <PackageType package> TargetRule gradeInSlot(i64 type) {  // the slot is the goal's second parameter
  // Also returns a grade, but takes it from getEquipLevelByItemType() instead of the digits of the
  // type. An empty slot passes type 0 to it.
  return {type, [](Who who, i64, i64 slot) { return getEquipLevelByItemType(typeAt(who, package, slot)); }};
}

// Rounds up: levels 1 to 10 give grade 1, level 11 gives (11 + 9) / 10 = 2, and level 0 stays at
// 0.
constexpr i64 soulGradeOf(i64 level) { return (level + 9) / 10; }  // a grade of the martial soul is ten levels
// Rounds up in the same way: levels 1 to 5 give grade 1, level 6 gives (6 + 4) / 5 = 2.
constexpr i64 medalGradeOf(i64 level) { return (level + 4) / 5; }  // a grade of the medal is five levels of achievement

i64 hasComeBackOrPaid(Who who, i64, i64) {
  // Gives 1 or 0. Either is enough: VIP level 1, or a total of at least two login days.
  return who.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL) >= 1 || who.numbers(MODULE_TYPE_LOGIN_DAYS)[LOGIN_DAYS_TOTAL] > 1;
}

// TargetRule::all() keeps pointers to these rules, so they have to live as long as the program.
// The order of the entries has no effect on the lookup, which goes by type, but a type may appear
// only once, here and among the counted goals. Where a rule compares grades, the goal's parameters
// say which grade or slot is meant, and the returned value is the number of pieces or the grade
// reached.
const TargetRule rules[] = {
    attribute<ROLEATTRIB_LEVEL>(TARGET_LEVEL),
    number<MODULE_TYPE_HEAVEN_PASS, 0>(TARGET_HEAVEN_PASS),
    attribute<ROLEATTRIB_SPIRIT_LEVEL>(TARGET_INNER_FORCE),
    {TARGET_SECOND_DAY_OR_VIP, hasComeBackOrPaid},
    attribute<ROLEATTRIB_JINGJIE_LEVEL>(TARGET_REALM),
    attribute<ROLEATTRIB_JINGJIE_LEVEL, true>(TARGET_HERO_REALM),
    attribute<ROLEATTRIB_NP_LEVEL, true>(TARGET_HERO_SOUL_LEVEL),
    number<MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL>(TARGET_ACHIEVEMENT_LEVEL),
    number<MODULE_TYPE_TURNPOST, 1>(TARGET_CLASS_CHANGE),
    attribute<ROLEATTRIB_COMBAT_POWER>(TARGET_POWER),
    number<MODULE_TYPE_MONSTER_TOWER, 1>(TARGET_TOWER_FLOOR),
    attribute<ROLEATTRIB_METEM_LEVEL>(TARGET_TURNS),
    {TARGET_FIRST_OVERLORD, [](Who who, i64, i64) { return i64(who.shared(SYSTEMDATA_TYPE_KING_WORLD)[1] != 0); }},
    number<MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL>(TARGET_LOGIN_DAYS),
    attribute<ROLEATTRIB_COMBAT_POWER, true>(TARGET_HERO_POWER),
    {TARGET_MEDAL_GRADE, [](Who who, i64, i64) { return medalGradeOf(who.numbers(MODULE_TYPE_ACHIEVEMENT_LEVEL)[ACHIEVEMENT_LEVEL]); }},
    gradeIn<PACKAGE_TYPE_RXSZ, 1>(TARGET_DIVINE_WEAPON),
    gradeIn<PACKAGE_TYPE_RXSZ, 2>(TARGET_DIVINE_ARMOUR),
    filled<PACKAGE_TYPE_RXSZ, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10>(TARGET_HOT_BLOOD_WORN),
    gradedByThemselves<PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_RING, PACKAGE_TYPE_WARD_HORSE, PACKAGE_TYPE_WARD_WINGS>(TARGET_DIVINE_OWNED),
    gradedByThemselves<PACKAGE_TYPE_HERO_SZ, PACKAGE_TYPE_HERO_RING>(TARGET_HERO_DIVINE_OWNED),
    {TARGET_MINUTES_ONLINE, [](Who who, i64, i64) { return who.told<s2c::online_today>().at(who.now()) / 60; }},
    filled<PACKAGE_TYPE_HERO_SZ, 1, 2>(TARGET_HERO_DIVINE_PAIR),
    graded<PACKAGE_TYPE_HERO_ZZZB, PACKAGE_TYPE_HERO_LWZB>(TARGET_HERO_ARTIFACTS),
    filled<PACKAGE_TYPE_RXSZ, 3, 5, 6, 7>(TARGET_HOT_BLOOD_GEAR),
    filled<PACKAGE_TYPE_RXSZ, 4, 8, 9, 10>(TARGET_HOT_BLOOD_JEWELS),
    filled<PACKAGE_TYPE_RXSZ, 1, 2>(TARGET_DIVINE_PAIR),
    {TARGET_RING_IN_SLOT, [](Who who, i64 slot, i64 grade) { return isFilled(who, PACKAGE_TYPE_RING, slot, grade); }},
    gradeInSlot<PACKAGE_TYPE_HERO_ZZZB>(TARGET_HERO_ARTIFACT_IN_SLOT),
    number<MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL>(TARGET_GOD_POWER),
    byLevelOrGrade<PACKAGE_TYPE_HERO_ZSZB>(TARGET_HERO_TURN_EQUIP),
    graded<PACKAGE_TYPE_HORSE>(TARGET_MOUNT_PARTS),
    graded<PACKAGE_TYPE_WINGS>(TARGET_WING_PARTS),
    attribute<ROLEATTRIB_METEM_LEVEL, true>(TARGET_HERO_TURNS),
    graded<PACKAGE_TYPE_HJZB>(TARGET_COMBO_EQUIP),
    withAnyGrade<PACKAGE_TYPE_WARD_WINGS>(TARGET_WING_BLOODLINES),
    attribute<ROLEATTRIB_LEVEL, true>(TARGET_HERO_LEVEL),
    common<BoxesOpened>(TARGET_BOXES_OPENED),
    {TARGET_HERO_SOUL_GRADE, [](Who who, i64, i64) { return soulGradeOf(who.character(OfHero).getAttr(ROLEATTRIB_NP_LEVEL)); }},
    common<Exchanged>(TARGET_EXCHANGES),
    common<ExperienceJades>(TARGET_EXPERIENCE_JADES),
    number<MODULE_TYPE_DEPOSIT, DEPOSIT_DIAMONDS_TODAY>(TARGET_DIAMONDS_PAID_TODAY),
    common<MapsDug>(TARGET_MAPS_DUG),
    common<Bought>(TARGET_PURCHASES),
    byLevelOrGrade<PACKAGE_TYPE_EQUIP_NORMAL>(TARGET_BASE_EQUIP),
    graded<PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_WARD_HORSE, PACKAGE_TYPE_WARD_WINGS>(TARGET_DIVINE_WORN),
    number<MODULE_TYPE_RXQB_DATA, huntsInAll>(TARGET_TREASURE_HUNTS),
    graded<PACKAGE_TYPE_SXZB>(TARGET_ZODIAC_EQUIP),
    withAnyGrade<PACKAGE_TYPE_WARD_HORSE>(TARGET_MOUNT_BLOODLINES),
    withAnyGrade<PACKAGE_TYPE_RING>(TARGET_RINGS),
    common<BowlsOpened>(TARGET_BOWLS_OPENED),
    graded<PACKAGE_TYPE_ZZZB, PACKAGE_TYPE_LWZB>(TARGET_ARTIFACTS),
    number<MODULE_TYPE_ACHIEVEMENT, trainingSpent>(TARGET_TRAINING_SPENT),
    ofSort<PACKAGE_TYPE_WINGS, ITEM_SORT_WINGS_HS>(TARGET_RED_WING_PARTS),
    ofSort<PACKAGE_TYPE_HORSE, ITEM_SORT_HORSE_HS>(TARGET_RED_MOUNT_PARTS),
    gradedByThemselves<PACKAGE_TYPE_SAMSARA>(TARGET_SAMSARA_EQUIP),
    gradeInSlot<PACKAGE_TYPE_ZZZB>(TARGET_ARTIFACT_IN_SLOT),
    {TARGET_HOT_BLOOD_TRINKETS,
     [](Who who, i64 grade, i64) {
       return count<PACKAGE_TYPE_RXSZ>(who, [&](auto& item) {
         // Both ends belong to the range, so four positions count.
         constexpr i64 firstTrinket = 11, lastTrinket = 14;
         // Position and grade both come from the counted type, so a dragon-slayer piece is judged
         // entirely by the piece that it carries.
         const i64 worn = countedType(item);
         // The position follows from the type of the piece, not from the grid where it lies,
         // unlike in filled().
         const i64 position = getEquipPosByItemType(worn);
         // With a goal of grade 3, a piece for position 12 with grade 3 counts; one for position
         // 10 doesn't, whatever its grade.
         return position >= firstTrinket && position <= lastTrinket && getEquipLevelByItemType(worn) >= grade;
       });
     }},
    common<GoldenMaps>(TARGET_GOLDEN_MAPS),
    common<HighDrops>(TARGET_HIGH_DROPS),
    number<MODULE_TYPE_SAMSARA, 1>(TARGET_SAMSARA_LEVEL),
    number<MODULE_TYPE_LORD_ROAD, 0>(TARGET_LORD_ROAD_CHAPTERS),
    graded<PACKAGE_TYPE_WARD_HORSE>(TARGET_GRADED_MOUNT_BLOODLINES),
    graded<PACKAGE_TYPE_WARD_WINGS>(TARGET_GRADED_WING_BLOODLINES),
};
}  // namespace
