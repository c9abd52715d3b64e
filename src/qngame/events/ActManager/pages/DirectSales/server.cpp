#include "qngame/events/ActManager/server.h"
#include "localserver/belongings.h"
#include "qngame/events/ActManager/pages/DirectSales/DirectSales.h"

static void deliver(ActDesk desk, const Payment& payment) {
  for (auto& pack : DirectSales(desk.act).packs) {
    if (payment.recharge != desk.act["req_charge"].number() + pack.conf->chargeIndex) continue;
    desk.raise(pack.key);
    for (size_t i = 0; i < pack.conf->item_types.size(); ++i)
      desk.give({{{pack.conf->item_types[i], valueAt(pack.conf->item_nums, i, 1)}}});
  }
}
static const ActServer steps{{"ActSubType_50", "ActSubType_115"}, {.stage = beginAnew, .ordered = deliver}};
