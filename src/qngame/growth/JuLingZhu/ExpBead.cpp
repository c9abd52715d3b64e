/*
 * Works out a bead's state from stored facts instead of counting along: the amount at a starting
 * time, plus the seconds since then times the rate. The client and the local server both build
 * ExpBead from their own PlayerFacts and so follow the same rules. The pill functions likewise
 * serve both sides.
 */
#include "qngame/growth/JuLingZhu/ExpBead.h"

#include <cmath>

#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
const WornSort beads{ITEM_SORT_EXP_BEAD, {.player = PACKAGE_TYPE_EXP_BEAD, .pieces = 1}};
struct CfgEtc {
  std::span<const i64> exp_bead_gen_num_per_sec, exp_bead_max_num_limit;
};
struct VipPrivilegeData {
  std::optional<i64> exp_item_times;
};
// A level without a row, or a row without a number, gets the 10 uses of a player without
// membership.
i64 getUseUpperLimit(i64 vipLevel) {
  constexpr i64 withoutMembership = 10;
  const auto row = table<VipPrivilegeData>().find(vipLevel);
  return row ? row->exp_item_times.value_or(withoutMembership) : withoutMembership;
}
}  // namespace

// Without a bead, all fields stay 0. Without a starting time, `held` stays 0, but the level, limit
// and uses are set.
ExpBead::ExpBead(const PlayerFacts& who) {
  constexpr i64 position = 1, limitUnit = 1000;  // limitUnit: the table has limits in thousands
  const auto& worn = who.package(PACKAGE_TYPE_EXP_BEAD);
  const auto bead = worn.find(position);
  if (bead == worn.end()) return;
  level = getEquipLevelByItemType(bead->second.item_type);
  const auto& rates = constants<CfgEtc>();
  const auto& numbers = who.numbers(MODULE_TYPE_EXP_BEAD);
  used = numbers[EXP_BEAD_USES];
  // A lower membership may allow fewer uses than were already made: 12 of 10 gives 0, not -2.
  usesLeft = std::max<i64>(getUseUpperLimit(who.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL)) - used, 0);
  most = valueAt(rates.exp_bead_max_num_limit, size_t(level - 1)) * limitUnit;
  if (!numbers[EXP_BEAD_SINCE]) return;
  const i64 seconds = std::max<i64>(i64(std::floor(who.now())) - numbers[EXP_BEAD_SINCE], 0);
  // With 1389 a second, 72 seconds add 100008, just enough to take out. Two days would add
  // 240019200, but a limit of 120000000 cuts that off.
  held = std::min(numbers[EXP_BEAD_HELD] + seconds * valueAt(rates.exp_bead_gen_num_per_sec, size_t(level - 1)), most);
}
Can ExpBead::canTake() const {
  if (held < EXP_CAN_GET) return "当前经验不足, 请稍后再来";
  if (!usesLeft) return "今日使用次数已用完";
  return {};
}

// The server uses the result unchecked for 60014201 to 60014204 and 60014301 to 60014304, so these
// entries must stay.
const LevelPill* LevelPill::of(i64 item_type) {
  // of each pill: its item type, whom it raises, and the lowest and the highest level at which it works
  static constexpr LevelPill all[] = {{60014201, OfPlayer, 120, 999}, {60014202, OfPlayer, 160, 999}, {60014203, OfPlayer, 180, 999},
                                      {60014204, OfPlayer, 201, 999}, {60014301, OfHero, 120, 140},   {60014302, OfHero, 141, 160},
                                      {60014303, OfHero, 161, 180},   {60014304, OfHero, 181, 200}};
  const auto pill = std::ranges::find(all, item_type, &LevelPill::item_type);
  return pill == std::end(all) ? nullptr : pill;
}
bool isCanUseJingyanZsItem(const PlayerFacts& who, i64 item_type, bool hero) {
  const auto* pill = LevelPill::of(item_type);
  const i64 level = who.character(hero).level;
  // Both bounds count: a hero of level 140 can use 60014301, one of level 141 needs 60014302.
  return pill && pill->hero == hero && level >= pill->lowest && level <= pill->highest;
}
Found<Item> getCanUSeJingyanZsItem(const PlayerFacts& who, bool hero) {
  for (auto& [cell, item] : who.package(PACKAGE_TYPE_NORMAL))
    if (isCanUseJingyanZsItem(who, item.item_type, hero)) return &item;
  return {};
}
