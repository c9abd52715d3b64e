/*
 * Lists the guard pieces and the stages of each, and finds out which stage the player can reach
 * now with the materials, money and level at hand. The checks build on one another: a single
 * stage, then any stage of a piece, then the first piece with such a stage. Pages and indexes
 * handed out count from 1.
 */
#include "qngame/growth/Hero/Guards.h"

#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"

PackageType guardPackage(bool wing, bool hero) { return *packageOf(wing ? ITEM_SORT_WARD_WINGS : ITEM_SORT_WARD_HORSE, hero); }
std::vector<Guard> getGuards(bool hero) {
  std::vector<Guard> all;
  // The order sets the page numbers: the mount's four pieces are pages 1 to 4 and the wings' are 5
  // to 8.
  for (const bool wing : {false, true})
    for (i64 pos = 1; pos <= guardPlaces; ++pos)
      all.push_back({wing ? ITEM_SORT_WARD_WINGS : ITEM_SORT_WARD_HORSE, guardPackage(wing, hero), pos});
  return all;
}

std::vector<GuardStage> getSHEquipeData(const Guard& guard) {
  constexpr i64 least = 5;  // stages are listed in any case
  const auto worn = the<BagController>().getHasWearEquipByPos(guard.pos, guard.package_type);
  const i64 reached = worn ? getEquipLevelByItemType(worn->item_type) : 0;
  std::vector<GuardStage> stages;
  // A worn piece of stage 3 gives levels 0 to 4, one of stage 6 gives 0 to 6, and one of stage 10
  // gives 0 to 9, as nothing follows the last.
  for (i64 level = 0; level < (reached < least ? least : std::min(reached + 1, SHOUHU_MAX)); ++level)
    stages.push_back({guard, level, worn && level == reached ? *worn : Item{}});
  return stages;
}
bool isCanUpSHEquipPos(const GuardStage& stage, bool hero) {
  // Level 0 has no piece yet, so the id of stage 1 is taken and its formula looked up; from level
  // 1 on, the id is that of the piece to be raised.
  const i64 from = getTheLegendEquipIdByRules(stage.equip_type, stage.pos, std::max<i64>(stage.level, 1));
  std::span<const i64> types, counts;
  i64 money = 0, level = 0;
  if (const auto raise = stage.level ? getItemUpgradeData(from) : nullptr)
    types = raise->req_id, counts = raise->req_num, money = raise->spend_money, level = raise->req_level;
  else if (const auto make = stage.level ? nullptr : getItemFormulaData(from))
    types = make->req_id, counts = make->req_num, money = make->spend_money, level = make->req_level;
  else
    return false;
  const auto& bag = the<BagController>();
  for (size_t i = 0; i < types.size(); ++i) {
    // If the recipe asks for 1 more of the same piece, 2 are needed in all, and one worn plus one
    // in the bag will do.
    const bool itself = types[i] == from;  // one more of it, and the worn one counts
    const i64 have = bag.getItemCount(types[i]) + (itself ? bag.getItemCount(from, stage.package_type) : 0);
    if (have < valueAt(counts, i) + itself) return false;
  }
  return the<MainPlayData>().has(YuanBao, money) && check_level(level, characterOf(hero));
}
bool isCanUpSHEquipByType(const Guard& guard, bool hero) {
  return std::ranges::any_of(getSHEquipeData(guard), [hero](auto& stage) { return isCanUpSHEquipPos(stage, hero); });
}
i64 getCanUpSHEquipIndex(const Guard& guard, bool hero) {
  const auto stages = getSHEquipeData(guard);
  const auto ready = std::ranges::find_if(stages, [hero](auto& stage) { return isCanUpSHEquipPos(stage, hero); });
  return ready == stages.end() ? 1 : ready - stages.begin() + 1;
}
std::optional<GuardChoice> getCanUpSHEquipPageAndIndex(bool hero) {
  const auto guards = getGuards(hero);
  // Asks first whether any stage is ready, because the index alone is 1 both for the first stage
  // and for none.
  for (size_t page = 0; page < guards.size(); ++page)
    if (isCanUpSHEquipByType(guards[page], hero)) return GuardChoice{i64(page) + 1, getCanUpSHEquipIndex(guards[page], hero)};
  return {};
}
