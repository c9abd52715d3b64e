/*
 * Declares the store of items that other code asks for counts, worn equipment and whole packages,
 * and that put fills.
 */
#pragma once
#include "core/controller.h"
#include "qngame/services/Events.h"

class BagController : public BaseController {
 public:
  BagController();
  ~BagController();
  const std::map<i64, Item>& getItemDatasByPackageType(PackageType package);
  Found<Item> getHasWearEquipByPos(i64 pos, PackageType package);
  i64 getItemCount(i64 item_type);
  bool isHeroPackage(PackageType package) const {
    return package == PACKAGE_TYPE_HERO_ZSZB || package == PACKAGE_TYPE_HERO_SXZB || package == PACKAGE_TYPE_HERO_GEM;
  }
  bool judgeIsZsEquip(ItemKind kind) const { return kind == ITEM_SORT_ZS; }
  void put(Item item);  // as the server's bag messages would
 private:
  // By package, then by grid. A cell holds one item, so a second put to the same cell replaces the
  // first.
  std::map<PackageType, std::map<i64, Item>> packages;
};
