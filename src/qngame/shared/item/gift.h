#pragma once
#include "core/ask/ask.h"

namespace Ask {
struct chooseFromGift {  // opens a window where the player chooses one of the things in a gift; false: the item is no such gift
  using Answer = bool;
  i64 item_id = 0, item_type = 0;
};
/// Whether an item leads to the festivals' window, but isn't among the items of a festival that is open: then the item itself is used.
struct isAfterItsFestival {
  using Answer = bool;
  i64 item_type = 0;
  std::string_view use_jump{};  // the command to which the item leads
};
struct useCard {  // opens a window that asks what the card is to do; false: the item is no such card
  using Answer = bool;
  i64 item_type = 0;
};
}  // namespace Ask
