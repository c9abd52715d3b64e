#pragma once
#include "core/net/message.h"

/// The hero's mount and wing; both records have the same fields.
namespace s2c {
struct hero_horse_info {
  static constexpr MsgId id{354};
  i64 level = 0, horse_id = 0;
  bool uplevel = false;  // the record follows an advance
  List skin_ids, skin_lvs;
};
struct hero_wings_info {
  static constexpr MsgId id{355};
  i64 level = 0, horse_id = 0;
  bool uplevel = false;
  List skin_ids, skin_lvs;
};
}  // namespace s2c
namespace c2s {
struct hero_horse_advance {
  static constexpr MsgId id{10427};
};
struct hero_wings_advance {
  static constexpr MsgId id{10430};
};
}  // namespace c2s
