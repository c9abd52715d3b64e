/*
 * Server side of one exchange act: a new stage begins it anew, and a request hands out the deal
 * whose id it names.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/messages.h"

namespace {
const ActServer steps{{"ActSubType_116"}, {.stage = beginAnew}};
const Answer<c2s::exchange_yzsl_prize> exchange{[](Session& s, const c2s::exchange_yzsl_prize& m) { handDeal(s, "ActSubType_116", m.id); }};
}  // namespace
