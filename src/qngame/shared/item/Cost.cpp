/*
 * Counts how much of an item the player's bag holds against what is needed.
 */
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/item/BagController.h"

Cost Cost::item(i64 type, i64 num) { return {the<BagController>().getItemCount(type), num}; }
