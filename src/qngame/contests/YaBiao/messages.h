#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_YABIAO{245};
constexpr i64 ESCORT_CART = 3;  // key: the grade of the cart that is under way

namespace ChatViewTips {
constexpr HudIcon escort{34};
}  // namespace ChatViewTips

namespace c2s {
struct start_escort {
  i64 cart;  // the grade of the cart
};
struct return_to_cart {};
struct hand_in_cart {};
}  // namespace c2s
