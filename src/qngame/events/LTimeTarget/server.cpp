#include "qngame/events/ActManager/server.h"
#include "localserver/earned.h"
#include "localserver/serverplayer.h"
#include "qngame/events/LTimeTarget/LTimeTarget.h"

namespace {
/// Hands out the prize for the current goal of the series. If `id` isn't 0 and names another goal, the request is refused.
void givePrize(Session& s, i64 series, i64 id) {
  const ServerPlayer player(s);
  const TimedTarget now(player, series);
  if (now.claim != Claim::Ready || (id && id != now.id)) return s.refuse("没有可领取的奖励");
  setModule(s, MODULE_TYPE_TIME_LIMIT_TARGET, series, TIMED_TAKEN);
  giveGoods(s, now.goal->prizes);
}
const Answer<c2s::take_time_limit_prize> first{[](Session& s, const c2s::take_time_limit_prize& m) { givePrize(s, 1, m.id); }};
const Answer<c2s::take_time_limit_target_prize> second{[](Session& s, const c2s::take_time_limit_target_prize&) { givePrize(s, 2, 0); }};

const Earned prizes{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  for (i64 series : {1, 2})
    if (const TimedTarget now(player, series); now.claim == Claim::Ready) all.push_back({text("timed goal %s", series), now.goal->prizes});
}};

struct ShownGoals {
  std::array<i64, 2> goals{};
};
const Kept<ShownGoals> shown{"TimedGoals", "Shown"};
/// When a series gets a new goal, its prize can be taken again. A series that has none for some days keeps what was taken.
const OnDay newDay{OnDay::Events, [](Session& s) {
                     const ServerPlayer player(s);
                     for (i64 series : {1, 2}) {
                       const TimedTarget now(player, series);
                       i64& lastGoal = nth(s.character.part<ShownGoals>().goals, series);
                       if (!now.goal || now.id == lastGoal) continue;
                       lastGoal = now.id;
                       setModule(s, MODULE_TYPE_TIME_LIMIT_TARGET, series, TIMED_OPEN);
                     }
                   }};
}  // namespace
