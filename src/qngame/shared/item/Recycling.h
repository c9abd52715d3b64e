#pragma once
#include "qngame/shared/character/PlayerFacts.h"

// What recycling items gives. The page that offers it and the server that pays both ask here.

/// Whether it is a material that the player no longer needs: all pages that take it have reached their top level.
bool isOfNoUse(const PlayerFacts& player, i64 item_type);
constexpr auto ofNoUse = "该物品对您已无用";  // warns players who are about to buy such a material
bool isRecyclable(const PlayerFacts& player, i64 item_type);
/// What recycling these items gives: one entry for each type, diamonds first, without materials that are of no use any more. A higher free
/// membership adds to the yuanbao.
std::vector<Item> getRecycleAward(const PlayerFacts& player, std::span<const Item> items);
