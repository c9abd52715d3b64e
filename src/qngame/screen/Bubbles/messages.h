#pragma once
#include "qngame/shared/Hud/messages.h"

namespace Open {
struct VipActive {
  i64 stage = 0;  // 0: the first one with a gift left
};
}  // namespace Open
