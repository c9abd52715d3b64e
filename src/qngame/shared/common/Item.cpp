/*
 * Reads what an item is from the digits of its type, and joins this with a registry of worn sorts
 * that tells where a piece goes, for whom it is made and how many complete a set. Most questions
 * go through getNewItemType() first, because the leading digits alone don't settle every sort; its
 * answer then selects the registry entry or the digits to read. Composing a type and converting it
 * for another wearer use the same digits in reverse. The registry is gathered once at first use,
 * so a WornSort must exist before then to be found.
 */
#include "qngame/shared/common/Item.h"

#include <set>

#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"

// Goes through set(), so fields given as 0 aren't stored, and if a field is given twice the later
// value wins.
ItemFields::ItemFields(std::initializer_list<std::pair<ItemField, i64>> given) {
  for (auto& [field, value] : given) set(field, value);
}
i64 ItemFields::operator[](ItemField field) const {
  for (auto& v : values)
    if (v.first == field) return v.second;
  return 0;
}
void ItemFields::set(ItemField field, i64 value) {
  for (auto& v : values)
    if (v.first == field) {
      v.second = value;
      return;
    }
  // An absent field reads 0 already. Storing a new 0 would change no reading, but empty() would
  // become false and two equal pieces could compare as different.
  if (value) values.push_back({field, value});
}

