#pragma once
#include "qngame/shared/item/ItemData.h"

/// What a piece gives to who wears it. Of one that only a newer client knows that is nothing.
inline std::span<const i64> getItemAttributes(i64 item_type) {
  const auto item = getItemData(item_type);
  return item ? item->attribute_id : std::span<const i64>();
}
