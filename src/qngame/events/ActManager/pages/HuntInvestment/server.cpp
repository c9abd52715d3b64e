/*
 * Stores the date when a payment is handled, and leaves it alone at later payments, since rebate
 * days count from it.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/HuntInvestment/HuntInvestment.h"

static void invest(ActDesk desk, const Payment&) {
  if (!HuntInvestment(desk.act).boughtOn) desk.set(desk.act.keys[HuntInvestment::Bought], Time::yyyymmdd(desk.act.player->now()));
}
static const ActServer steps{{"ActSubType_22"}, {.usualPayment = HuntInvestment::usualPayment, .ordered = invest}};
