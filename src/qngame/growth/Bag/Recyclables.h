#pragma once
#include "qngame/shared/item/RecyclePage.h"

/// Whatever is of no use any more may go, up to red: equipment gains a colour every ten turns.
constexpr TickedQuality goesFromBag{.setting = 900, .usual = 5, .redIsAll = true};

std::vector<Item> getRecyclableItems();  // in the bag, and of what waits outside while that is full
bool isWorthKeeping(const Item& item);   // of those
