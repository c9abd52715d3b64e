#pragma once
#include "qngame/shared/item/Item.h"

namespace Open {
/// Items just won. The popup that is open already shows these instead, or takes them in.
struct xunBaoAwardResult {
  std::vector<Item> awards{};
  std::string value1{};  // rich text below them
  std::string title = "yctg_txt1.png";
  int new_line_num = 0;   // items to a line; 0: all on one
  bool inserts = false;   // joins what is listed, and the bag tells of all of it when the popup closes
  bool treasure = false;  // of a dig: offers the next map
};
}  // namespace Open

namespace c2s {
struct open_treasure_map {
  i64 item_type;
  bool goes_on;  // without a way to the place of another map
};
}  // namespace c2s
