#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"

static void tell(ActDesk desk, const Deal& deal) {
  s2c::gs_pray_prize prize;
  for (auto& [type, num] : deal.goods) prize.itemtypes.push_back(type), prize.nums.push_back(num);
  desk.session.send(prize);
}
static const ActServer steps{{"ActTypeKFQF"}, {.sold = tell}};
