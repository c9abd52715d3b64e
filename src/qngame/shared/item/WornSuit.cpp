#include "qngame/shared/item/WornSuit.h"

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
