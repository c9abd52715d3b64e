#pragma once
#include "base/parts.h"
#include "qngame/shared/common/GameConsts.h"

// clang-format off
/// What an item is. The leading digits of its type say so.
enum ItemSort : int {
  ITEM_SORT_NORMAL_EQUIPMENT = 1, ITEM_SORT_NORMAL_EQUIPMENT_KZ = 2,
  ITEM_SORT_MWZB = 3,           // inscriptions
  ITEM_SORT_SPECIAL_RING = 4,
  ITEM_SORT_STEQ = 5,
  ITEM_SORT_ZZZB = 7,           // artifacts of the class change
  ITEM_SORT_SXZB = 8,           // zodiac
  ITEM_SORT_HERO_SZ = 9,
  ITEM_SORT_CSSZ = 10,
  ITEM_SORT_RXSZ = 11,          // god weapon, god armour and the hot-blood pieces
  ITEM_SORT_HORSE = 12,         // gear of mounts: orange; the purple and the red are HORSE_ZS and HORSE_HS
  ITEM_SORT_DRAGON_SLAYER = 13,
  ITEM_SORT_TOTEM = 14,         // pieces of collections
  ITEM_SORT_WINGS = 15,
  ITEM_SORT_MEDAL = 16,
  ITEM_SORT_GUARD = 17,
  ITEM_SORT_HORSE_ZS = 18, ITEM_SORT_HORSE_HS = 19,
  ITEM_SORT_LWZB = 20,          // dragon pattern
  ITEM_SORT_MAGIC_WEAPON = 21,
  ITEM_SORT_SAMSARA = 22,
  ITEM_SORT_BONE = 23,          // soul bones
  ITEM_SORT_WINGS_ZS = 24, ITEM_SORT_WINGS_HS = 25,
  ITEM_SORT_GUILD = 26,
  ITEM_SORT_WARD_HORSE = 27, ITEM_SORT_WARD_WINGS = 28,
  ITEM_SORT_PG_SH = 29, ITEM_SORT_PG_SZ = 30,
  ITEM_SORT_RUNE_QL = 31, ITEM_SORT_RUNE_BH = 32, ITEM_SORT_RUNE_ZQ = 33, ITEM_SORT_RUNE_XW = 34,
  ITEM_SORT_GEM = 50,
  NEW_ITEM_TYPE_ITEM = 60,      // everything that is used up or collected
  ITEM_SORT_HJZB = 101,         // combo pieces; their types look like normal equipment at positions from 11 on
  ITEM_SORT_SHENWEN = 102,      // god patterns, which nobody wears; their types look like the zodiac's at positions from 13 on
};

/// Where normal equipment is worn. Bracelets and rings come in pairs: one type of item fits both hands.
enum Position : int {
  POSITION_WEAPON = 1, POSITION_ARMOR, POSITION_HELMET, POSITION_NECKLACE, POSITION_GIRDLE,
  POSITION_HAND_L, POSITION_HAND_R, POSITION_SHOES, POSITION_RING_L, POSITION_RING_R,
  // other places on a figure
  POSITION_DRAGON_HAT = 11, POSITION_DRAGON_BALL = 12, POSITION_DRAGON_JJ = 15, POSITION_DRAGON_ZQ = 16, POSITION_MASK = 17, POSITION_CLOAK = 18,
};

/// Data of a single piece, which others of its type may not have.
enum ItemField : int {
  ITEM_FIELD_DATA_BIND = 1,
  ITEM_FIELD_DATA_EXPIRE_TIME,               // a moment of server time
  ITEM_FIELD_DATA_MERGED_LEVEL,              // the level of fusion
  ITEM_FIELD_DATA_DRAGON_EQUIP,              // the normal equipment that a dragon-slayer piece carries
  ITEM_FIELD_DATA_EXPIRE_LUCKY,              // luck of a weapon
  ITEM_FIELD_DATA_PILE_NUM,  // how many a stack holds, of stored gems and of goods in the auction house
  ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL,
  ITEM_FIELD_DATA_GOD_STAR_LEVEL,
  ITEM_FIELD_DATA_FUWEN_LEVEL,               // the level of a rune
};
enum ItemInfo : int { ITEM_INFO_ADD = 1, ITEM_INFO_UPDATE, ITEM_INFO_DELETE };

/// Where prizes come from. The server sends this number with them.
enum ItemSource : int {
  ITEM_GET_THIRD_WEEK_OPEN_FU_DAI_PRIZE = 1, ITEM_GET_MERGE_EVENT_USE_QDLB, ITEM_GET_THIRD_WEEK_LUCKY_EGG_PRIZE, ITEM_GET_MERGR_1_WEEK_5_EGG,
  ITEM_GET_MERGR_FOURTH_WEEK_QMWB_PRIZE, ITEM_GET_LUCKY_SPIN,
  ITEM_GET_TLZZ_DRAW, ITEM_GET_OPEN_TREASURE_BOX, ITEM_GET_OPEN_SQLH,  // draws of the treasure hunt; two kinds of boxes
  ITEM_GET_ELSEWHERE = 0,
};
// clang-format on

