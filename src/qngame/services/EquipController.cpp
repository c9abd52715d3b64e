/*
 * Compares what a character has with what is asked for: level, items, money, job and sex. The
 * level checks return the words to show along with the verdict; the checks of items and money
 * return a Can that names what is lacking.
 */
#include "qngame/services/EquipController.h"

LevelCheck check_req_level(i64 req_level, i64 own_level) {
  const auto need = ReqLevel::of(req_level);
  // With a stage in the requirement, own_level has to be the character's stage, not the level.
  if (need.stage) return {own_level >= need.stage, own_level, text("转职%s阶", need.stage)};
  // The level is left out only beside turns, so a requirement of nothing still reads as level 0.
  const std::string turns = need.turns ? text("%s转", need.turns) : "", level = need.level || !need.turns ? text("%s级", need.level) : "";
  return {own_level >= req_level, own_level, turns + level};
}
LevelCheck check_level(i64 req_level, const CharacterData& who) {
  const auto need = ReqLevel::of(req_level);
  if (!need.stage) return check_req_level(req_level, who.getAllLevel());
  auto stage = check_req_level(need.stage * 1000000, who.zhuanZhiLevel);
  const i64 rest = req_level % 1000000;
  // For stage 3 and a rest of 80, the stage is checked first. The level is compared with 80 only
  // once the stage is met, so the answer names the first hurdle.
  return stage.met && rest ? check_req_level(rest, who.getAllLevel()) : stage;
}
LevelCheck check_level(i64 req_level) { return check_level(req_level, the<MainPlayData>()); }

Can check_req_id(i64 item_type, i64 count) { return the<BagController>().getItemCount(item_type) >= count ? Can() : Can(item_type); }
Can check_req_id(std::span<const i64> items, std::span<const i64> counts) {
  for (size_t i = 0; i < std::min(items.size(), counts.size()); ++i)
    if (const auto can = check_req_id(items[i], counts[i]); !can) return can;
  return {};
}
Can check_req_money(Money money, i64 amount) { return the<MainPlayData>().has(money, amount) ? Can() : Can(money); }

bool checkEquipBelong(const Item& item, const CharacterData& who) {
  // A job or sex of 0 on the item fits everyone.
  const i64 job = getJobByItemType(item.item_type), sex = getSexByItemType(item.item_type);
  return judge_is_equip(item) && (!job || job == who.job) && (!sex || sex == who.sex);
}
std::vector<Item> getItemsByEquipType(ItemSort sort) {
  std::vector<Item> found;
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType())
    if (getNewItemType(item.item_type) == sort) found.push_back(item);
  return found;
}
