/*
 * Works out which free VIP levels can be bought and whether the pack of the current level can,
 * with reasons and prices.
 */
#include "qngame/Privileges/FreeVip.h"

#include "core/data/config.h"

FreeVip::FreeVip(const Grower& who, const Kind&) {
  const auto& told = who.player.numbers(MODULE_TYPE_VIP_PRIVILEGE);
  level = told[VIP_FREE_LEVEL];
  for (auto& row : table<FreeVipData>().all()) {
    Step step{.place = row.level, .level = level};
    if (row.level <= level) step.ends("已激活");
    // Levels go one by one: at level 2, rows 1 and 2 are done, 3 is open and 4 is refused.
    if (row.level > level + 1) step.refuses("请先激活上一级");
    step.pays(who, YuanBao, row.req_gold);
    step.pays(who, Diamond, row.req_diamond);
    steps.push_back(std::move(step));
  }
  pack.place = level;
  const auto row = table<FreeVipData>().find(level);
  if (!row) {
    pack.refuses("请先激活特权");
    return;
  }
  if (told[VIP_PACK_BOUGHT] >= level) pack.ends("已购买");
  pack.pays(who, YuanBao, row->gold_price);
  pack.pays(who, Diamond, row->diamond_price);
}
