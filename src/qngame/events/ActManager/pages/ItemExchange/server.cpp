#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/ItemExchange/ItemExchange.h"

/// One monster in five leaves something that can be handed in.
static void drop(ActDesk desk, i64) {
  const ItemExchange now(desk.act);
  if (upTo(5) == 1) desk.give({{{oneOf(now.rows).conf->cost_itemtype, 1}}});
}
static const ActServer steps{{"ActSubType_111"}, {.killed = drop}};
