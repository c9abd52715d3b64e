#pragma once
#include "qngame/shared/common/Item.h"

constexpr i64 BAG_RECYCLE = 900;  // a setting: the quality up to which the bag's equipment is ticked

std::vector<Item> getRecyclableItems();  // in the bag
