/*
 * Hands over the ware whose number the buy message names, and runs beginAnew as the act's stage
 * step.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/gameserver.h"
#include "qngame/events/ActManager/messages.h"

static const ActServer steps{{"ActSubType_52"}, {.stage = beginAnew}};
static const Answer<c2s::buy_limited_time_sale_item> buy{
    [](Session& s, const c2s::buy_limited_time_sale_item& m) { handDeal(s, "ActSubType_52", m.ware); }};
