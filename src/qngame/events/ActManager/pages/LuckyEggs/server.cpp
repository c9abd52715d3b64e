#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/LuckyEggs/LuckyEggs.h"

namespace {
void setEgg(ActDesk desk, i64 egg, const Goods& prize) {
  desk.set(desk.act.keys[LuckyEggs::Types] + egg, prize.itemtype);
  desk.set(desk.act.keys[LuckyEggs::Nums] + egg, prize.num);
}
Can smash(ActDesk desk, i64 egg, const std::string&) {
  const LuckyEggs now(desk.act);
  if (egg < 1 || egg > now.size || now.isBroken(nth(now.eggs, egg))) return "金蛋已经砸开了";
  if (!now.smashes) return "砸蛋次数不足";
  const bool best = upTo(10) == 1;
  const auto& prizes = desk.act.table<Goods>(best ? "best_award_conf" : "award_conf");
  const Goods prize = oneOf(prizes);
  desk.raise(desk.act.keys[LuckyEggs::Smashed]);
  setEgg(desk, egg, prize);
  desk.give({{prize}});
  if (best) desk.session.send(s2c::open_jp_result{ITEM_GET_THIRD_WEEK_LUCKY_EGG_PRIZE, {prize.itemtype}, {prize.num}});
  return {};
}
Can bringNewEggs(ActDesk desk, i64, const std::string&) {
  if (LuckyEggs(desk.act).broken() < LuckyEggs::size) return "还有金蛋没有砸开";
  for (i64 egg = 1; egg <= LuckyEggs::size; ++egg) setEgg(desk, egg, {});
  return {};
}
const ActServer steps{{"ActSubType_20"},
                      {.answers = {{"reset_module_id", bringNewEggs}, {"new_index", smash}},
                       .paid = [](ActDesk desk, const Payment& payment) { desk.raise(desk.act.keys[LuckyEggs::Paid], payment.worth); }}};
}  // namespace
