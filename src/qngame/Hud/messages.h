#pragma once
#include "core/run/ask.h"

class Widget;
namespace Ask {
/// The button of a system on the main screen, for guides and for what flies there; nothing while it does not show.
struct getBtnNodeById {
  using Answer = Widget*;
  i64 system = 0;
};
}  // namespace Ask
