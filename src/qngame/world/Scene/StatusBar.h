#pragma once
#include "core/ui/widget.h"

namespace Open {
struct StatusBar {  // explains the statuses of somebody on the map, beside a widget
  i64 role_id = 0;
  W beside{};
};
}  // namespace Open
