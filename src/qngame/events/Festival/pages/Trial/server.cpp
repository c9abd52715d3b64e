/*
 * Runs the trial: enter() checks whether the player may fight, opens the dungeon and charges for
 * it, and a win brings one prize drawn from the table.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "qngame/events/Festival/pages/Trial/FestivalTrial.h"

namespace {
constexpr i64 beast = 4360501, valley = 413;  // the monster to fight, and where

Can enter(ActDesk desk, i64, const std::string&) {
  const FestivalTrial now(desk.act);
  if (const Can can = now.canEnter(); !can) return can;
  const Can begun =
      enterDungeon(desk.session, {.map = valley,
                                  .foes = {{.monster = beast, .odds = fairOdds}},
                                  .seconds = 180,
                                  .toLoot = timeToLoot,
                                  .ended = [gains = desk.act.table<Goods>("reward_list")](Session& session, const DungeonEnd& end) {
                                    leadBack(session, end);
                                    if (end.won) giveGoods(session, std::array{oneOf(gains)});
                                  }});
  const bool hasOrdinaryTrial = desk.act.number(FestivalTrial::Left) != 0;
  // Charged only once the fight has begun, so a refused entry costs nothing. Ordinary trials go
  // first: with Left at 0 and MembersLeft at 1, the latter pays.
  if (begun && !now.free) payEntry(desk.session, desk.act.module, hasOrdinaryTrial ? FestivalTrial::Left : FestivalTrial::MembersLeft);
  return begun;
}
void beginDay(ActDesk desk) {
  // Set, not raised, so unused trials don't pile up from day to day.
  desk.set(FestivalTrial::Left, 2);
  desk.set(FestivalTrial::MembersLeft, vipOf(desk.session) ? 1 : 0);
}
void allowFreeTrials(ActDesk desk, const Payment&) {
  constexpr double halfAnHour = 1800;
  // Counts from now and doesn't add up: payments at 10:00 and 10:20 make trials free until 10:50.
  desk.set(FestivalTrial::FreeUntil, i64(desk.act.player->now() + halfAnHour));
}
const ActServer steps{{"FestivalType17"}, {.answers = {{i64(0), enter}}, .day = beginDay, .paid = allowFreeTrials}};
}  // namespace
