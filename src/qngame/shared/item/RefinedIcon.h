#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/Item.h"

namespace Ask {
struct refinedIcon {  // the icon of a worn piece, if it has changed by refinement; otherwise ""
  using Answer = std::string;
  const Item& item;
};
}  // namespace Ask
