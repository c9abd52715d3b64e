#include "qngame/shared/item/WornSuit.h"

#include "core/data/levels.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/ItemData.h"

WornSuit::WornSuit(const Package& worn, i64 places) {
  for (i64 place = 1; place <= places; ++place) {
    const auto piece = worn.find(place);
    levels.push_back(piece == worn.end() ? 0 : getEquipLevelByItemType(piece->second.item_type));
    if (piece != worn.end() && (!lowest || levels.back() < getEquipLevelByItemType(lowest))) lowest = piece->second.item_type;
  }
}
Found<SuitTypeData> WornSuit::suit(i64 job) const {
  const auto row = isComplete() ? getItemData(lowest) : nullptr;
  return row && row->suit_idx ? getSuitEquipAttr(row->suit_idx, job) : Found<SuitTypeData>();
}

i64 suitLevelOf(const Package& worn, ItemSort sort) {
  const WornSuit suit(worn, suitSize(sort));
  return suit.isComplete() ? suit.level() : 0;
}
ItemSort sortOfSuit(i64 suit) {
  constexpr i64 combo = 26, sorts = 10000;
  return suit / sorts == combo ? ITEM_SORT_HJZB : ItemSort(suit / sorts);
}
i64 pieceOfSuit(i64 suit, i64 place) {
  const auto sort = sortOfSuit(suit);
  return getTheLegendEquipIdByRules(sort, place, sort == ITEM_SORT_TOTEM ? 1 : levelOfSuit(suit));
}
i64 levelInSuit(const Item& worn, ItemSort sort) {
  if (sort == ITEM_SORT_TOTEM) return worn.exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL];
  for (i64 type : {worn.item_type, worn.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP]})
    if (type && getNewItemType(type) == sort) return getEquipLevelByItemType(type);
  return 0;
}
std::vector<Found<SuitTypeData>> getWholeSuits(const PlayerFacts& player, bool hero) {
  std::vector<Found<SuitTypeData>> whole;
  for (auto& suit : table<SuitTypeData>().all()) {
    const auto sort = sortOfSuit(suit.id);
    const auto package = packageOf(sort, hero);
    const auto isThere = [&](i64 place) {
      const auto& worn = player.package(*package);
      const auto piece = worn.find(place);
      return piece != worn.end() && levelInSuit(piece->second, sort) >= levelOfSuit(suit.id);
    };
    if (!package || !std::ranges::all_of(suit.suit_pos, isThere)) continue;
    // Rows are sorted by level: this suit replaces its lower one.
    const bool risen = !whole.empty() && whole.back()->id == suitAtLevel(suit.id, levelOfSuit(whole.back()->id));
    if (risen) whole.pop_back();
    whole.push_back(getSuitEquipAttr(suit.id, player.character(hero).job));
  }
  return whole;
}
double harmOfSuits(const PlayerFacts& player, bool hero) {
  struct Skill {
    std::optional<i64> power;  // ten-thousandths
  };
  double harm = 1;
  for (auto& suit : getWholeSuits(player, hero))
    if (const auto skill = rowOfLevel(table<Skill>("MagicTypeData").group(suit->magic_type), suit->magic_level))
      harm += double(skill->power.value_or(0)) / 10000;
  return harm;
}
