#include "qngame/shared/TargetTask/Targets.h"

#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/item/ItemData.h"

const std::map<i64, const TargetRule*>& TargetRule::all() {
  static const auto byType = [] {
    std::map<i64, const TargetRule*> rules;
    for (auto* rule : inOrder())
      if (!rules.emplace(rule->type, rule).second) throw Error(text("two rules for target type %s", rule->type));
    return rules;
  }();
  return byType;
}
i64 getTargetTaskPro(const PlayerFacts& who, i64 type, const List& params, ModuleType counted) {
  const auto& rules = TargetRule::all();
  if (const auto rule = rules.find(type); rule != rules.end()) return rule->second->value(who, valueAt(params, 0), valueAt(params, 1));
  return who.numbers(counted)[type];
}

namespace {
using Who = const PlayerFacts&;

// numbers

template <RoleAttribute key, bool hero = false> TargetRule attribute(i64 type) {
  return {type, [](Who who, i64, i64) { return who.who(hero).getAttr(key); }};
}
template <ModuleType module, i64 key> TargetRule number(i64 type) {
  return {type, [](Who who, i64, i64) { return who.numbers(module)[key]; }};
}
template <CommonCount key> TargetRule common(i64 type) { return number<MODULE_TYPE_COMMON_COUNT, key>(type); }

// worn pieces

/// A piece that carries a dragon-slayer one counts as that.
i64 typeOf(const Item& item) {
  const i64 carried = item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP];
  return carried ? carried : item.item_type;
}
template <PackageType... packages, class F> i64 count(Who who, F counts) {
  i64 n = 0;
  for (auto package : {packages...})
    for (auto& [grid, item] : who.package(package)) n += counts(item);
  return n;
}
/// Pieces of a grade or better: the first parameter.
template <PackageType... packages> TargetRule graded(i64 type) {
  return {type, [](Who who, i64 grade, i64) {
            return count<packages...>(who, [&](auto& item) { return getEquipLevelByItemType(typeOf(item)) >= grade; });
          }};
}
template <PackageType... packages> TargetRule gradedThemselves(i64 type) {
  return {type, [](Who who, i64 grade, i64) {
            return count<packages...>(who, [&](auto& item) { return getEquipLevelByItemType(item.item_type) >= grade; });
          }};
}
template <PackageType... packages> TargetRule any(i64 type) {
  return {type,
          [](Who who, i64, i64) { return count<packages...>(who, [](auto& item) { return getEquipLevelByItemType(typeOf(item)) >= 1; }); }};
}
template <PackageType package, ItemSort sort> TargetRule ofSort(i64 type) {
  return {type, [](Who who, i64 grade, i64) {
            return count<package>(who, [&](auto& item) {
              return getNewItemType(item.item_type) == sort && getEquipLevelByItemType(item.item_type) >= grade;
            });
          }};
}
/// Normal equipment counts from a requirement level on, any other from a grade on.
template <PackageType package> TargetRule normal(i64 type) {
  return {type, [](Who who, i64 least, i64) {
            return count<package>(who, [&](auto& item) {
              const i64 worn = typeOf(item);
              const auto row = judge_is_normal_equip(worn) ? getItemData(worn) : Found<ItemTypeData>();
              return (row ? row->level_require : getEquipLevelByItemType(worn)) >= least;
            });
          }};
}

i64 typeAt(Who who, PackageType package, i64 grid) {
  const auto& items = who.package(package);
  const auto item = items.find(grid);
  return item == items.end() ? 0 : item->second.item_type;
}
constexpr i64 gradeInId(i64 itemtype) { return itemtype / 10 % 100; }
i64 isFilled(Who who, PackageType package, i64 grid, i64 grade) {
  const i64 worn = typeAt(who, package, grid);
  return worn && gradeInId(worn) >= grade;
}
template <PackageType package, i64... grids> TargetRule filled(i64 type) {
  return {type, [](Who who, i64 grade, i64) { return (isFilled(who, package, grids, grade) + ...); }};
}
template <PackageType package, i64 grid> TargetRule gradeIn(i64 type) {
  return {type, [](Who who, i64, i64) { return gradeInId(typeAt(who, package, grid)); }};
}
template <PackageType package> TargetRule gradeInSlot(i64 type) {  // the second parameter
  return {type, [](Who who, i64, i64 slot) { return getEquipLevelByItemType(typeAt(who, package, slot)); }};
}

constexpr i64 stageOf(i64 level) { return (level + 9) / 10; }  // of ten levels

i64 hasComeBackOrPaid(Who who, i64, i64) {
  return who.who(false).getAttr(ROLEATTRIB_VIP_LEVEL) >= 1 || who.numbers(MODULE_TYPE_LOGIN_DAYS)[LOGIN_DAYS_TOTAL] > 1;
}

