#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/ConsecutiveRecharge/ConsecutiveRecharge.h"

/// If this payment makes the sum of the day reach an amount, the player has one more day for that amount.
static void countDay(ActDesk desk, const Payment& payment) {
  const ConsecutiveRecharge now(desk.act);
  const i64 paidBefore = now.paid - payment.yuan;
  for (size_t type = 0; type < now.types->size(); ++type) {
    const auto needs = (*now.types)[type].req_recharge;
    if (needs && paidBefore < *needs && now.paid >= *needs) desk.raise(desk.act.keys[ConsecutiveRecharge::Days] + i64(type) + 1);
  }
}
static const ActServer steps{{"ActSubType_2"}, {.paid = countDay}};
