/*
 * Stores items by package and cell and answers questions about them. put stores the item before it
 * sends its two events, so listeners that look into the bag already find it.
 */
#include "qngame/services/BagController.h"

static const Module<BagController> module{7};

Found<Item> BagController::getHasWearEquipByPos(i64 pos, PackageType package) {
  // A package that nobody has filled yet is created empty here.
  auto& worn = packages[package];
  auto i = worn.find(pos);
  return i == worn.end() ? nullptr : &i->second;
}
i64 BagController::getItemCount(i64 item_type) {
  i64 n = 0;
  // Adds up the stacks of the normal package only; what is worn doesn't count.
  for (auto& [grid, item] : packages[PACKAGE_TYPE_NORMAL])
    if (item.item_type == item_type) n += item.item_num;
  return n;
}
void BagController::put(Item item) {
  packages[item.package_type][item.grid] = item;
  dispatch(Event::UpdateItemEnd{item.package_type, {item}});
  dispatch(Event::UpdateItemEventType{NEW_ITEM_TYPE_ITEM, item});
}
BagController::BagController() = default;
BagController::~BagController() = default;
const std::map<i64, Item>& BagController::getItemDatasByPackageType(PackageType package) { return packages[package]; }
