#pragma once
#include "base/base.h"

/// Items in messages: lists of the same length, with an entry for each item; grids count from 1. The field_ lists have an entry for each
/// ItemField that an item has: the item's id, the ItemField and its value.
namespace s2c {
struct bag_synchro {  // all that a package holds
  i64 package_type;
  List item_ids, item_types, nums, grids;
  List field_items, field_keys, field_values;
};
struct bag_update {  // items that have changed; one whose number is 0 is gone
  i64 package_type;
  List item_ids, item_types, nums, grids;
  List field_items, field_keys, field_values;
};
struct synchro_item_num {        // something that the player has gained; bag_update says how many there are now
  i64 type = 0, item_type, num;  // type: 0
  i64 source;                    // where it comes from: an ItemSource
};
struct bag_move {  // items that the client has already, and that are elsewhere now: worn, taken off, exchanged
  List item_ids, packages, grids;
};
struct bag_capacity {
  i64 package_type, cells;
};
struct recycle_result {
  i64 flag;  // 1: done; 0: nothing was recycled
};
}  // namespace s2c

namespace c2s {
struct use_item {
  i64 item_id, num, param;
};
struct put_on_equip {
  i64 item_id, package_type, position;
};
struct take_off_equip {
  i64 item_id;
};
struct sell_item {
  i64 item_id, num;
};
struct treasure_storage_get {  // takes an item into the bag; 0: all that the treasure storage holds
  i64 item_id;
};
struct sort_package {
  i64 package_type;
};
struct quick_buy {
  i64 item_type, num;
};
struct item_formula {
  i64 item_type;
  List item_ids;
  i64 num;
  bool is_hero;
};
struct item_upgrade {
  i64 package_type, item_id;
  List item_ids;
  bool is_hero;
};
struct equipment_recycling {
  i64 package_type;
  List item_ids;
};
}  // namespace c2s
