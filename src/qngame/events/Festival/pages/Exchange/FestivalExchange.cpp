#include "qngame/events/Festival/pages/Exchange/FestivalExchange.h"

FestivalExchange::FestivalExchange(const Act& act) {
  for (auto& conf : literal<std::vector<Conf>>((*act.conf)[act.stage])) {
    const i64 place = std::ssize(rows) + 1;
    const i64 used = act.number(place);  // how often the player has used this row
    Row row{{.operation = place, .goods = conf.items, .cost = conf.cost_items, .key = place, .value = used + 1}};
    row.limit = conf.req_gold;  // despite its name, how often the row can be used
    row.left = std::max<i64>(0, row.limit - used);
    for (auto& material : row.cost) row.owned.push_back(act.player->owned(material.itemtype));
    row.claim = claimOf(row.isAffordable(), row.left <= 0);
    rows.push_back(std::move(row));
  }
  const bool isTree = act.view == "FestivalType3_05";  // its table doesn't name the last prize
  if (!isTree && !act["all_get_award"]) return;        // the page has no last prize
  constexpr i64 treePrize = 60012005;
  const bool isEachRowUsedUp = usedUp() == std::ssize(rows);
  lastPrize = {.operation = last,
               .claim = claimOf(isEachRowUsedUp, act.number(LastTaken) != 0),
               .goods = isTree ? std::vector<Goods>{{treePrize, 5 * act.stage}} : act.table<Goods>("all_get_award"),
               .isPrize = true,
               .key = LastTaken,
               .value = 1};
}
std::vector<Deal> FestivalExchange::deals() const {
  std::vector<Deal> all(rows.begin(), rows.end());
  if (!lastPrize.goods.empty()) all.push_back(lastPrize);
  return all;
}
