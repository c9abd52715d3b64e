#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "qngame/contests/Rank/server.h"
#include "qngame/events/ActManager/pages/LevelRace/LevelRace.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
void countPrize(ActDesk desk, const Deal& deal) {
  const LevelRace now(desk.act);
  const auto type = SystemType(desk.act["system_data_type"].number());
  const i64 place = std::ranges::find(now.rows, deal.operation, &Deal::operation) - now.rows.begin() + 1;
  setShared(desk.session, type, place, desk.act.player->shared(type)[place] + 1);
}
const ActServer steps{{"ActTypeQMCJ"}, {.sold = countPrize}};

/// The goal of the whole race: that of the page or, if the page names none, that of its first step.
i64 goalOfRace(const Act& act) {
  const Value& ofPage = act["req_condition_type"];
  return ofPage ? ofPage.number() : LevelRace::goalOf(act, nth(act.table<LevelRace::Tier>("awardConf"), 1));
}
/// The best prize goes to the player who led on the last day, even if others are ahead by the player's next login. This is decided only
/// once for each player; further calls do nothing.
void crownOnce(ActDesk desk) {
  const auto& bestPrize = desk.act.table<Goods>("firstAward");
  constexpr i64 decided = 30;  // a flag beyond those for the prizes of the steps
  const i64 flags = desk.act.keys[LevelRace::Claims];
  const Numbers& numbers = desk.act.player->numbers(desk.act.module);
  if (numbers.claimed(flags, decided)) return;
  desk.set(flags, numbers.withClaimed(flags, decided, desk.act.view));

  const bool hasHall = bool(TransportUtil::is_open_sys({SYS_ACTIVITY}, *desk.act.player));
  if (!hasHall) return;  // the player hasn't even seen the race
  const i64 reached = getTargetTaskPro(*desk.act.player, goalOfRace(desk.act));
  const bool isFarEnough = reached >= desk.act["rank_req_value"].number(0);
  if (!isFarEnough) return;
  const i64 lastDay = desk.act.player->calendar().openDay(desk.act.end - 1);
  const bool hasLed = rankOf(desk.session, desk.act["req_rank_type"].number(), lastDay) == 1;
  if (!hasLed) return;
  desk.give(bestPrize);
  desk.session.send(s2c::server_tip{text("恭喜您夺得%s第一名，榜首大奖已发放", desk.act.title)});
}
const OnDay over{OnDay::Prizes, [](Session& s) {
                   const ServerPlayer player(s);
                   for (auto& act : getActs(player)) {
                     const bool isOver = act.end <= player.now();
                     const bool couldTakePart = s.character.since < act.end;
                     if (steps.serves(act) && isOver && couldTakePart) crownOnce({s, act});
                   }
                 }};
}  // namespace
