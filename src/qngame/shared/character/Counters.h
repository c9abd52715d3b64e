#pragma once
#include "qngame/shared/common/GameConsts.h"

/// Prizes and costs that are a number which a feature keeps: rune essence, prestige and the like.
struct Counter {
  i64 itemtype;
  ModuleType module;
  i64 key;
};
const Counter* counterOf(i64 itemtype);  // nothing for items and money
std::span<const Counter> allCounters();
