/*
 * Gives a token for a kill that counts, empties the page's stored numbers when a new stage begins,
 * and passes purchases on to handDeal().
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TrialExchange/TrialExchange.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// Bosses and elites drop a token each.
void leaveToken(ActDesk desk, i64 monster) {
  // A monster without a row, or with type 0, leaves nothing.
  if (const auto row = getMonster(monster); row && row->type) desk.give({{{TrialExchange(desk.act).stage->itemtype, 1}}});
}
const ActServer steps{{"ActSubType_116"}, {.stage = beginAnew, .killed = leaveToken}};
const Answer<c2s::exchange_yzsl_prize> exchange{[](Session& s, const c2s::exchange_yzsl_prize& m) { handDeal(s, "ActSubType_116", m.id); }};
}  // namespace
