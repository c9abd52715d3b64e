#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/ConsecutiveRecharge/ConsecutiveRecharge.h"

/// Counts the day for each amount that today's payments have reached together.
static void countDay(ActDesk desk, const Payment& payment) {
  const ConsecutiveRecharge now(desk.act);
  for (size_t type = 0; type < now.types->size(); ++type)
    if (const i64 needs = (*now.types)[type].req_recharge; now.paid >= needs && now.paid - payment.yuan < needs)
      desk.raise(desk.act.keys[ConsecutiveRecharge::Days] + i64(type) + 1);
}
static const ActServer steps{{"ActSubType_2"}, {.paid = countDay}};
