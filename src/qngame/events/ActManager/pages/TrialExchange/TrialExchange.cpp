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

/// left: how many the player can still buy. storedAfterSale: what the server stores once the player has bought another one.
static TrialExchange::Ware wareOf(const Act& act, const TrialExchange::Conf& conf, i64 left, i64 storedAfterSale) {
  TrialExchange::Ware ware{{.operation = conf.id, .goods = {nth(conf.award, 1)}, .key = conf.id, .value = storedAfterSale}, &conf, left};
  ware.cost = {{nth(conf.req_items, 1), nth(conf.req_nums, 1)}};
  ware.owned = act.player->owned(nth(conf.req_items, 1));
  ware.claim = claimOf(ware.isAffordable(), left <= 0);
  return ware;
}
static TrialExchange::Ware ordinaryWare(const Act& act, const TrialExchange::Conf& conf) {
  const i64 bought = act.number(conf.id);
  const i64 left = std::max<i64>(0, conf.count - bought);
  const i64 boughtAfterSale = bought + 1;
  return wareOf(act, conf, left, boughtAfterSale);
}
/// One can be bought each day. A ware of which all have been bought stays in sight, sold out, until midnight.
static std::optional<TrialExchange::Ware> rareWare(const Act& act, const TrialExchange::Conf& conf) {
  const i64 today = Time::yyyymmdd(act.player->now());
  const RarePurchases bought(act.number(conf.id));
  const i64 storedAfterSale = bought.withOneMore(today);  // date and count in one number
  constexpr i64 soldOut = 0, oneLeft = 1;
  if (bought.lastDay == today) return wareOf(act, conf, soldOut, storedAfterSale);
  if (bought.count >= conf.count) return {};
  return wareOf(act, conf, oneLeft, storedAfterSale);
}
TrialExchange::TrialExchange(const Act& act)
    : stage(&literal<Stage>(act.staged("awards"))),
      tokens(act.player->owned(stage->itemtype)),
      level(act.player->character(OfPlayer).getAllLevel()) {
  std::optional<Ware> rare;  // only one rare ware is offered at a time
  for (auto& conf : stage->list) {
    const bool isRare = conf.rumor.has_value();
    if (!isRare) {
      wares.push_back(ordinaryWare(act, conf));
    } else if (!rare) {
      rare = rareWare(act, conf);
      if (rare) wares.push_back(*rare);
    }
  }
  std::ranges::stable_sort(wares, {}, [](auto& ware) { return std::pair(ware.left <= 0, ware.conf->sort); });
}
