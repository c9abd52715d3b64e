/*
 * Keeps the eggs of each player as stored numbers and decides what comes out of them. Requests
 * from the page go to smash() or bringNewEggs(), payments raise the number from which LuckyEggs
 * derives the strokes, and breakNext() plays without a request. Both ways of playing go through
 * breakEgg(), which checks the egg and the strokes before it changes anything.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/LuckyEggs/LuckyEggs.h"

namespace {
void setEgg(ActDesk desk, i64 egg, const Goods& prize) {
  desk.set(desk.act.keys[LuckyEggs::Types] + egg, prize.itemtype);
  desk.set(desk.act.keys[LuckyEggs::Nums] + egg, prize.num);
}
Can breakEgg(ActDesk desk, i64 egg) {
  const LuckyEggs now(desk.act);
  // The range is checked first, since nth() counts from 1 and needs an egg that exists.
  if (egg < 1 || egg > now.size || now.isBroken(nth(now.eggs, egg))) return "金蛋已经砸开了";
  if (!now.smashes) return "砸蛋次数不足";
  const bool isLucky = upTo(10) == 1;
  const Goods prize =
      oneOf(isLucky ? desk.act.table<Goods>("best_award_conf") : literal<std::vector<Goods>>(desk.act.supply("award_conf")));
  desk.raise(desk.act.keys[LuckyEggs::Smashed]);
  setEgg(desk, egg, prize);
  desk.give({{prize}});
  return {};
}
/// The page comes in the third week of a new server, and in the first one after a merge.
ItemSource sourceOf(const Act& act) {
  return act.player->calendar().mergeCount ? ITEM_GET_MERGR_1_WEEK_5_EGG : ITEM_GET_THIRD_WEEK_LUCKY_EGG_PRIZE;
}
Can smash(ActDesk desk, i64 egg, const std::string&) {
  if (const Can broken = breakEgg(desk, egg); !broken) return broken;
  // breakEgg() returns no prize, so it is read back from the numbers just stored for this egg.
  // That works because an egg keeps its prize until new eggs come.
  const Goods prize = nth(LuckyEggs(desk.act).eggs, egg);
  if (std::ranges::count(desk.act.table<Goods>("best_award_conf"), prize))
    desk.session.send(s2c::open_jp_result{sourceOf(desk.act), {prize.itemtype}, {prize.num}});
  return {};
}
Can bringNewEggs(ActDesk desk, i64 = {}, const std::string& = {}) {
  if (LuckyEggs(desk.act).broken() < LuckyEggs::size) return "还有金蛋没有砸开";
  for (i64 egg = 1; egg <= LuckyEggs::size; ++egg) setEgg(desk, egg, {});
  return {};
}
Can breakNext(ActDesk desk) {
  const bool allBroken = LuckyEggs(desk.act).broken() == LuckyEggs::size;
  if (allBroken) std::ignore = bringNewEggs(desk);  // only refused while an egg is whole
  const auto eggs = LuckyEggs(desk.act).eggs;
  // The distance counts from 0 but eggs count from 1: if eggs 1 and 2 are broken, the distance is
  // 2 and egg 3 is next.
  return breakEgg(desk, std::ranges::find_if_not(eggs, LuckyEggs::isBroken) - eggs.begin() + 1);
}
const ActServer steps{{"ActSubType_20"},
                      {.answers = {{newEggs, bringNewEggs}, {RequestNumber{}, smash}},
                       .paid = [](ActDesk desk, const Payment& payment) { desk.raise(desk.act.keys[LuckyEggs::Paid], payment.worth); },
                       .play = breakNext}};
}  // namespace
