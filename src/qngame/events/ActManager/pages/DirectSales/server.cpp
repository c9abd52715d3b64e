#include "qngame/events/ActManager/server.h"
#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/pages/DirectSales/DirectSales.h"

/// The packs are those of the day on which he ordered: the next one sells others.
static void deliver(ActDesk desk, const Payment& payment) {
  const ServerPlayerAt then(desk.session, payment.ordered);
  const auto acts = getActs(then);
  const auto sold = std::ranges::find_if(acts, [&](auto& act) { return act.open && act.badge == desk.act.badge; });
  const Act& act = sold == acts.end() ? desk.act : *sold;
  for (auto& pack : DirectSales(act).packs) {
    if (payment.recharge != act["req_charge"].number() + pack.conf->chargeIndex) continue;
    desk.raise(pack.key);
    for (size_t i = 0; i < pack.conf->item_types.size(); ++i)
      desk.give({{{pack.conf->item_types[i], valueAt(pack.conf->item_nums, i, 1)}}});
  }
}
static const ActServer steps{{"ActSubType_50", "ActSubType_115"}, {.stage = beginAnew, .paid = deliver, .deliversLate = true}};
