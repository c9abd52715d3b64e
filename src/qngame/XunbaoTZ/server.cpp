/*
 * Pays out the prizes of investment plans and of hunt gifts. A request must name an entry whose
 * claim is Ready; it is marked as taken and then given, and anything else is refused with a
 * message.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/XunbaoTZ/Investments.h"

namespace {
void give(Session& s, const std::vector<Goods>& goods) {
  for (auto& g : goods) Belongings(s).give(getMainPlayerEquip(g.itemtype, playerOf(s)), g.num);
}
// Sets bit n and keeps the others: 4 with n = 1 becomes 6.
void mark(Session& s, ModuleType module, i64 key, i64 n) { setModule(s, module, key, moduleValue(s, module, key) | i64(1) << n); }

const Answer<c2s::take_investment_prize> rebate{[](Session& s, const c2s::take_investment_prize& m) {
  const ServerPlayer player(s);
  // The day is checked against the list before it serves as an index. Each plan has a number of
  // its own for the days taken: day 2 of plan 3 is bit 2 under key 103.
  for (auto& plan : Investments(player).plans)
    if (plan.conf->id == m.plan && m.day >= 1 && m.day <= i64(plan.days.size()) && plan.days[size_t(m.day - 1)] == Claim::Ready) {
      mark(s, MODULE_TYPE_INVESTMENT, 100 + m.plan, m.day);
      return give(s, plan.conf->list[size_t(m.day - 1)]);
    }
  s.refuse("当前没有奖励可领取");
}};
const Answer<c2s::take_hunt_treasure_gift> gift{[](Session& s, const c2s::take_hunt_treasure_gift& m) {
  const ServerPlayer player(s);
  for (auto& gift : HuntGifts(player).gifts)
    if (gift.conf->id == m.id && gift.claim == Claim::Ready) {
      mark(s, MODULE_TYPE_XBXT_DATA, HUNT_GIFTS_TAKEN, m.id);
      return give(s, gift.conf->award);
    }
  s.refuse("寻宝次数不足");
}};
}  // namespace
