#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/ConsecutiveRecharge/ConsecutiveRecharge.h"

/// Counts today for each amount that all payments of the day together have just reached.
static void countDay(ActDesk desk, const Payment& payment) {
  const ConsecutiveRecharge now(desk.act);
  const i64 paidBefore = now.paid - payment.yuan;
  for (size_t type = 0; type < now.types->size(); ++type) {
    const i64 needs = (*now.types)[type].req_recharge;
    if (paidBefore < needs && now.paid >= needs) desk.raise(desk.act.keys[ConsecutiveRecharge::Days] + i64(type) + 1);
  }
}
static const ActServer steps{{"ActSubType_2"}, {.paid = countDay}};
