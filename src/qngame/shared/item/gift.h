#pragma once
#include "core/ask/ask.h"

namespace Ask {
struct chooseFromGift {  // the player takes one of what it holds; false: it is no such gift
  using Answer = bool;
  i64 item_id = 0, item_type = 0;
};
struct useCard {  // a window asks first what the card is to do; false: it is no such card
  using Answer = bool;
  i64 item_type = 0;
};
}  // namespace Ask
