#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/bagMessages.h"

struct W;

/// What a quick purchase of an item costs, where the item is lacking.
struct QuickBuyOffer {
  i64 item_type = 0;
  Money money = YuanBao;
  i64 price = 0;  // of one; 0: the item isn't for sale
  i64 left = 0;   // how many the player may still buy today
};

/// Lets the player choose an item.
struct SmallBag {
  std::string title, titlePath;  // titlePath: the owner's picture in place of the title
  std::string descStr;
  std::vector<Item> itemDatas;
  size_t capacity = 0;  // if there are fewer items, but at least one, empty places follow
  std::function<void(const Item&)> clickFunc;
};

/// Every item of the player and the hero, package by package, as the server sends it. What follows from an item's type alone is in
/// functions of Item.h; whether a character meets an item's requirements is in EquipController.h.
class BagController : public BaseController {
 public:
  BagController();
  ~BagController();
  void userInfoReset() override;

  // ---- what is there ----
  const Package& getItemDatasByPackageType(PackageType package = PACKAGE_TYPE_NORMAL) const;
  Found<Item> getHasWearEquipByPos(i64 position, PackageType package = PACKAGE_TYPE_EQUIP_NORMAL) const;
  Found<Item> getItemDataByItemId(i64 item_id) const;
  std::vector<Item> getItemDataByTypeId(i64 item_type) const;  // the item's stacks in the bag, by cell
  List getItemsById(i64 item_type) const;                      // the item_ids of the item's stacks in the bag
  i64 getItemCount(i64 item_type, PackageType package = PACKAGE_TYPE_NORMAL) const;
  i64 getClientCapacity(PackageType package = PACKAGE_TYPE_NORMAL) const;
  i64 getFreeCells(PackageType package = PACKAGE_TYPE_NORMAL) const;
  bool pakageIsFull() const { return getFreeCells() <= 0; }
  /// Whether the bag has room for such an item. Even a full bag has room for what joins a stack, for what lies outside of it, and for what
  /// is rarer than something in it.
  bool hasRoomFor(i64 item_type) const;
  /// The lowest level of a complete set of that sort, 0 while a piece is missing.
  i64 getSuitLvByType(ItemSort sort, bool hero = false) const;

  // ---- paying ----
  /// The item_ids of stacks in the bag that hold that many of each type, in the order of the bag. Messages name materials by these ids.
  List getItemsByIdCount(const std::map<i64, i64>& counts) const;
  List getItemsByIdCountReq(std::span<const i64> req_id, std::span<const i64> req_num) const;

  // ---- what could be worn or used ----
  struct Use {
    std::optional<PackageType> package{};  // the package where the item would go; nothing if nobody may wear it
    i64 position = 0;
    bool isBetter = false;
  };
  /// Where the piece would be worn, even if its wearer's level is still too low: where it is better than the worn piece, or else in the
  /// first place that fits. With forPlayer or forHero false, that character doesn't count.
  Use getEquipUsedData(const Item& item, bool forPlayer = true, bool forHero = true) const;
  bool isBetter(const Item& item) const { return getEquipUsedData(item).isBetter; }
  Can checkUseLevel(i64 item_type) const;
  Can checkCanUseInKuaFu(i64 item_type) const;
  bool isBandItem(const Item& item) const { return item.exdata[ITEM_FIELD_DATA_BIND] != 0; }
  bool isTLEquipFromPackageType(i64 position, PackageType package) const;  // whether a dragon-slayer piece is worn there
  /// The piece worn there, if it is a dragon-slayer piece that gains by carrying that item; judgeIsCanCCEquip() returns whether it does.
  Found<Item> getTheWillChuanChengEquip(i64 position, i64 item_type, PackageType package) const;
  bool judgeIsCanCCEquip(const Item& fresh, const Item& worn) const;
  /// The type that counts when a worn piece is fused or blessed: for a dragon-slayer piece, that of the ordinary piece which it carries;
  /// otherwise its own. Nothing if the piece can be neither fused nor blessed.
  static std::optional<i64> judgeTheEquipIsCanYC(const Item& worn);

  // ---- acting: the server answers by changes of the packages ----
  bool useItem(const Item& item, i64 count = 1);  // returns whether the server was asked to use it
  void useAll(i64 item_type, i64 kept = 0);       // kept: how many of them stay
  void equipPutOn(const Item& item);
  void equipPutOn(const Item& item, const Use& where);
  void equipPutOff(const Item& worn);
  void sell(const Item& item, i64 count = 1);
  void sortBag(PackageType package = PACKAGE_TYPE_NORMAL);
  static QuickBuyOffer getQuickBuyOffer(i64 item_type, i64 boughtToday = 0);
  QuickBuyOffer getQuickBuy(i64 item_type) const;
  void quickBuy(i64 item_type, i64 count);
  void OpenSmallBag(SmallBag choice);

  // ---- showing ----
  std::string getEquipNameByItemData(const Item& item) const;  // with the prefixes of fusion and dragon-slaying
  i64 getEquipAllFightValue(const Item& item) const;
  void setItemState(W cell, const Item& item) const;  // marks it as bound, as unusable, or as better than what is worn
  std::string_view getItemStateIconPath(const Item& item) const;
  /// The arrow that marks a piece as better for the player or for the hero; "" for others.
  std::string_view getIconPathByItemTypeId(i64 item_type) const;
  /// What the package holds: equipment first, beginning with the highest level, then everything else.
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
    std::unordered_map<i64, i64> counts;  // how many there are of each item type
  };
  std::map<PackageType, Store> packages;
  std::unordered_map<i64, std::pair<PackageType, i64>> places;  // package and cell of each item_id
};
