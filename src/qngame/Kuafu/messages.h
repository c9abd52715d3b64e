#pragma once
#include "core/net/message.h"

namespace s2c {
struct kuafu_camps {  // which server fights for which camp
  List servers, camps;
};
}  // namespace s2c
namespace c2s {
struct enter_kuafu_camp_map {};
struct enter_kuafu_dragon_map {};
}  // namespace c2s
