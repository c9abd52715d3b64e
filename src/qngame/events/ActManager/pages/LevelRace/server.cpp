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

/// The best prize goes to the player who led on the last day, even if others are ahead by the player's next login.
void crown(ActDesk desk) {
  constexpr i64 crowned = 30;  // the flag for this prize, beyond those for the steps
  constexpr i64 noOperation = 0;
  constexpr bool isDue = true;  // whether the player has won it is checked below
  const Deal great = desk.act.prize(noOperation, isDue, desk.act.table<Goods>("firstAward"), desk.act.keys[LevelRace::Claims], crowned);
  if (!isReady(great)) return;
  desk.set(great.key, great.value);  // decided now, even if the player hasn't won it
  const i64 have = getTargetTaskPro(*desk.act.player, desk.act["req_condition_type"].number());
  const i64 lastDay = desk.act.player->calendar().openDay(desk.act.end - 1);
  if (have < desk.act["rank_req_value"].number(0)) return;
  const bool hasLed = rankOf(desk.session, desk.act["req_rank_type"].number(), lastDay) == 1;
  if (!hasLed) return;
  desk.give(great.goods);
  desk.session.send(s2c::server_tip{text("恭喜您夺得%s第一名，榜首大奖已发放", desk.act.title)});
}
const OnDay over{OnDay::Prizes, [](Session& s) {
                   const ServerPlayer player(s);
                   if (!TransportUtil::is_open_sys({SYS_ACTIVITY}, player)) return;
                   for (auto& act : getActs(player)) {
                     const bool isOver = act.end <= player.now(), couldTakePart = s.character.since < act.end;
                     if (steps.serves(act) && isOver && couldTakePart) crown({s, act});
                   }
                 }};
}  // namespace
