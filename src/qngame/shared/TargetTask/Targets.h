#pragma once
#include "qngame/shared/character/PlayerFacts.h"

/// Goals all over the game are written the same way: what is measured (a target type), one or two parameters, and the value to reach.
/// Pages, badges and the local server alike ask here how far a player is:
///   getTargetTaskPro(who, row.req_type, {row.req_value1})
/// Types without a rule are counted by the server. Such a count never goes back to 0. It stands in MODULE_TYPE_ACHIEVEMENT, or in the
/// module of the feature that has the goals.

// clang-format off
enum TargetType : int {
  TARGET_LEVEL = 1, TARGET_HEAVEN_PASS, TARGET_MOUNT_LEVEL, TARGET_WING_LEVEL, TARGET_INNER_FORCE,
  TARGET_GUILD_MEMBER = 6, TARGET_ART_LEVEL, TARGET_SECOND_DAY_OR_VIP, TARGET_ART_GRADE, TARGET_LOWEST_ENHANCEMENT,
  TARGET_MOUNT_GRADE = 11, TARGET_REALM, TARGET_HERO_REALM, TARGET_GEM_LEVELS, TARGET_HERO_SOUL_LEVEL,
  TARGET_ACHIEVEMENT_LEVEL = 16, TARGET_CLASS_CHANGE, TARGET_POWER, TARGET_ARENA_STAGE, TARGET_TOWER_FLOOR,
  TARGET_ENHANCEMENTS = 21, TARGET_LOWEST_INFUSION, TARGET_TURNS, TARGET_TASK_DONE, TARGET_FIRST_OVERLORD,
  TARGET_LOGIN_DAYS = 26, TARGET_PERSONAL_BOSSES, TARGET_HERO_POWER, TARGET_MEDAL_GRADE, TARGET_SKILL_LEARNED,
  TARGET_SKILL_LEVELS = 31, TARGET_ITEMS_COLLECTED, TARGET_DIVINE_WEAPON, TARGET_DIVINE_ARMOUR, TARGET_HOT_BLOOD_WORN,
  TARGET_SKILL_ADVANCES = 36, TARGET_GOD_SKILLS, TARGET_DIVINE_OWNED, TARGET_HERO_DIVINE_OWNED, TARGET_MINUTES_ONLINE,
  TARGET_INFUSIONS = 41, TARGET_HERO_DIVINE_PAIR, TARGET_HERO_ARTIFACTS, TARGET_HOT_BLOOD_GEAR, TARGET_HOT_BLOOD_JEWELS,
  TARGET_DIVINE_PAIR = 46, TARGET_RING_IN_SLOT, TARGET_WING_GRADE, TARGET_HERO_ARTIFACT_IN_SLOT, TARGET_GOD_POWER,
  TARGET_HERO_TURN_EQUIP = 51, TARGET_MOUNT_PARTS, TARGET_WING_PARTS, TARGET_INSCRIPTIONS, TARGET_HERO_TURNS,
  TARGET_COMBO_EQUIP = 56, TARGET_WING_BLOODLINES, TARGET_HERO_WING_GRADE, TARGET_HERO_LEVEL, TARGET_BOXES_OPENED,
  TARGET_HERO_SOUL_GRADE = 61, TARGET_HERO_MERIDIANS, TARGET_EXCHANGES, TARGET_EXPERIENCE_JADES, TARGET_DAILY_SCORE,
  TARGET_DIAMONDS_PAID_TODAY = 66, TARGET_MAPS_DUG, TARGET_PURCHASES, TARGET_BASE_EQUIP, TARGET_DIVINE_WORN,
  TARGET_TREASURE_HUNTS = 71, TARGET_ZODIAC_EQUIP, TARGET_OFFICIAL_RANK, TARGET_MOUNT_BLOODLINES, TARGET_RINGS,
  TARGET_BOWLS_OPENED = 76, TARGET_ARTIFACTS, TARGET_TRAINING_SPENT, TARGET_RED_WING_PARTS, TARGET_RED_MOUNT_PARTS,
  TARGET_SAMSARA_EQUIP = 81, TARGET_ARTIFACT_IN_SLOT, TARGET_HOT_BLOOD_TRINKETS, TARGET_GOLDEN_MAPS, TARGET_FULL_INSCRIPTION_SUITS,
  TARGET_HIGH_DROPS = 86, TARGET_SAMSARA_LEVEL, TARGET_LORD_ROAD_CHAPTERS,
  /// Only for achievements; their numbers follow those of localserver/goals.h.
  TARGET_GRADED_MOUNT_BLOODLINES = 332, TARGET_GRADED_WING_BLOODLINES,
  /// These numbers follow localserver/goals.h, too; the goals of the week use them.
  TARGET_SIEGES = 309, TARGET_EXPERIENCE_RUNS = 326, TARGET_TEMPLE_BOSSES = 334, TARGET_PAYMENT_DAYS, TARGET_SIEGES_WON,
};
// clang-format on

/// How far the player is. counted: the module in which the server counts a type without a rule.
i64 getTargetTaskPro(const PlayerFacts& who, i64 type, const List& params = {}, ModuleType counted = MODULE_TYPE_ACHIEVEMENT);

/// Target types that the server counts: as many as `types` says, from `type` on. A type with neither this nor a rule can't be reached yet:
/// isMeasured() returns false.
struct CountedGoal : Registered<CountedGoal> {
  explicit CountedGoal(i64 type, i64 types = 1) : Registered(0), type(type), types(types) {}
  operator i64() const { return type; }
  i64 type, types;
};
bool isMeasured(i64 type);

/// How a target type is measured. The feature that knows the value says so beside its own code:
///   const TargetRule mount{TARGET_MOUNT_LEVEL, [](const PlayerFacts& who, i64, i64) { return who.told<s2c::horse_info>().level; }};
/// `first` and `second` are the goal's parameters. Features with goals judge them anew at each Event::FactsChange.
struct TargetRule : Registered<TargetRule> {
  using Value = i64 (*)(const PlayerFacts& who, i64 first, i64 second);
  TargetRule(i64 type, Value value) : Registered(0), type(type), value(value) {}
  i64 type;
  Value value;
  static const std::map<i64, const TargetRule*>& all();  // the rules by target type; throws if two rules measure the same type
};