namespace {
struct PetSkinLevelData {
  i64 req_item_type, owner_attr_id;
};
constexpr PackageType PACKAGE_TYPE_HERO_WARD_HORSE{38}, PACKAGE_TYPE_HERO_WARD_WINGS{39};
constexpr i64 comboFrom = 11;     // first position of combo pieces, behind the ten of normal equipment
constexpr i64 patternsFrom = 13;  // first position of god patterns, behind the twelve signs of the zodiac

// The parts of an equipment's type, SSPPJLLX (see Item.h).
constexpr i64 positionDigits(i64 item_type) { return item_type / 10000 % 100; }
// In 1021081 this takes 1021 % 10 = 1, the warrior. The neighbours read position 2 (102 % 100),
// level 8 (102108 % 100) and sex 1.
constexpr i64 jobDigit(i64 item_type) { return item_type / 1000 % 10; }
constexpr i64 levelDigits(i64 item_type) { return item_type / 10 % 100; }
constexpr i64 sexDigit(i64 item_type) { return item_type % 10; }

// clang-format off
const WornSort shared[] = {  // the sorts that belong to no single feature
    {ITEM_SORT_NORMAL_EQUIPMENT, {.player = PACKAGE_TYPE_EQUIP_NORMAL, .hero = PACKAGE_TYPE_HERO_ZSZB, .fits = LikeClothes}},
    {ITEM_SORT_NORMAL_EQUIPMENT_KZ, {.player = PACKAGE_TYPE_EQUIP_NORMAL, .hero = PACKAGE_TYPE_HERO_ZSZB, .fits = LikeClothes}},
    {ITEM_SORT_DRAGON_SLAYER, {.player = PACKAGE_TYPE_EQUIP_NORMAL, .hero = PACKAGE_TYPE_HERO_ZSZB}},
    {ITEM_SORT_MWZB, {.player = PACKAGE_TYPE_MWZB, .hero = PACKAGE_TYPE_HERO_MWZB, .pieces = 60, .isEquip = false}},
    {ITEM_SORT_SPECIAL_RING, {.player = PACKAGE_TYPE_RING, .hero = PACKAGE_TYPE_HERO_RING}},
    {ITEM_SORT_ZZZB, {.player = PACKAGE_TYPE_ZZZB, .hero = PACKAGE_TYPE_HERO_ZZZB, .pieces = 5, .fits = ForJob}},
    {ITEM_SORT_SXZB, {.player = PACKAGE_TYPE_SXZB, .hero = PACKAGE_TYPE_HERO_SXZB, .pieces = 12, .fits = ForJob}},
    {ITEM_SORT_HERO_SZ, {.hero = PACKAGE_TYPE_HERO_SZ, .fits = LikeClothes}},
    {ITEM_SORT_CSSZ, {.player = PACKAGE_TYPE_FS_TOTEM, .fits = LikeClothes}},
    {ITEM_SORT_RXSZ, {.player = PACKAGE_TYPE_RXSZ, .fits = LikeClothes}},
    {ITEM_SORT_HORSE, {.player = PACKAGE_TYPE_HORSE, .hero = PACKAGE_TYPE_HERO_HORSE, .pieces = 5, .fits = ForJob}},
    {ITEM_SORT_HORSE_ZS, {.player = PACKAGE_TYPE_HORSE, .hero = PACKAGE_TYPE_HERO_HORSE, .pieces = 5}},
    {ITEM_SORT_HORSE_HS, {.player = PACKAGE_TYPE_HORSE, .hero = PACKAGE_TYPE_HERO_HORSE, .pieces = 5}},
    {ITEM_SORT_WINGS, {.player = PACKAGE_TYPE_WINGS, .hero = PACKAGE_TYPE_HERO_WINGS, .pieces = 5, .fits = ForJob}},
    {ITEM_SORT_WINGS_ZS, {.player = PACKAGE_TYPE_WINGS, .hero = PACKAGE_TYPE_HERO_WINGS, .pieces = 5}},
    {ITEM_SORT_WINGS_HS, {.player = PACKAGE_TYPE_WINGS, .hero = PACKAGE_TYPE_HERO_WINGS, .pieces = 5}},
    {ITEM_SORT_LWZB, {.player = PACKAGE_TYPE_LWZB, .hero = PACKAGE_TYPE_HERO_LWZB, .pieces = 1}},
    {ITEM_SORT_MAGIC_WEAPON, {.player = PACKAGE_TYPE_MAGIC_WEAPON, .pieces = 5}},
    {ITEM_SORT_SAMSARA, {.player = PACKAGE_TYPE_SAMSARA, .hero = PACKAGE_TYPE_HERO_SAMSARA, .pieces = 6, .fits = ForJob}},
    {ITEM_SORT_BONE, {.player = PACKAGE_TYPE_BONE_1, .pieces = 8, .fits = ForJob}},
    {ITEM_SORT_HJZB, {.player = PACKAGE_TYPE_HJZB}},
    {ITEM_SORT_WARD_HORSE, {.player = PACKAGE_TYPE_WARD_HORSE, .hero = PACKAGE_TYPE_HERO_WARD_HORSE, .pieces = 4}},
    {ITEM_SORT_WARD_WINGS, {.player = PACKAGE_TYPE_WARD_WINGS, .hero = PACKAGE_TYPE_HERO_WARD_WINGS, .pieces = 4}},
    {ITEM_SORT_PG_SH, {.player = PACKAGE_TYPE_PG_SH, .pieces = 6, .fits = ForJob}},
    {ITEM_SORT_PG_SZ, {.player = PACKAGE_TYPE_PG_SZ, .fits = LikeClothes}},
    {ITEM_SORT_RUNE_QL, {.player = PACKAGE_TYPE_RUNE_QL, .pieces = 6, .isEquip = false}},
    {ITEM_SORT_RUNE_BH, {.player = PACKAGE_TYPE_RUNE_BH, .pieces = 6, .isEquip = false}},
    {ITEM_SORT_RUNE_ZQ, {.player = PACKAGE_TYPE_RUNE_ZQ, .pieces = 6, .isEquip = false}},
    {ITEM_SORT_RUNE_XW, {.player = PACKAGE_TYPE_RUNE_XW, .pieces = 6, .isEquip = false}},
    {ITEM_SORT_TOTEM, {.player = PACKAGE_TYPE_COLLECTION_6, .pieces = 12, .isEquip = false}},
    {ITEM_SORT_GEM, {.player = PACKAGE_TYPE_GEM, .hero = PACKAGE_TYPE_HERO_GEM, .isEquip = false}},
};
// clang-format on
struct WornSorts {
  std::vector<const WornSort*> all = WornSort::inOrder();
  std::map<i64, const WornSort*> bySort;
  WornSorts() {
    // With two entries for one sort, its package and set size would depend on which was registered
    // first, so a duplicate stops the program's first lookup with an error.
    for (auto* w : all)
      if (!bySort.emplace(w->sort, w).second) throw Error(text("two WornSorts have the item sort %s: remove one", w->sort));
  }
};
// Built at the first call and not at program start: WornSort objects in other source files
// register during static initialization, whose order across files C++ leaves open.
const WornSorts& sorts() {
  static const WornSorts known;
  return known;
}
// Returns nullptr for a sort without a WornSort, so callers must check before they use the entry.
const WornSort* wornSortOf(ItemSort sort) {
  const auto w = sorts().bySort.find(sort);
  return w == sorts().bySort.end() ? nullptr : w->second;
}
bool hasLevelDigits(ItemSort sort) { return sort != ITEM_SORT_MWZB && sort != ITEM_SORT_GEM && sort != NEW_ITEM_TYPE_ITEM; }
// A sort without a WornSort counts as having no job or sex, whatever digits stand in those places.
bool hasWearerDigits(ItemSort sort) { return hasLevelDigits(sort) && wornSortOf(sort); }
}  // namespace

