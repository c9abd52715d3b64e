#include "qngame/events/ActManager/server.h"
#include "localserver/rivals.h"
#include "qngame/events/Festival/pages/RedPackets/RedPackets.h"
#include "qngame/trade/Record/server.h"

namespace {
RecordType openingsOf(const RedPackets::Packet& packet) { return RecordType(RECORD_TYPE_FESTIVAL_RED_PACKAGE_1 + packet.place - 1); }
/// Adds openings by other players to a packet's log. Each packet always gets the same ones, so the log can be filled again each day.
void openForOthers(ActDesk desk, const RedPackets::Packet& packet, i64 count) {
  const i64 first = Time::dayNumber(desk.act.begin) + count * packet.place;
  for (i64 n = first; n < first + count; ++n) {
    const i64 percent = 50 + 7 * n % 50;  // from 50 to 99, in a mixed order
    addToLog(desk.session, openingsOf(packet), {Diamond, packet.conf->item_value * percent / 100}, rivalAt(n % rivals + 1).name);
  }
}
Can openPacket(ActDesk desk, i64 place, const std::string&) {
  const RedPackets now(desk.act);
  if (!hasPlace(now.packets, place)) return "没有这个红包";
  const auto& packet = nth(now.packets, place);
  if (const Can can = packet.canOpen(); !can) return can;
  openForOthers(desk, packet, 4);  // the log shows five openings: four by others, and the player's own
  const i64 half = packet.conf->item_value / 2;
  const i64 sum = half + upTo(size_t(std::max<i64>(1, half)));
  desk.set(place, sum);
  desk.give({{{Diamond, sum}}});
  addToLog(desk.session, openingsOf(packet), {Diamond, sum});
  return {};
}
/// Empties the logs of packets that this player hasn't opened, as they may be from an earlier festival. If a packet's day is over, its log
/// then gets openings by other players.
void beginDay(ActDesk desk) {
  constexpr i64 others = 5;
  for (auto& packet : RedPackets(desk.act).packets) {
    if (packet.sum) continue;
    forgetLog(desk.session, openingsOf(packet));
    const bool isMissed = packet.conf->day < desk.act.day();  // at midnight itself, daysLeft still belongs to the day before
    if (isMissed) openForOthers(desk, packet, others);
  }
}
const ActServer steps{{"FestivalType16"}, {.answers = {{RequestNumber{}, openPacket}}, .day = beginDay}};
}  // namespace
