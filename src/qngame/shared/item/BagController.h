#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/bagMessages.h"

struct W;

/// What an item costs where it is lacking.
struct QuickBuyOffer {
  i64 item_type = 0;
  Money money = YuanBao;
  i64 price = 0, left = 0;  // left: how many may still be bought today
};

/// Lets the player choose an item.
struct SmallBag {
  std::string title, descStr;
  std::vector<Item> itemDatas;
  std::function<void(const Item&)> clickFunc;
};

/// Every item of the player and the hero, package by package, as the server tells it. Facts that follow from an item's type alone are
/// functions of Item.h; whether a character fulfils what an item asks is in EquipController.h.
class BagController : public BaseController {
 public:
  BagController();
  ~BagController();
  void userInfoReset() override;

  // what is there
  const Package& getItemDatasByPackageType(PackageType package = PACKAGE_TYPE_NORMAL) const;
  Found<Item> getHasWearEquipByPos(i64 position, PackageType package = PACKAGE_TYPE_EQUIP_NORMAL) const;
  Found<Item> getItemDataByItemId(i64 item_id) const;
  std::vector<Item> getItemDataByTypeId(i64 item_type) const;  // stacks of the bag, by cell
  List getItemsById(i64 item_type) const;                      // their ids
  i64 getItemCount(i64 item_type, PackageType package = PACKAGE_TYPE_NORMAL) const;
  i64 getClientCapacity(PackageType package = PACKAGE_TYPE_NORMAL) const;
  i64 getFreeCells(PackageType package = PACKAGE_TYPE_NORMAL) const;
  bool pakageIsFull() const { return getFreeCells() <= 0; }
  bool hasRoomFor(i64 item_type) const;  // also in a full bag, if it joins its like, lies elsewhere or is rarer
  /// The lowest level of a complete set of that sort, 0 while a piece is missing.
  i64 getSuitLvByType(ItemSort sort, bool hero = false) const;

  // paying
  /// Ids of stacks that cover the counts, in the order of the bag; what messages take as materials.
  List getItemsByIdCount(const std::map<i64, i64>& counts) const;
  List getItemsByIdCountReq(std::span<const i64> req_id, std::span<const i64> req_num) const;

  // what could be worn or used
  struct Use {
    std::optional<PackageType> package{};  // where it would go; nothing when nobody may wear it
    i64 position = 0;
    bool isBetter = false;
  };
  Use getEquipUsedData(const Item& item, bool forPlayer = true, bool forHero = true) const;
  bool isBetter(const Item& item) const { return getEquipUsedData(item).isBetter; }
  Can checkUseLevel(i64 item_type) const;
  Can checkCanUseInKuaFu(i64 item_type) const;
  bool isBandItem(const Item& item) const { return item.exdata[ITEM_FIELD_DATA_BIND] != 0; }
  bool isTLEquipFromPackageType(i64 position, PackageType package) const;
  /// A worn piece whose growth a new one can take over.
  Found<Item> getTheWillChuanChengEquip(i64 position, i64 item_type, PackageType package) const;
  bool judgeIsCanCCEquip(const Item& fresh, const Item& worn) const;
  /// The type under which a worn piece fuses and is blessed; nothing when it does neither.
  static std::optional<i64> judgeTheEquipIsCanYC(const Item& worn);

  // acting; the answers come as changes of the packages
  void useItem(const Item& item, i64 count = 1);
  void useAll(i64 item_type, i64 kept = 0);  // but for so many
  void equipPutOn(const Item& item);
  void equipPutOn(const Item& item, const Use& where);
  void equipPutOff(const Item& worn);
  void sell(const Item& item, i64 count = 1);
  void sortBag(PackageType package = PACKAGE_TYPE_NORMAL);
  static QuickBuyOffer getQuickBuyOffer(i64 item_type, i64 boughtToday = 0);
  QuickBuyOffer getQuickBuy(i64 item_type) const;
  void quickBuy(i64 item_type, i64 count);
  void OpenSmallBag(SmallBag choice);

  // showing
  std::string getEquipNameByItemData(const Item& item) const;  // with the prefixes of fusion and dragon-slaying
  i64 getEquipAllFightValue(const Item& item) const;
  void setItemState(W cell, const Item& item) const;  // bound, not usable, better than worn
  std::string_view getItemStateIconPath(const Item& item) const;
  std::string_view getIconPathByItemTypeId(i64 item_type) const;  // the arrow of a better piece, the player's or the hero's
  std::vector<Item> sortTheXunBaoDataShow(PackageType package = PACKAGE_TYPE_TREASURE) const;

 private:
  void bag_synchro(const s2c::bag_synchro& m);
  void bag_update(const s2c::bag_update& m);
  void bag_move(const s2c::bag_move& m);
  void bag_capacity(const s2c::bag_capacity& m);
  void recycle_result(const s2c::recycle_result& m);
  void place(Item item);
  void remove(i64 item_id);
  void announce(PackageType package, std::vector<Event::ItemChange> changes);

  struct Store {
    Package items;
    i64 capacity = 0;
    std::unordered_map<i64, i64> counts;  // by type
  };
  std::map<PackageType, Store> packages;
  std::unordered_map<i64, std::pair<PackageType, i64>> places;  // package and cell by item id
};