// The two sorts that borrow the digits of others must be recognized by position before the leading
// digits decide: 1110080 has sort 1 but position 11, so it is a combo piece, and 8130010 is a god
// pattern. Leading digits of 0, or of 60 and above, all become NEW_ITEM_TYPE_ITEM.
ItemSort getNewItemType(i64 item_type) {
  const i64 sort = leadingDigits(item_type);
  if (sort == ITEM_SORT_NORMAL_EQUIPMENT && positionDigits(item_type) >= comboFrom) return ITEM_SORT_HJZB;
  if (sort == ITEM_SORT_SXZB && positionDigits(item_type) >= patternsFrom) return ITEM_SORT_SHENWEN;
  return sort < NEW_ITEM_TYPE_ITEM && sort > 0 ? ItemSort(sort) : NEW_ITEM_TYPE_ITEM;
}
bool judge_is_equip(i64 item_type) {
  const auto worn = wornSortOf(getNewItemType(item_type));
  return worn && worn->isEquip;
}
bool judgeIsZsEquip(ItemSort sort) { return sort == ITEM_SORT_NORMAL_EQUIPMENT || sort == ITEM_SORT_NORMAL_EQUIPMENT_KZ; }
/// Whether it is ordinary equipment from before the first turn of reincarnation.
bool judge_is_gj_equip(i64 item_type) {
  // The first turn in the coding of ReqLevel: a piece for level 80 has 80 and lies below it, one
  // for turn 1 has at least 10000.
  constexpr i64 firstTurn = 10000;
  const auto row = getItemData(item_type);
  return getNewItemType(item_type) == ITEM_SORT_NORMAL_EQUIPMENT && row && row->level_require < firstTurn;
}
// Pieces of ITEM_SORT_NORMAL_EQUIPMENT_KZ pass at any required level, because judge_is_gj_equip()
// accepts only ITEM_SORT_NORMAL_EQUIPMENT.
bool judge_is_normal_equip(i64 item_type) { return judgeIsZsEquip(getNewItemType(item_type)) && !judge_is_gj_equip(item_type); }
bool judge_is_totem(i64 item_type) { return getNewItemType(item_type) == ITEM_SORT_TOTEM; }
bool juegeIsPetSkinItem(i64 item_type) {
  // A set, because several levels may ask for the same item, and the question is only whether the
  // type occurs.
  struct Skins : std::set<i64> {
    Skins() {
      for (const auto& level : table<PetSkinLevelData>().all())
        if (level.owner_attr_id) insert(level.req_item_type);  // the other rows are about spirit pets
    }
  };
  return derived<Skins>().contains(item_type);
}

i64 getEquipPosByItemType(i64 item_type) {
  const i64 position = positionDigits(item_type);
  // Combo positions are counted from 1 again: digits 11 give 1, digits 20 give 10.
  // getTheLegendEquipIdByRules() adds the same offset back, so both must change together.
  return getNewItemType(item_type) == ITEM_SORT_HJZB ? position - comboFrom + 1 : position;
}
i64 getEquipLevelByItemType(i64 item_type) {
  const auto sort = getNewItemType(item_type);
  // A gem type such as 50010300 has level 3, where levelDigits() would read 30.
  if (sort == ITEM_SORT_GEM) return item_type / 100 % 100;  // the level of a gem stands one digit further to the left
  return hasLevelDigits(sort) ? levelDigits(item_type) : 0;
}
// The digit is read only for sorts that have wearer digits; for others it could be part of a
// running number and be mistaken for a job.
i64 getJobByItemType(i64 item_type) { return hasWearerDigits(getNewItemType(item_type)) ? jobDigit(item_type) : 0; }
i64 getSexByItemType(i64 item_type) { return hasWearerDigits(getNewItemType(item_type)) ? sexDigit(item_type) : 0; }

