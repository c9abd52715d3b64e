#include "qngame/events/ActManager/server.h"
#include "qngame/events/Festival/pages/RedPackets/RedPackets.h"
#include "qngame/trade/Record/server.h"

static Can openPacket(ActDesk desk, i64 place, const std::string&) {
  const RedPackets now(desk.act);
  if (place < 1 || place > std::ssize(now.packets)) return "没有这个红包";
  const auto& packet = now.packets[size_t(place - 1)];
  if (packet.sum) return "已经领取过了";
  if (!packet.isToday()) return packet.daysLeft > 0 ? text("%s天后可领取", packet.daysLeft) : "红包已过期";
  const i64 full = packet.conf->item_value, sum = full / 2 + upTo(size_t(std::max<i64>(1, full / 2)));
  desk.set(place, sum);
  desk.give({{{Diamond, sum}}});
  addToLog(desk.session, RecordType(RECORD_TYPE_FESTIVAL_RED_PACKAGE_1 + place - 1), {Diamond, sum});
  return {};
}
static const ActServer steps{{"FestivalType16"}, {.answers = {{"type", openPacket}}}};
