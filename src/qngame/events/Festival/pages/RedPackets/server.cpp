#include "qngame/events/ActManager/server.h"
#include "localserver/rivals.h"
#include "qngame/events/Festival/pages/RedPackets/RedPackets.h"
#include "qngame/trade/Record/server.h"

namespace {
RecordType openingsOf(const RedPackets::Packet& packet) { return RecordType(RECORD_TYPE_FESTIVAL_RED_PACKAGE_1 + packet.place - 1); }
i64 draw(const RedPackets::Packet& packet) {
  const i64 full = packet.conf->item_value;
  return full / 2 + upTo(size_t(std::max<i64>(1, full / 2)));
}
Can openPacket(ActDesk desk, i64 place, const std::string&) {
  const RedPackets now(desk.act);
  if (!hasPlace(now.packets, place)) return "没有这个红包";
  const auto& packet = nth(now.packets, place);
  if (packet.sum) return "已经领取过了";
  if (!packet.isToday()) return packet.daysLeft > 0 ? text("%s天后可领取", packet.daysLeft) : "红包已过期";
  const auto log = openingsOf(packet);
  constexpr int others = 4;
  for (int n = 0; n < others; ++n) addToLog(desk.session, log, {Diamond, draw(packet)}, rivalAt(upTo(rivals)).name);
  const i64 sum = draw(packet);
  desk.set(place, sum);
  desk.give({{{Diamond, sum}}});
  addToLog(desk.session, log, {Diamond, sum});
  return {};
}
/// The log of a closed packet is that of an earlier festival. What the player has missed others have opened, each day the same ones.
void beginDay(ActDesk desk) {
  constexpr i64 others = 5;
  for (auto& packet : RedPackets(desk.act).packets) {
    if (packet.sum) continue;
    forgetLog(desk.session, openingsOf(packet));
    for (i64 n = 1; n <= others && packet.daysLeft < 0; ++n) {
      const i64 percent = 50 + 7 * n;
      addToLog(desk.session, openingsOf(packet), {Diamond, packet.conf->item_value * percent / 100},
               rivalAt(packet.place * others + n).name);
    }
  }
}
const ActServer steps{{"FestivalType16"}, {.answers = {{"type", openPacket}}, .day = beginDay}};
}  // namespace
