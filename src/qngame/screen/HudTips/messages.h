#pragma once
#include "core/net/message.h"

namespace s2c {
struct rumor {  // what everybody hears of: a row of RumorConfig, and what stands for its places
  i64 id;
  std::vector<Written> values;
};
}  // namespace s2c
