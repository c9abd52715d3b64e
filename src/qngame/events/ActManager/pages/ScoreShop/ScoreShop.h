#pragma once
#include "qngame/events/ActManager/Act.h"

/// Exchanges an item or the event's points for prizes. Some prizes are limited in number.
struct ScoreShop {
  struct Conf {
    static constexpr Also also[] = {{"req_num", "req_score"}, {"exchange_times", "limit_exchange"}};
    std::vector<Goods> award;
    i64 req_num;
    std::optional<i64> exchange_times;
  };
  struct Ware : Deal {
    const Conf* conf = nullptr;
    i64 left = 0;
    bool operator==(const Ware&) const = default;
  };
  enum Places { Exchanged, Score };  // the number at keys[Exchanged] + n counts ware n; only shops for points have keys[Score]
  static constexpr i64 unlimited = 99;
  i64 item, have;  // item: what the player pays with; 0: points
  std::vector<Ware> wares;

  static const std::vector<Conf>& waresOf(const Act& act) {
    const Value& ofPavilion = act["x_wbg_prize_cfg"];
    return ofPavilion ? literal<std::vector<Conf>>(ofPavilion[1]) : act.table<Conf>("x_cfg");
  }
  static bool takesPoints(const Act& act) { return act.view == "ActSubType_53"; }
  explicit ScoreShop(const Act& act)
      : item(takesPoints(act) ? 0 : act["req_item_type"].number()), have(item ? act.player->owned(item) : act.number(act.keys[Score])) {
    for (auto& conf : waresOf(act)) wares.push_back(wareOf(act, conf, std::ssize(wares) + 1));
  }
  Ware wareOf(const Act& act, const Conf& conf, i64 n) const {
    const i64 key = act.keys[Exchanged] + n;
    const i64 exchanged = act.number(key);
    Ware ware;
    ware.conf = &conf;
    ware.left = conf.exchange_times ? std::max<i64>(0, *conf.exchange_times - exchanged) : unlimited;
    ware.operation = n;
    ware.claim = claimOf(have >= conf.req_num, ware.left == 0);
    ware.goods = {nth(conf.award, 1)};
    if (item) ware.cost = {{item, conf.req_num}};  // points aren't goods: payWithPoints() in server.cpp takes them
    ware.key = key;
    ware.value = exchanged + 1;
    return ware;
  }
  const auto& deals() const { return wares; }
  bool operator==(const ScoreShop&) const = default;
};