/// A few numbers by field; a field that is absent reads 0.
class ItemFields {
 public:
  ItemFields() = default;
  ItemFields(std::initializer_list<std::pair<ItemField, i64>> given);
  i64 operator[](ItemField field) const;
  void set(ItemField field, i64 value);
  bool empty() const { return values.empty(); }
  /// All fields that aren't 0. The class must have no begin() and end(): accounts would take it for a collection, and store it in another
  /// form.
  const auto& all() const { return values; }
  bool operator==(const ItemFields&) const = default;

 private:
  std::vector<std::pair<ItemField, i64>> values;
};

struct Item {
  i64 item_id = 0, item_type = 0, item_num = 1;
  i64 grid = 0;  // the cell of a bag, the position of what is worn
  PackageType package_type = PACKAGE_TYPE_NORMAL;
  ItemFields exdata{};
  bool operator==(const Item&) const = default;
  bool isSame(const Item& o) const { return item_id == o.item_id && item_type == o.item_type; }
};
using Package = std::map<i64, Item>;  // by grid
/// The items of two lists just as they are listed, for messages: these have what the player gets. Prizes that a table lists are shown by
/// awardsOf() and given by giveAwards(), which fit them to the player.
std::vector<Item> asListed(std::span<const i64> types, std::span<const i64> nums = {});

/// The digits of an equipment's type: SSPPJLLX is sort, position, job (0: all), level and sex (0: both). The next level is 10 higher.
constexpr i64 leadingDigits(i64 item_type) { return item_type / 1000000; }
ItemSort getNewItemType(i64 item_type);
bool judge_is_equip(i64 item_type);
inline bool judge_is_equip(const Item& item) { return judge_is_equip(item.item_type); }
bool judge_is_normal_equip(i64 item_type);  // ordinary equipment that requires turns of reincarnation
bool judgeIsZsEquip(ItemSort sort);         // ordinary equipment, with and without turns
/// Ordinary equipment from before the first turn of reincarnation: it can't be fused, and storages recycle it at any setting.
bool judge_is_gj_equip(i64 item_type);
bool judge_is_totem(i64 item_type);
bool juegeIsPetSkinItem(i64 item_type);    // unlocks a holy beast, or raises its level
i64 getEquipPosByItemType(i64 item_type);  // the position where the piece is worn; for a pair, the left one
i64 getEquipLevelByItemType(i64 item_type);
i64 getJobByItemType(i64 item_type);  // 0: all
i64 getSexByItemType(i64 item_type);  // 0: both
template <class... Sorts> bool checkTheEquipIsFitByType(i64 item_type, Sorts... sorts) {
  const auto sort = getNewItemType(item_type);
  return ((sort == sorts) || ...);
}
bool isTwoParts(i64 position);  // whether it is the left one of a pair
std::string_view EQUIP_PART_NAME(i64 position);
constexpr std::array<i64, 10> NORMAL_INDEX_TO_POSITION{1, 2, 3, 4, 6, 7, 9, 10, 5, 8};  // in the order in which windows show them

/// For whom a piece is made; 0 and 0: for everybody.
struct Wearer {
  i64 job = 0, sex = 0;
};
Wearer mainPlayer();
/// The type of the equipment of that sort, position and level, in the form for that wearer.
i64 getTheLegendEquipIdByRules(ItemSort sort, i64 position, i64 level, Wearer wearer = mainPlayer());
/// The type of the same piece in the form for that wearer. Pieces that fit everybody, and all other items, keep their type.
i64 getMainPlayerEquip(i64 item_type, Wearer wearer = mainPlayer());

enum Fits { ForAll, ForJob, LikeClothes };  // for whom a piece is made; LikeClothes: for one job, and what covers the body also for one sex
struct Wearing {
  std::optional<PackageType> player{}, hero{};
  int pieces = 10;  // how many make a complete set
  Fits fits = ForAll;
  bool isEquip = true;  // false for things that are set into others, such as gems
};
/// Where a sort of items is worn, by the player and by the hero. Features announce their own sorts beside their code:
///   const WornSort bones{ITEM_SORT_BONE, {.player = PACKAGE_TYPE_BONE_1, .pieces = 8, .fits = ForJob}};
/// Offers to put a piece on, tips and comparisons then work by themselves. To show the pieces below the figure, where six are in sight at
/// once, add a row to growth/Hero/view/EquipPages.cpp. In the tables, DropShowData lists what bosses drop, ItemFormulaData what making a
/// piece takes, ItemUpgradeData what raising it takes, and EquipmentRecyclingData what recycling it gives.
struct WornSort : Registered<WornSort>, Wearing {
  WornSort(ItemSort sort, Wearing wearing) : Registered(sort), Wearing(wearing), sort(sort) {}
  ItemSort sort;
};

bool isHeroPackage(PackageType package);
std::optional<PackageType> packageOf(ItemSort sort, bool hero = false);  // where the sort is worn
i64 suitSize(ItemSort sort);                                             // how many pieces make a complete set
bool judge_is_ondress_equip(const Item& item);                           // whether the player or the hero wears it now

constexpr i64 BAG_ITEM_TYPE_ID_ZFY = 60023001;  // blessing oil
constexpr i64 GUILD_CHANGE_NAME_ITEM_TYPE = 60290001, ROLE_CHANGE_NAME_ITEM_TYPE = 60290002;
