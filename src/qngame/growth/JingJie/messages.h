#pragma once
#include "core/net/message.h"

namespace c2s {
struct up_jing_jie_level {};
struct hero_up_jing_jie_level {};
}  // namespace c2s

namespace Open {
struct JingJiePreview {
  int showType = 1;  // 1: the player's realm, 2: the hero's
};
}  // namespace Open
