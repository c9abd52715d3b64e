#pragma once
#include "qngame/shared/character/PlayerFacts.h"

// What becomes of items that are recycled. The page that offers it and the server that pays judge alike.

/// Whether it is a material of which all pages that take it have come to their end.
bool isOfNoUse(const PlayerFacts& player, i64 item_type);
bool isRecyclable(const PlayerFacts& player, i64 item_type);
/// One entry for each type, diamonds first, without what is of no use any more. Higher free membership adds to the yuanbao.
std::vector<Item> getRecycleAward(const PlayerFacts& player, std::span<const Item> items);