const TargetRule rules[] = {
    attribute<ROLEATTRIB_LEVEL>(TARGET_TASK_1),
    number<MODULE_TYPE_HEAVEN_PASS, 0>(TARGET_TASK_2),
    attribute<ROLEATTRIB_SPIRIT_LEVEL>(TARGET_TASK_5),
    {TARGET_TASK_8, hasComeBackOrPaid},
    attribute<ROLEATTRIB_JINGJIE_LEVEL>(TARGET_TASK_12),
    attribute<ROLEATTRIB_JINGJIE_LEVEL, true>(TARGET_TASK_13),
    attribute<ROLEATTRIB_NP_LEVEL, true>(TARGET_TASK_15),
    number<MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL>(TARGET_TASK_16),
    number<MODULE_TYPE_TURNPOST, 1>(TARGET_TASK_17),
    attribute<ROLEATTRIB_COMBAT_POWER>(TARGET_TASK_18),
    number<MODULE_TYPE_MONSTER_TOWER, 1>(TARGET_TASK_20),
    attribute<ROLEATTRIB_METEM_LEVEL>(TARGET_TASK_23),
    {TARGET_TASK_25, [](Who who, i64, i64) { return i64(who.shared(SYSTEMDATA_TYPE_KING_WORLD)[1] != 0); }},
    number<MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL>(TARGET_TASK_26),
    attribute<ROLEATTRIB_COMBAT_POWER, true>(TARGET_TASK_28),
    {TARGET_TASK_29, [](Who who, i64, i64) { return (who.numbers(MODULE_TYPE_ACHIEVEMENT_LEVEL)[ACHIEVEMENT_LEVEL] + 4) / 5; }},
    gradeIn<PACKAGE_TYPE_RXSZ, 1>(TARGET_TASK_33),
    gradeIn<PACKAGE_TYPE_RXSZ, 2>(TARGET_TASK_34),
    filled<PACKAGE_TYPE_RXSZ, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10>(TARGET_TASK_35),
    gradedThemselves<PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_RING, PACKAGE_TYPE_WARD_HORSE, PACKAGE_TYPE_WARD_WINGS>(TARGET_TASK_38),
    gradedThemselves<PACKAGE_TYPE_HERO_SZ, PACKAGE_TYPE_HERO_RING>(TARGET_TASK_39),
    {TARGET_TASK_40, [](Who who, i64, i64) { return who.record<s2c::online_today>().at(who.now()) / 60; }},
    filled<PACKAGE_TYPE_HERO_SZ, 1, 2>(TARGET_TASK_42),
    graded<PACKAGE_TYPE_HERO_ZZZB, PACKAGE_TYPE_HERO_LWZB>(TARGET_TASK_43),
    filled<PACKAGE_TYPE_RXSZ, 3, 5, 6, 7>(TARGET_TASK_44),
    filled<PACKAGE_TYPE_RXSZ, 4, 8, 9, 10>(TARGET_TASK_45),
    filled<PACKAGE_TYPE_RXSZ, 1, 2>(TARGET_TASK_46),
    {TARGET_TASK_47, [](Who who, i64 slot, i64 grade) { return isFilled(who, PACKAGE_TYPE_RING, slot, grade); }},
    gradeInSlot<PACKAGE_TYPE_HERO_ZZZB>(TARGET_TASK_49),
    number<MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL>(TARGET_TASK_50),
    normal<PACKAGE_TYPE_HERO_ZSZB>(TARGET_TASK_51),
    graded<PACKAGE_TYPE_HORSE>(TARGET_TASK_52),
    graded<PACKAGE_TYPE_WINGS>(TARGET_TASK_53),
    attribute<ROLEATTRIB_METEM_LEVEL, true>(TARGET_TASK_55),
    graded<PACKAGE_TYPE_HJZB>(TARGET_TASK_56),
    any<PACKAGE_TYPE_WARD_WINGS>(TARGET_TASK_57),
    attribute<ROLEATTRIB_LEVEL, true>(TARGET_TASK_59),
    common<BoxesOpened>(TARGET_TASK_60),
    {TARGET_TASK_61, [](Who who, i64, i64) { return stageOf(who.who(true).getAttr(ROLEATTRIB_NP_LEVEL)); }},
    common<Exchanged>(TARGET_TASK_63),
    common<ExperienceJades>(TARGET_TASK_64),
    number<MODULE_TYPE_DEPOSIT, DEPOSIT_DIAMONDS_TODAY>(TARGET_TASK_66),
    common<MapsDug>(TARGET_TASK_67),
    common<Bought>(TARGET_TASK_68),
    normal<PACKAGE_TYPE_EQUIP_NORMAL>(TARGET_TASK_69),
    graded<PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_WARD_HORSE, PACKAGE_TYPE_WARD_WINGS>(TARGET_TASK_70),
    number<MODULE_TYPE_RXQB_DATA, huntsInAll>(TARGET_TASK_71),
    graded<PACKAGE_TYPE_SXZB>(TARGET_TASK_72),
    any<PACKAGE_TYPE_WARD_HORSE>(TARGET_TASK_74),
    any<PACKAGE_TYPE_RING>(TARGET_TASK_75),
    common<BowlsOpened>(TARGET_TASK_76),
    graded<PACKAGE_TYPE_ZZZB, PACKAGE_TYPE_LWZB>(TARGET_TASK_77),
    number<MODULE_TYPE_ACHIEVEMENT, 214>(TARGET_TASK_78),
    ofSort<PACKAGE_TYPE_WINGS, ITEM_SORT_WINGS_HS>(TARGET_TASK_79),
    ofSort<PACKAGE_TYPE_HORSE, ITEM_SORT_HORSE_HS>(TARGET_TASK_80),
    gradedThemselves<PACKAGE_TYPE_SAMSARA>(TARGET_TASK_81),
    gradeInSlot<PACKAGE_TYPE_ZZZB>(TARGET_TASK_82),
    {TARGET_TASK_83,
     [](Who who, i64 grade, i64) {
       return count<PACKAGE_TYPE_RXSZ>(who, [&](auto& item) {
         const i64 worn = typeOf(item), position = getEquipPosByItemType(worn);
         return position >= 11 && position <= 14 && getEquipLevelByItemType(worn) >= grade;
       });
     }},
    common<GoldenMaps>(TARGET_TASK_84),
    common<HighDrops>(TARGET_TASK_86),
    number<MODULE_TYPE_SAMSARA, 1>(TARGET_TASK_87),
    number<MODULE_TYPE_LORD_ROAD, 0>(TARGET_TASK_88),
};
}  // namespace
