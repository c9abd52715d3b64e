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
/// Of a closed packet the log tells who opened that of an earlier festival.
void forgetFormer(ActDesk desk) {
  for (auto& packet : RedPackets(desk.act).packets)
    if (!packet.sum) forgetLog(desk.session, openingsOf(packet));
}
const ActServer steps{{"FestivalType16"}, {.answers = {{"type", openPacket}}, .day = forgetFormer}};
}  // namespace
