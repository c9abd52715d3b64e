/*
 * Hands over a pack when its recharge has been paid. The payment names only a recharge number, so
 * the pack is found by the sum of the act's req_charge and its chargeIndex: 500 and 3 would match
 * recharge 503.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/belongings.h"
#include "qngame/events/ActManager/pages/DirectSales/DirectSales.h"

static void deliver(ActDesk desk, const Payment& payment) {
  for (auto& pack : DirectSales(desk.act).packs) {
    if (payment.recharge != desk.act["req_charge"].number() + pack.conf->chargeIndex) continue;
    desk.raise(pack.key);
    desk.give(goodsIn(pack.conf->item_types, pack.conf->item_nums));
  }
}
static const ActServer steps{{"ActSubType_50", "ActSubType_115"}, {.stage = beginAnew, .ordered = deliver}};
