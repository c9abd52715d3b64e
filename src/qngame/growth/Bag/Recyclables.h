#pragma once
#include "qngame/shared/item/RecyclePage.h"

/// Items are only recycled when the player presses the button. The recycling page ticks some by itself: those that aren't worth keeping, up
/// to the quality that the player has set. By default that is every quality: equipment has a better colour the more turns of reincarnation
/// it asks for, so players outgrow pieces of good colours, too.
constexpr TickedQuality tickedInBag{.setting = 900, .usual = 5, .redIsAll = true};

std::vector<Item> getRecyclableItems();  // from the bag, and from outside it, where items wait while the bag is full
bool isWorthKeeping(const Item& item);   // whether a recyclable item may still be of use to the player or the hero
