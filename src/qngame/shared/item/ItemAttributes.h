#pragma once
#include "qngame/shared/item/ItemData.h"

/// The attribute ids that a piece gives to its wearer; none if only a newer client knows the piece.
inline std::span<const i64> getItemAttributes(i64 item_type) {
  const auto item = getItemData(item_type);
  return item ? item->attribute_id : std::span<const i64>();
}
