#include "qngame/growth/ForgingSystem/Infusion.h"

#include "core/data/levels.h"

namespace {
struct InfuseLevelData {
  i64 level, req_num, req_gold, req_money, attr_id;
};
struct CfgEtc {
  std::span<const i64> infuse_pos_types;
};
}  // namespace

Infusion::Infusion(const Grower& who, const Kind& kind) : suit(who, *kind.suit) {
  const auto levels = infusionOf(who);
  const auto attrIdOf = [&](Found<InfuseLevelData> row, i64 grid) -> i64 {
    if (!row) return 0;
    const i64 kindOfPlace = valueAt(constants<CfgEtc>().infuse_pos_types, size_t(grid - 1));
    return row->attr_id + 10000 * who.data().job + 1000 * kindOfPlace;
  };
  for (auto& [grid, item] : who.player.package(kind.worn)) {
    const i64 level = levels.at(grid);
    const auto now = rowOfLevel(table<InfuseLevelData>(), std::max<i64>(level, 1)), next = table<InfuseLevelData>().find(level + 1);
    Step step{.place = grid, .level = level, .attrId = attrIdOf(now, grid), .nextAttrId = attrIdOf(next, grid)};
    if (next) {
      step.takes(who, spiritStone, next->req_num);
      step.takes(who, kind.money, kind.money == YuanBao ? next->req_gold : next->req_money);
    } else {
      step.ends("已满级");
    }
    steps.push_back({std::move(step), item});
  }
  if (steps.empty()) steps.emplace_back().refuses("没有装备部位，请穿戴");
}