bool isTwoParts(i64 position) { return position == POSITION_HAND_L || position == POSITION_RING_L; }
std::string_view EQUIP_PART_NAME(i64 position) {
  constexpr std::string_view names[] = {"武器", "衣服", "头盔", "项链", "腰带", "手镯", "手镯", "鞋子", "戒指", "戒指"};
  return hasPlace(names, position) ? nth(names, position) : "";
}

// Reads the player's data at each call. As a default argument it is evaluated anew whenever a
// caller leaves out the wearer.
Wearer mainPlayer() { return {the<MainPlayData>().job, the<MainPlayData>().sex}; }

/// Composes the type of a piece of any sort, not only of legendary equipment.
i64 getTheLegendEquipIdByRules(ItemSort sort, i64 position, i64 level, Wearer wearer) {
  constexpr Wearer everybody{};
  // The types of combo pieces look like normal equipment at positions behind the last normal one.
  if (sort == ITEM_SORT_HJZB) return getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, position + comboFrom - 1, level, everybody);
  // Sort 1, position 2, level 8 for a male warrior gives 1000000 + 20000 + 1000 + 80 + 1 =
  // 1021081. Position and level must stay below 100, or they spill into the digits to their left.
  const auto typeFor = [&](Wearer who) { return i64(sort) * 1000000 + position * 10000 + who.job * 1000 + level * 10 + who.sex; };

  const auto worn = wornSortOf(sort);
  constexpr i64 lastForOneJob = 10;  // hot-blood pieces at positions beyond this one fit everybody
  // Sorts that nobody wears have no entry, and their types are composed with job 0 and sex 0.
  const bool isForAll = !worn || worn->fits == ForAll || (sort == ITEM_SORT_RXSZ && position > lastForOneJob);
  if (isForAll) return typeFor(everybody);
  // Only armour differs by sex. A helmet for the same wearer keeps sex 0, or the result would be a
  // type that differs from the helmet for both sexes.
  const bool isForOneSex = worn->fits == LikeClothes && position == POSITION_ARMOR;
  return typeFor({.job = wearer.job, .sex = isForOneSex ? wearer.sex : 0});
}
/// Returns the type of the same piece in the form for that wearer, who may also be the hero.
i64 getMainPlayerEquip(i64 item_type, Wearer wearer) {
  const i64 job = getJobByItemType(item_type);
  const i64 sex = getSexByItemType(item_type);
  // This also returns all items without wearer digits, since getJobByItemType() answers 0 for
  // them. Without it, the arithmetic below would alter digits that mean something else.
  if (!job) return item_type;  // the piece fits everybody
  const i64 newJob = wearer.job ? wearer.job : job;
  // A piece for both sexes stays so, and a wearer with sex 0 leaves the piece's sex as it is.
  const i64 newSex = sex && wearer.sex ? wearer.sex : sex;
  // Adding the differences leaves sort, position and level untouched: 1021081 for a female mage
  // becomes 1021081 + 1000 + 1 = 1022082.
  return item_type + (newJob - job) * 1000 + newSex - sex;  // a type's thousands are the job, its last digit is the sex
}

bool isHeroPackage(PackageType package) {
  // Sorts that the hero can't wear have an empty package here, which equals no package.
  return std::ranges::any_of(sorts().all, [package](auto* w) { return w->hero == package; });
}
// Empty in two cases: the sort isn't worn at all, or not by this figure, as with ITEM_SORT_CSSZ
// for the hero.
std::optional<PackageType> packageOf(ItemSort sort, bool hero) {
  const auto w = wornSortOf(sort);
  if (!w) return {};
  return hero ? w->hero : w->player;
}
i64 suitSize(ItemSort sort) {
  const auto w = wornSortOf(sort);
  return w ? w->pieces : 0;
}
bool judge_is_ondress_equip(const Item& item) {
  const auto package = item.package_type;
  // The entry for soul bones names only the package of stage 1, so the other stages are found by
  // range. This relies on the ten package numbers having no gap.
  if (package >= PACKAGE_TYPE_BONE_1 && package <= PACKAGE_TYPE_BONE_10) return true;
  return std::ranges::any_of(sorts().all, [package](auto* w) { return w->player == package || w->hero == package; });
}
std::vector<Item> asListed(std::span<const i64> types, std::span<const i64> nums) {
  std::vector<Item> items;
  // The list of types sets the length, and surplus numbers are ignored. Where a number is absent,
  // the item counts as one piece.
  for (size_t i = 0; i < types.size(); ++i) items.push_back({.item_type = types[i], .item_num = valueAt(nums, i, 1)});
  return items;
}
