/*
 * Answers requests to draw, and starts each day with fresh counts. A request builds one
 * TreasureDraw, picks prizes from it, takes the payment, raises the counts, and then hands out and
 * logs the prizes. Payment and counting share that snapshot, so they agree on the currency even
 * though paying changes what the player owns.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/belongings.h"
#include "localserver/fitted.h"
#include "localserver/rivals.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TreasureDraw/TreasureDraw.h"
#include "qngame/shared/common/setController.h"
#include "qngame/trade/Record/server.h"

namespace {
Can payFor(ActDesk desk, const TreasureDraw& now, i64 kind) {
  if (kind == TreasureDraw::ForGold) return now.isSpent() ? "今日次数已用完" : desk.pay({{{YuanBao, now.goldPrice()}}});
  if (!now.hasDiamondDraw) return "条件不足";
  return now.usesTokens() ? desk.pay({{now.conf->cost_itemtype}}) : desk.pay({{{Diamond, now.diamondPrice()}}});
}
/// One draw in fifty brings one of the best prizes.
Goods drawFrom(const TreasureDraw& now) {
  if (now.special && upTo(50) == 1) {
    // upTo starts at 1, so 1 is taken off to get an index: with three prizes, 1 to 3 become 0 to
    // 2.
    const auto at = size_t(upTo(now.special->itemtypes.size()) - 1);
    return {now.special->itemtypes[at], valueAt(now.special->itemnums, at, 1)};
  }
  auto others = *now.prizes;
  // Special prizes leave the ordinary list, or they could also come up in the other 49 of 50
  // cases.
  std::erase_if(others, [&](auto& prize) { return now.special && std::ranges::count(now.special->itemtypes, prize.itemtype); });
  const auto& prize = oneOf(others);
  return {prize.itemtype, prize.num};
}
/// Puts a prize into the storage, or into the bag if the player has chosen that and the bag has room.
void hand(Session& s, const Item& prize) {
  Belongings own(s);
  const bool wantsBag = moduleValue(s, NEW_SET_MODE_TYPE_1, SET_TYPE_RXQB_CQYS) == 1;
  // Asked anew for each prize: once the bag is full, the rest of the same draw goes into the
  // storage.
  if (wantsBag && own.freeCell())
    own.give(prize.item_type, prize.item_num);
  else
    own.store(PACKAGE_TYPE_TREASURE, prize.item_type, prize.item_num);
}
/// Adds prizes of other players to the log.
void logPrizesOfOthers(ActDesk desk, const TreasureDraw& now, i64 many) {
  for (; many > 0; --many) addToLog(desk.session, RECORD_TYPE_RXQB_DRAW, {drawFrom(now).itemtype, 1}, rivalAt(upTo(rivals)).name);
}
i64 prizesIn(i64 kind) { return kind == TreasureDraw::ForGold ? 1 : 5; }
/// Each further draw of the day costs more, except those for tokens.
void countDraw(ActDesk desk, const TreasureDraw& now, i64 kind) {
  if (kind == TreasureDraw::ForGold) {
    desk.raise(TreasureDraw::GoldToday);
    desk.raise(TreasureDraw::GoldDraws);
  } else {
    // now dates from before the payment, so a draw paid with the last token still counts as one
    // for tokens and leaves the next price in diamonds as it was.
    if (!now.usesTokens()) desk.raise(TreasureDraw::DiamondToday);
    desk.raise(TreasureDraw::DiamondDraws, prizesIn(kind));
  }
}
Can draw(ActDesk desk, i64 kind, const std::string&) {
  const TreasureDraw now(desk.act);
  s2c::rxqb_result result;
  // Picking prizes gives the player nothing yet; if the payment below is refused, they are dropped
  // together with result.
  for (i64 n = 0; n < prizesIn(kind); ++n) {
    const Goods prize = drawFrom(now);
    result.itemtypes.push_back(prize.itemtype);
    result.nums.push_back(now.doubled ? 2 * prize.num : prize.num);
  }
  if (const Can paid = payFor(desk, now, kind); !paid) return paid;
  countDraw(desk, now, kind);
  desk.session.send(result);
  for (auto& prize : awardsFor(desk.session, result.itemtypes, result.nums)) hand(desk.session, prize);
  countHunts(desk.session, prizesIn(kind));
  // the log names only one of the prizes, a rare one if there is any
  const auto rare = std::ranges::find_first_of(result.itemtypes, now.rareItems());
  // rareItems uses the types that the tables name, so the search must come before fittedTo, which
  // can turn a piece into another one for this player.
  const i64 named = rare == result.itemtypes.end() ? result.itemtypes.front() : *rare;
  addToLog(desk.session, RECORD_TYPE_RXQB_DRAW, {fittedTo(desk.session, named, playerOf(desk.session)), 1});
  logPrizesOfOthers(desk, now, upTo(2));
  return {};
}
void beginDay(ActDesk desk) {
  constexpr i64 prizesOverNight = 12;
  logPrizesOfOthers(desk, TreasureDraw(desk.act), prizesOverNight);
  // Prices start again at the first entry of their lists. GoldDraws and DiamondDraws keep their
  // values here.
  for (i64 key : {TreasureDraw::GoldToday, TreasureDraw::DiamondToday}) desk.set(key, 0);
}
const ActServer steps{{"ActSubTypeRXQB"}, {.answers = {{RequestNumber{}, draw}}, .day = beginDay}};
const Answer<c2s::rxqb_draw> asked{[](Session& s, const c2s::rxqb_draw& m) { answerPage(s, "ActSubTypeRXQB", m.utype); }};
}  // namespace
