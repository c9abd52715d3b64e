#include "qngame/events/ActManager/pages/TrialExchange/TrialExchange.h"

#include "core/data/time.h"

/// For rare goods, the player's number consists of the day of the last purchase (yyyymmdd) and four digits for the number of purchases.
constexpr i64 purchases = 10000;

static TrialExchange::Ware wareOf(const Act& act, const TrialExchange::Conf& conf, i64 left, i64 value) {
  TrialExchange::Ware ware{{.operation = conf.id, .goods = {conf.award.front()}, .key = conf.id, .value = value}, &conf, left};
  ware.cost = {{conf.req_items.front(), conf.req_nums.front()}};
  ware.owned = act.player->owned(conf.req_items.front());
  ware.claim = claimOf(ware.isAffordable(), left <= 0);
  return ware;
}
TrialExchange::TrialExchange(const Act& act) : stage(&literal<Stage>(act.staged("awards"))), tokens(act.player->owned(stage->itemtype)) {
  const i64 today = Time::yyyymmdd(act.player->now());
  bool rareShown = false;
  for (auto& conf : stage->awards) {
    const i64 told = act.number(conf.id);
    if (!conf.rumor) {
      wares.push_back(wareOf(act, conf, conf.count - told, told + 1));
      continue;
    }
    const bool boughtToday = told / purchases == today;
    const i64 bought = told % purchases;
    if (rareShown || (!boughtToday && bought >= conf.count)) continue;
    wares.push_back(wareOf(act, conf, boughtToday ? 0 : 1, today * purchases + bought + 1));
    rareShown = true;
  }
  std::ranges::stable_sort(wares, {}, [](auto& ware) { return std::pair(ware.left <= 0, ware.conf->sort); });
}
