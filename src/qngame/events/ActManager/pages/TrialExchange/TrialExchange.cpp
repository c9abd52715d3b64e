#include "qngame/events/ActManager/pages/TrialExchange/TrialExchange.h"

#include "core/data/time.h"

/// What the player has bought of a rare ware. The server keeps this as one number: the date of the last purchase, then four digits for how
/// many were bought.
struct RarePurchases {
  i64 lastDay, count;  // lastDay: yyyymmdd
  static constexpr i64 counts = 10000;
  explicit RarePurchases(i64 number) : lastDay(number / counts), count(number % counts) {}
  i64 withOneMore(i64 today) const { return today * counts + count + 1; }
};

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
    const i64 number = act.number(conf.id);
    const bool isRare = conf.rumor.has_value();
    if (!isRare) {
      wares.push_back(wareOf(act, conf, conf.count - number, number + 1));
      continue;
    }
    const RarePurchases bought(number);
    const bool boughtToday = bought.lastDay == today;
    if (rareShown || (!boughtToday && bought.count >= conf.count)) continue;
    wares.push_back(wareOf(act, conf, boughtToday ? 0 : 1, bought.withOneMore(today)));
    rareShown = true;
  }
  std::ranges::stable_sort(wares, {}, [](auto& ware) { return std::pair(ware.left <= 0, ware.conf->sort); });
}
