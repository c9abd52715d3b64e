#pragma once
#include "qngame/shared/common/Can.h"
#include "qngame/shared/item/ItemData.h"

/// How much of an item something takes, and how much of it the player has.
struct [[nodiscard]] Cost {
  i64 have = 0, need = 0;
  static Cost item(i64 type, i64 num);
  bool payable() const { return have >= need; }
  std::string coloured(std::string_view t) const { return Color::getNeedTxt(payable(), t); }
};
