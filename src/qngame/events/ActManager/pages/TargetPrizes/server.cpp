#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"

namespace {
void countPrize(ActDesk desk, const Deal& deal) {
  const TargetPrizes now(desk.act);
  const auto row = std::ranges::find(now.rows, deal.operation, &Deal::operation);
  const auto counts = SystemType(desk.act.keys[TargetPrizes::Counts]);
  setShared(desk.session, counts, row->counted, desk.act.player->shared(counts)[row->counted] + 1);
}
const ActServer steps{{"ActTypeQMTZ", "ActSubType_105"}, {.sold = countPrize}};

/// Two pages send this message: groups below 11 are chapters, higher ones are days of the challenge.
const Answer<c2s::take_target_prize> take{[](Session& s, const c2s::take_target_prize& m) {
  constexpr i64 firstDay = 11;
  handDeal(s, m.group < firstDay ? "TuLongZhiZunAct" : "ActTypeQMTZ", m.group * TargetPrizes::perGroup + m.target);
}};
}  // namespace
