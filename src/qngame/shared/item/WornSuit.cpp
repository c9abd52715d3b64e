#include "qngame/shared/item/WornSuit.h"

#include "core/data/config.h"
#include "qngame/shared/item/ItemData.h"

ItemSort sortOfSuit(i64 suit) {
  constexpr i64 combo = 26, sorts = 10000;
  return suit / sorts == combo ? ITEM_SORT_HJZB : ItemSort(suit / sorts);
}
i64 levelInSuit(const Package& worn, i64 suit, i64 place) {
  const auto piece = worn.find(place);
  return piece == worn.end() || getNewItemType(piece->second.item_type) != sortOfSuit(suit)
             ? 0
             : getEquipLevelByItemType(piece->second.item_type);
}
std::vector<Found<SuitTypeData>> suitsInForce(const PlayerFacts& player, bool hero) {
  constexpr i64 levels = 100;
  std::vector<Found<SuitTypeData>> found;
  i64 series = 0;
  for (auto& first : table<SuitTypeData>().all()) {
    if (std::exchange(series, first.id / levels) == first.id / levels) continue;
    const auto sort = sortOfSuit(first.id);
    const auto package = packageOf(sort, hero && sort != ITEM_SORT_HJZB);  // the combo set serves both
    if (!package) continue;
    i64 reached = levels;
    for (i64 place : first.suit_pos) reached = std::min(reached, levelInSuit(player.package(*package), first.id, place));
    Found<SuitTypeData> suit;
    for (; reached && !suit; --reached)
      suit = getSuitEquipAttr(series * levels + reached, player.who(hero).job);  // not every level has one
    if (suit) found.push_back(suit);
  }
  return found;
}
double harmOfSuits(const PlayerFacts& player, bool hero) {
  struct Skill {
    std::optional<i64> power;  // ten-thousandths
  };
  double harm = 1;
  for (auto& suit : suitsInForce(player, hero))
    if (suit->magic_type) harm += double(table<Skill>("MagicTypeData").group(suit->magic_type).front().power.value_or(0)) / 10000;
  return harm;
}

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
