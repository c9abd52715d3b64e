/*
 * Works out from the player's membership numbers and the level table what the next level and the
 * reached level's pack cost, and whether they can be bought; the server charges by these same
 * steps.
 */
#include "qngame/trade/Privileges/FreeVip.h"

#include "core/data/config.h"

FreeVip::FreeVip(const Grower& who, const Kind&) {
  const auto& numbers = who.player.numbers(MODULE_TYPE_VIP_PRIVILEGE);
  level = std::max<i64>(0, numbers[VIP_FREE_LEVEL]);  // only a faulty server sends less
  Step step{.place = 1, .level = level};
  if (const auto next = table<FreeVipData>().find(level + 1)) {
    step.takes(who, YuanBao, next->req_gold);
    step.takes(who, Diamond, next->req_diamond);
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
  pack.place = level;
  const auto row = table<FreeVipData>().find(level);
  if (!row) {
    pack.refuses("请先激活特权");
    return;
  }
  // At level 3, a mark of 3 closes the pack, while a mark of 2 leaves it open.
  if (numbers[VIP_PACK_BOUGHT] >= level) pack.ends("已购买");
  pack.takes(who, YuanBao, row->gold_price);
  pack.takes(who, Diamond, row->diamond_price);
}
