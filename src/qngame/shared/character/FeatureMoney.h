#pragma once
#include "qngame/shared/common/GameConsts.h"

/// Something that players win and pay like an item, but that a feature keeps as a number: rune essence, prestige and the like.
struct FeatureMoney {
  i64 itemtype;
  ModuleType module;
  i64 key;
};
const FeatureMoney* featureMoneyOf(i64 itemtype);  // null for items and other money
std::span<const FeatureMoney> allFeatureMoney();
