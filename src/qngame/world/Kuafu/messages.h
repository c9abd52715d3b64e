#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"

namespace s2c {
struct kuafu_camps {  // the camp of each server
  List servers, camps;
};
}  // namespace s2c
namespace c2s {
struct enter_kuafu_camp_map {};
struct enter_kuafu_dragon_map {};
}  // namespace c2s

namespace Ask {
struct getCamp {  // the camp of a server in the cross-server war, 101 to 103
  using Answer = i64;
  i64 server = 0;
};
struct enterKuaFuCampMap {  // false if there is no way to the map now
  using Answer = bool;
};
struct enterKuaFuDragonMap {
  using Answer = bool;
};
}  // namespace Ask
