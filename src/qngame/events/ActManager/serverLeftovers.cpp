#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// Items that no act uses any more, with the yuanbao to pay for each. Only acts that have ended since the player's first day count: an act
/// that is still to come has 0 as its end.
std::map<i64, i64> leftoversOf(const std::vector<Act>& acts, double since, double now) {
  std::map<i64, i64> worth;
  for (auto& act : acts)
    if (since < act.end && act.end <= now)
      for (auto& [item, yuanbao] : act.leftovers()) worth[item] = yuanbao;
  for (auto& act : acts)
    if (act.open || act.failed)
      for (auto& [item, yuanbao] : act.leftovers()) worth.erase(item);
  return worth;
}
void payForLeftovers(Session& s) {
  const ServerPlayer player(s);
  Belongings own(s);
  std::string things;
  i64 paid = 0;
  for (auto& [item, yuanbao] : leftoversOf(getActs(player), s.character.since, player.now())) {
    const i64 num = own.count(item);
    if (!num || !own.take(item, num)) continue;
    things += text("%s%s×%s", things.empty() ? "" : "、", getItemName(item), num);
    paid += num * yuanbao;
  }
  if (!paid) return;
  own.give(YuanBao, paid);
  s.send(s2c::server_tip{text("活动已结束，剩余的%s折为%s元宝", things, paid)});
}
const OnDay over{OnDay::Prizes, payForLeftovers};
}  // namespace
