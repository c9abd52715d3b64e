#pragma once
#include "core/ask/ask.h"

namespace Ask {
/// Of windows whose pages come and go.
struct isPageClosed {
  using Answer = bool;
  i64 system = 0, page = 0;
};
}  // namespace Ask
