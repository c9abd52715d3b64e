#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/events/ActManager/messages.h"

/// Three wheels. The first is turned for points, which payments bring. Each further wheel needs tickets, which the wheel before it brings.
struct Turntable {
  struct Ticket {
    i64 item_type, item_num;
  };
  struct Conf {
    i64 spacail_award;
    List itemtypes, itemnums, flag;  // one entry for each slot; flag 1 marks the best prizes
    std::optional<Ticket> req_item_type;
    std::optional<i64> needScore;
  };
  struct Wheel {
    const Conf* conf;
    i64 have, need;
    bool isReady() const { return have >= need; }
    Can canSpin() const {
      if (isReady()) return {};
      return conf->req_item_type ? "抽奖券不足，可通过上一级转盘抽奖获得" : "积分不足";
    }
    bool operator==(const Wheel&) const = default;
  };
  enum Places { Score };
  static constexpr i64 slotToday = 6;  // the key of `slot` in MODULE_TYPE_MERGE_SRV_PER_DAY
  std::vector<Wheel> wheels;
  i64 slot;  // the slot where the last spin stopped

  explicit Turntable(const Act& act) : slot(act.player->numbers(MODULE_TYPE_MERGE_SRV_PER_DAY)[slotToday]) {
    for (auto& conf : act.table<Conf>("award"))
      wheels.push_back(
          conf.req_item_type
              ? Wheel{.conf = &conf, .have = act.player->owned(conf.req_item_type->item_type), .need = conf.req_item_type->item_num}
              : Wheel{.conf = &conf, .have = act.number(act.keys[Score]), .need = conf.needScore.value_or(0)});
  }
  bool isRed(const Act&) const { return std::ranges::any_of(wheels, &Wheel::isReady); }
  bool operator==(const Turntable&) const = default;
};
