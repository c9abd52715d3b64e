/*
 * Judges suits in two ways. WornSuit notes the level at each place of a package and names the suit
 * by its lowest piece, while getWholeSuits() goes through the suit table and tests the places of
 * each row against what is worn. Neither finds a suit while one of its places is empty.
 * blowFactorOfSuits() builds on the second way.
 */
#include "qngame/shared/item/WornSuit.h"

#include "core/data/levels.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/ItemData.h"

WornSuit::WornSuit(const Package& worn, i64 places) {
  for (i64 place = 1; place <= places; ++place) {
    const auto piece = worn.find(place);
    if (piece == worn.end()) {
      levels.push_back(0);
      continue;
    }
    const i64 type = piece->second.item_type;
    const i64 level = getEquipLevelByItemType(type);
    levels.push_back(level);
    if (!lowest || level < getEquipLevelByItemType(lowest)) lowest = type;
  }
}
Found<SuitTypeData> WornSuit::suit(i64 job) const {
  const auto row = isComplete() ? getItemData(lowest) : nullptr;
  return row && row->suit_idx ? getSuitEquipAttr(row->suit_idx, job) : Found<SuitTypeData>();
}

i64 suitLevelOf(const Package& worn, ItemSort sort) {
  const WornSuit suit(worn, suitSize(sort));
  // level() is at least 1 even with an empty place, so completeness has to be asked first to get 0
  // here.
  return suit.isComplete() ? suit.level() : 0;
}
ItemSort sortOfSuit(i64 suit) {
  const i64 sort = suit / 10000;
  constexpr i64 ofCombo = 26;  // suits of combo pieces have this number instead of their sort
  return sort == ofCombo ? ITEM_SORT_HJZB : ItemSort(sort);
}
i64 pieceOfSuit(i64 suit, i64 place) {
  const auto sort = sortOfSuit(suit);
  constexpr i64 onlyLevel = 1;  // a totem that rises stays the same item: its stars count as the level
  return getTheLegendEquipIdByRules(sort, place, sort == ITEM_SORT_TOTEM ? onlyLevel : levelOfSuit(suit));
}
i64 levelInSuit(const Item& worn, ItemSort sort) {
  if (sort == ITEM_SORT_TOTEM) return worn.exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL];
  // The piece's own type is tried before the one it carries, and the first of the wanted sort
  // decides. A type of 0 means that nothing is carried.
  for (i64 type : {worn.item_type, worn.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP]})
    if (type && getNewItemType(type) == sort) return getEquipLevelByItemType(type);
  return 0;
}
std::vector<Found<SuitTypeData>> getWholeSuits(const PlayerFacts& player, bool hero) {
  std::vector<Found<SuitTypeData>> whole;
  for (auto& suit : table<SuitTypeData>().all()) {
    const auto sort = sortOfSuit(suit.id);
    const auto package = packageOf(sort, hero);
    if (!package) continue;
    const auto isWorn = [&](i64 place) {
      const auto& worn = player.package(*package);
      const auto piece = worn.find(place);
      return piece != worn.end() && levelInSuit(piece->second, sort) >= levelOfSuit(suit.id);
    };
    if (!std::ranges::all_of(suit.suit_pos, isWorn)) continue;
    // Rows are sorted by level, so the last one found may be the same suit at a lower level, which this row replaces.
    const bool isSameSuit = !whole.empty() && suitAtLevel(whole.back()->id, 0) == suitAtLevel(suit.id, 0);
    // With rows 110203 and 110205 both fulfilled, each reduces to 110200, so the second takes the
    // place of the first.
    if (isSameSuit) whole.pop_back();
    whole.push_back(getSuitEquipAttr(suit.id, player.character(hero).job));  // the suit's row for the wearer's job
  }
  return whole;
}
double blowFactorOfSuits(const PlayerFacts& player, bool hero) {
  struct Skill {
    std::optional<i64> power;  // ten-thousandths
  };
  double harm = 1;
  // The shares are added, not multiplied: powers of 500 and 1000 give 1 + 0.05 + 0.1 = 1.15. A
  // suit without a skill row adds nothing.
  for (auto& suit : getWholeSuits(player, hero))
    if (const auto skill = rowOfLevel(table<Skill>("MagicTypeData").group(suit->magic_type), suit->magic_level))
      harm += double(skill->power.value_or(0)) / 10000;
  return harm;
}
