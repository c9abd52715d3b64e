#pragma once
#include "qngame/shared/item/RecyclePage.h"

/// By default, the recycling page of the bag ticks useless items of all qualities, since the colours of equipment get better every ten
/// turns of reincarnation (the second kind of level).
constexpr TickedQuality goesFromBag{.setting = 900, .usual = 5, .redIsAll = true};

std::vector<Item> getRecyclableItems();  // from the bag, and from outside it, where items wait while the bag is full
bool isWorthKeeping(const Item& item);   // whether a recyclable item may still be of use to the player or the hero
