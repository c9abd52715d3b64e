#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/Item.h"

namespace Ask {
struct refinedIcon {  // of a worn piece whose refinement shows; nothing: its own
  using Answer = std::string;
  const Item& item;
};
}  // namespace Ask
