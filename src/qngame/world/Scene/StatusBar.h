#pragma once
#include "core/ui/widget.h"

namespace Open {
struct StatusBar {  // explains the states that somebody on the map is in, beside a widget
  i64 role_id = 0;
  W beside{};
};
}  // namespace Open
