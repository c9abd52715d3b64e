#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

constexpr ModuleType MODULE_TYPE_YABIAO{245};
constexpr DailyCount escortsOfTheDay{MODULE_TYPE_YABIAO};
constexpr i64 ESCORT_CART = 3;  // key: the grade of the cart that is under way

struct CarriageData {
  i64 level;
  std::string_view name;
  i64 consume;  // so many of the day's escorts
  std::span<const i64> prize_types, prize_nums;
  i64 look;
};

/// A cart of goods that the player brings from the town's depot to the escort master.
struct Escort {
  i64 left = 0;              // escorts, today
  Found<CarriageData> cart;  // under way
  explicit Escort(const PlayerFacts& who);
  Can canTake(i64 level) const;
};

namespace c2s {
struct start_escort {
  i64 cart;  // its grade
};
struct return_to_cart {};
struct hand_in_cart {};
}  // namespace c2s
