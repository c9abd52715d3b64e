#pragma once
#include "core/ask/ask.h"

namespace Ask {
struct chooseFromGift {  // lets the player choose one of the things that a gift holds; false: it is no such gift
  using Answer = bool;
  i64 item_id = 0, item_type = 0;
};
struct useCard {  // opens a window that asks what the card is to do; false: it is no such card
  using Answer = bool;
  i64 item_type = 0;
};
}  // namespace Ask
