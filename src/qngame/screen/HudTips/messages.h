#pragma once
#include "core/net/message.h"

namespace s2c {
struct rumor {  // news for everybody: the id of a row in RumorConfig, and the values for its text
  i64 id;
  std::vector<Written> values;
};
}  // namespace s2c
