/*
 * Answers the requests of three pages: wishes, fortune sticks and the beast hunt. Each handler
 * builds the page's own struct from the act, so prices follow the same rules as on the page. It
 * picks the prizes, takes the payment, and only then saves the new count, sends the result and
 * gives the goods. The ActServer constants tie the handlers to views and operations; for wishes
 * and sticks, their day hook also logs six prizes of rivals.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/rivals.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/messages.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/trade/Record/server.h"

namespace {
const DrawPrize& drawFrom(const Act& act) {
  const auto& pool = literal<std::vector<DrawPrize>>((*act.conf)[act.stage]);
  return oneOf(pool);
}
bool isGrandPrize(const DrawPrize& prize) { return prize.sure.value_or(false); }
/// What a log entry holds, as s2c::record_info explains. won: the prize as its winner gets it.
List logDataOf(const Goods& won, const DrawPrize& prize) { return {won.itemtype, won.num, 0, isGrandPrize(prize)}; }
/// Adds some prizes of other players to the log.
void addOthers(ActDesk desk, RecordType log) {
  constexpr int others = 6;
  for (int n = 0; n < others; ++n) {
    const DrawPrize& prize = drawFrom(desk.act);
    addToLog(desk.session, log, logDataOf({prize.itemtype, prize.num}, prize), rivalAt(upTo(rivals)).name);
  }
}

Can wish(ActDesk desk, i64, const std::string&) {
  const Wishes now(desk.act);
  const DrawPrize& prize = drawFrom(desk.act);
  // A failed payment returns before anything is saved, sent or logged, so the prize picked above
  // is simply dropped.
  if (const Can paid = desk.pay({{{now.item, now.price}}}); !paid) return paid;
  desk.set(Wishes::Made, now.made + 1);
  const Goods goods{prize.itemtype, prize.num};
  desk.session.send(s2c::fest_pt_result{isGrandPrize(prize) ? Wishes::Great : Wishes::Ordinary, {prize.itemtype}, {prize.num}});
  addToLog(desk.session, RECORD_TYPE_FESTIVAL, logDataOf(wonBy(desk.session, goods), prize));
  desk.give({{goods}});
  return {};
}
const ActServer wishes{{"FestivalType13"},
                       {.answers = {{i64(0), wish}}, .day = [](ActDesk desk) { addOthers(desk, RECORD_TYPE_FESTIVAL); }}};

/// The grade of a fortune stick, from 1 to 3.
i64 gradeOf(const DrawPrize& prize) {
  // Tested first, so a prize with both marks has grade 3.
  if (isGrandPrize(prize)) return 3;
  return prize.double_.value_or(false) ? 2 : 1;
}
Can drawSticks(ActDesk desk, i64 times, const std::string&) {
  const FortuneSticks now(desk.act);
  s2c::fest_qq_result result;
  for (i64 n = 0; n < times; ++n) {
    const DrawPrize& prize = drawFrom(desk.act);
    result.types.push_back(gradeOf(prize));
    result.itemtypes.push_back(prize.itemtype);
    result.nums.push_back(prize.num);
  }
  // now still holds the count from before this draw, so the sticks are priced by their own
  // numbers, as on the page.
  if (const Can paid = desk.pay({{{now.item, now.priceOf(times)}}}); !paid) return paid;
  const auto prizes = goodsIn(result.itemtypes, result.nums);
  for (auto& prize : prizes) {
    // The log gets the prize as wonBy returns it for this player, while give below receives it as
    // drawn.
    const Goods won = wonBy(desk.session, prize);
    addToLog(desk.session, RECORD_TYPE_FESTIVAL_1, {won.itemtype, won.num});
  }
  desk.set(FortuneSticks::Drawn, now.drawn + times);
  desk.session.send(result);
  desk.give(prizes);
  return {};
}
const ActServer sticks{{"FestivalType14"},
                       {.answers = {{FortuneSticks::one, drawSticks}, {FortuneSticks::five, drawSticks}},
                        .day = [](ActDesk desk) { addOthers(desk, RECORD_TYPE_FESTIVAL_1); }}};

Can driveOff(ActDesk desk, i64 operation, const std::string&) {
  const BeastHunt now(desk.act);
  // Operation 100 still means a hundred drives; 101 asks for the first prize.
  const bool asksForPrize = operation > now.prizesFrom;
  if (asksForPrize) return desk.hand(operation);
  const i64 times = operation;
  // The counts lie between 1 and 100, so this also turns away zero and negative numbers.
  if (std::ranges::find(*now.counts, times) == now.counts->end()) return "不能驱逐这么多次";
  s2c::fest_pt_result result{times, {}, {}};
  for (i64 n = 0; n < times; ++n) {
    // Rolled anew for each drive, so one request can bring prizes from both pools.
    const bool great = upTo(50) == 1;
    const auto& pool = great ? now.conf->best_prize : now.conf->prize_preview;
    const Goods& prize = oneOf(pool);
    result.itemtypes.push_back(prize.itemtype);
    result.nums.push_back(prize.num);
  }
  if (const Can paid = desk.pay({{{now.item, now.priceOf(times)}}}); !paid) return paid;
  desk.set(BeastHunt::Drives, now.drives + times);
  desk.session.send(result);
  desk.give(goodsIn(result.itemtypes, result.nums));
  return {};
}
const ActServer beast{{"FestivalType18"}, {.answers = {{RequestNumber{}, driveOff}}}};
}  // namespace
