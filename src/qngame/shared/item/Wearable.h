#pragma once
#include "qngame/shared/item/BagController.h"

/// Where a piece would go now: of the player and the hero only those count who have reached its level.
BagController::Use wearableNow(const Item& item);
/// Who wears a piece, or could: the hero where it is made for him alone.
const CharacterData& wearerOf(const Item& item);
