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
  i64 flag;  // a MeridianResult
  i64 bless;
};
}  // namespace s2c
/// FailedAndPaid: the channel hasn't risen, and this failure has filled the blessing, which was paid out in coins.
enum class MeridianResult : i64 { Failed, Risen, FailedAndPaid };
namespace c2s {
struct up_meridians_level {
  i64 tier, type;
};
}  // namespace c2s
