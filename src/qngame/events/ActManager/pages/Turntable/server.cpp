/*
 * Turns a wheel on request: takes tickets or points, gives the prize and stores the slot, which
 * tells the page where the hand must stop.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Turntable/Turntable.h"

namespace {
Can spin(ActDesk desk, i64 n, const std::string&) {
  const Turntable now(desk.act);
  if (!hasPlace(now.wheels, n)) return "没有这个转盘";
  const auto& wheel = nth(now.wheels, n);
  if (const Can can = wheel.canSpin(); !can) return can;
  const i64 slot = upTo(wheel.conf->itemtypes.size());
  if (wheel.conf->req_item_type) {
    if (const Can paid = desk.pay({{{wheel.conf->req_item_type->item_type, wheel.need}}}); !paid) return paid;
  } else {
    desk.raise(desk.act.keys[Turntable::Score], -wheel.need);
  }
  // Slots count from 1, the lists from 0.
  const size_t at = size_t(slot - 1);
  desk.give({{{wheel.conf->itemtypes[at], valueAt(wheel.conf->itemnums, at, 1)}}});
  setModule(desk.session, MODULE_TYPE_MERGE_SRV_PER_DAY, Turntable::slotToday, slot);
  return {};
}
/// Payments bring a point for every 200 diamonds, even if these come from several small payments.
void earn(ActDesk desk, const Payment& payment) {
  constexpr i64 each = 200;
  const i64 paid = desk.act.player->paid(DEPOSIT_DIAMONDS);
  // Counts the multiples of 200 that this payment crosses: 450 in all with 100 new gives 450/200 -
  // 350/200 = 2 - 1 = 1.
  desk.raise(desk.act.keys[Turntable::Score], paid / each - (paid - payment.worth) / each);
}
// Repeated until refused when the page is lost, so leftover points still bring prizes.
Can spinForPoints(ActDesk desk) { return spin(desk, 1, {}); }
const ActServer steps{{"ActSubType_24"}, {.answers = {{RequestNumber{}, spin}}, .paid = earn, .play = spinForPoints}};
}  // namespace
