/*
 * Answers the page's two requests, 1 to light a part and 0 to take the prize for the whole
 * picture, and lists a whole picture's untaken prize among the earned ones. Both answers read the
 * state afresh from the act's numbers and refuse before they change anything. Then they write the
 * numbers, send the result and give the goods.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/earned.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Jigsaw/Jigsaw.h"

namespace {
void givePrize(ActDesk desk, i64 part, const Goods& prize) {
  // The result goes first: on it, the page lets the shown gains wait until its frame has stopped.
  desk.session.send(s2c::fest_pt_result{part, {prize.itemtype}, {prize.num}});
  desk.give({{prize}});
}
Can light(ActDesk desk, i64, const std::string&) {
  const Jigsaw now(desk.act);
  if (const Can can = now.canGo(); !can) return can;
  if (now.isWhole()) return "请先领取大奖";
  const Goods& prize = oneOf(now.conf().items2);
  if (const Can paid = desk.pay({{now.conf().cost()}}); !paid) return paid;
  List dark;
  for (i64 part = 1; part <= now.parts; ++part)
    if (!now.isLit(part)) dark.push_back(part);
  const i64 part = oneOf(dark);
  // Parts count from 1, so bit 0 stays clear: with parts 1 and 2 lit, lit is 6, and part 3 makes
  // it 6 | 8 = 14.
  desk.set(desk.act.keys[Jigsaw::Lit], now.lit | i64(1) << part);
  givePrize(desk, part, prize);
  return {};
}
Can finish(ActDesk desk, i64, const std::string&) {
  const Jigsaw now(desk.act);
  if (const Can can = now.canGo(); !can) return can;
  if (!now.isWhole()) return "拼图尚未完成";
  constexpr i64 wholePicture = 0;
  desk.set(desk.act.keys[Jigsaw::Lit], 0);
  desk.set(desk.act.keys[Jigsaw::Current], now.current + 1);
  // The state was read before the two writes, so conf() still means the finished picture, not the
  // next one.
  givePrize(desk, wholePicture, now.conf().prize());
  return {};
}
const ActServer steps{{"ActSubType_95", "FestivalType06"},
                      {.answers = {{i64(1), light}, {i64(0), finish}}, .isDone = [](const Act& act) { return Jigsaw(act).done; }}};
const Earned picture{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  for (auto& act : getActsOpenTo(player))
    if (steps.serves(act))
      if (const Jigsaw now(act); !now.done && now.isWhole()) all.push_back({text("picture %s", act.badge), {now.conf().prize()}});
}};
}  // namespace
