/*
 * Adds a payment to the sum that the page keeps since its event began, in diamonds or yuan as the
 * page counts; RechargeTiers compares this sum with each tier.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/RechargeTiers/RechargeTiers.h"

static const ActServer steps{{"ActSubType_54", "ActSubType_56", "ActTypeLJCZ", "ActTypeHCBZ", "FestivalType02"},
                             {.paid = [](ActDesk desk, const Payment& m) {
                               const i64 key = desk.act.keys[RechargeTiers::Paid];
                               // without a key, the page counts all payments ever made
                               if (key) desk.raise(key, RechargeTiers::countsDiamonds(desk.act) ? m.worth : m.yuan);
                             }}};
