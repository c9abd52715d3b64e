/*
 * Pairs the bag's present count of an item type with the number needed.
 */
#include "qngame/services/Cost.h"
#include "qngame/services/BagController.h"

Cost Cost::item(i64 type, i64 num) { return {the<BagController>().getItemCount(type), num}; }
