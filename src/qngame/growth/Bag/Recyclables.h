#pragma once
#include "qngame/shared/item/RecyclePage.h"

/// The recycling page of the bag ticks what is of no use any more, at first in all qualities: equipment gains a colour every ten turns of
/// reincarnation.
constexpr TickedQuality goesFromBag{.setting = 900, .usual = 5, .redIsAll = true};

std::vector<Item> getRecyclableItems();  // those in the bag, and those that wait outside while it is full
bool isWorthKeeping(const Item& item);   // whether a recyclable item may still be of use to the player or the hero
