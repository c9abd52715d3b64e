/*
 * Works out what the next stage and the next refinement of each magic weapon cost and what stands
 * in the way. Both constructors read the facts of a Grower and fill steps, which pages can show
 * and the server can charge for. Crafting starts from the shared steps of places and rearranges
 * their demands; refining reads levels and table rows itself.
 */
#include "qngame/growth/Fabao/Fabao.h"

#include "core/data/levels.h"
#include "qngame/shared/item/EquipController.h"

namespace {
struct MagicWeaponAdditionData {
  static constexpr std::string_view rowNumber = "level";
  i64 pos, level, req_item_type, req_item_num, attr_id;
};
}  // namespace

FabaoCraft::FabaoCraft(const Grower& who, const Kind&)
    : steps(stepsOfPlaces(who, ITEM_SORT_MAGIC_WEAPON, PACKAGE_TYPE_MAGIC_WEAPON, places)) {
  const auto isLevel = [](const Demand& demand) { return !demand.levelText.empty(); };
  for (auto& step : steps) {
    step.nameWhatIsLacking();
    for (auto& demand : step.demands)
      if (isLevel(demand)) demand.refusal = LevelCheck{.need = demand.levelText}.refusal();
    // Level demands move to the front and the others keep their order, so a missing level is named
    // before missing material.
    std::ranges::stable_partition(step.demands, isLevel);
  }
}

FabaoRefining::FabaoRefining(const Grower& who, const Kind&) {
  const auto& told = who.player.told<s2c::S2C_MAGIC_WEAPON_INFO>();
  for (auto& [pos, item] : who.player.package(PACKAGE_TYPE_MAGIC_WEAPON)) {
    // Positions count from 1, the list from 0: the weapon at position 1 has the first level.
    const i64 level = valueAt(told.level, size_t(pos - 1));
    const auto rows = table<MagicWeaponAdditionData>().group(pos);
    const auto now = rowOfLevel(rows, level);
    const auto next = rowAfter(rows, level);
    Step step{.place = pos, .level = level, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
    if (next)
      step.takes(who, next->req_item_type, next->req_item_num);
    else
      step.ends("已满级");
    steps.push_back({std::move(step), item});
  }
  if (steps.empty()) steps.emplace_back().refuses("尚未穿戴法宝");
}
// Level 54 gives "神品+10". From 55 on, the name stays at the last grade while the star starts again
// at 0.
std::string getlevelstr(i64 level) {
  constexpr std::string_view names[] = {"下品", "中品", "上品", "极品", "神品"};
  const auto [grade, star] = FabaoGrade::of(level);
  return text("%s+%s", names[std::min<i64>(grade, std::ssize(names) - 1)], star);
}
