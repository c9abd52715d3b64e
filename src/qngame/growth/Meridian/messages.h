#pragma once
#include "core/net/message.h"

namespace s2c {
struct meridians_all_level_info {  // a channel's order is its tier * 100 + its type
  static constexpr MsgId id{348};
  List orders, levels;
  i64 bless = 0;
};
struct meridians_up_level_info {
  static constexpr MsgId id{349};
  i64 order, level;
};
struct meridians_suit_info {
  static constexpr MsgId id{350};
  i64 level = 0;
};
struct meridians_up_result {
  static constexpr MsgId id{10202};
  i64 flag, bless;  // flag: 0 failed, 1 risen, 2 failed and paid the full blessing out in coins
};
}  // namespace s2c
namespace c2s {
struct up_meridians_level {
  i64 tier, type;
};
}  // namespace c2s
