#include "qngame/growth/LegendEquip/GodWeapon.h"

#include "core/data/config.h"

Demand getSBSJRecycling(i64 item_type, i64 star) {
  Demand spent;
  const auto rows = getStarRows(item_type);
  const size_t bare = std::min(size_t(starStep(getEquipLevelByItemType(item_type), 0)), rows.size());
  const size_t raised = std::min(size_t(star), rows.size() - bare);
  for (auto& row : rows.subspan(bare, raised)) {
    spent.itemtype = row.req_item_type;
    spent.need += row.req_item_num;
  }
  return spent;
}

/// Puts missing items first among the refusals, since their tip shows where to find them.
static void itemsFirst(Step& step) {
  std::ranges::stable_partition(step.demands, [](auto& d) { return d.itemtype && !isMoney(d.itemtype); });
  step.saysWhatIsLacking();
}
static GodWeapon::Piece forging(const Grower& who, const GodWeapon::Kind& kind) {
  const i64 first = getTheLegendEquipIdByRules(kind.sort, kind.position, 1, who.wearer());
  GodWeapon::Piece piece{{stepOfFormula(who, first), {.item_type = first, .grid = kind.position}, first, kind.package}};
  const auto rows = getStarRows(first);
  piece.place = kind.position;
  piece.now = piece.next = rows.empty() ? 0 : rows.front().attr_id;
  return piece;
}
GodWeapon::GodWeapon(const Grower& who, const Kind& kind) : level(who.data().level) {
  const auto worn = who.worn(kind.package, kind.position);
  const i64 tier = worn ? getEquipLevelByItemType(worn->item_type) : 0;
  if (!tier) {
    steps.push_back(forging(who, kind));
    itemsFirst(steps.front());
    return;
  }
  Piece piece{{{.place = kind.position}, *worn, worn->item_type, kind.package}, worn->exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL]};
  piece.level = starStep(tier, piece.star);
  const auto rows = getStarRows(worn->item_type);
  const auto row = [&](i64 step) { return step <= i64(rows.size()) ? &nth(rows, step) : nullptr; };
  if (const auto* now = row(piece.level)) piece.now = now->attr_id;
  if (const auto* next = row(piece.level + 1)) {
    piece.next = next->attr_id;
    if (piece.star == godStars) piece.made = worn->item_type + 10;
    piece.pays(who, next->req_item_type, next->req_item_num);
    piece.pays(who, YuanBao, next->req_gold);
  } else {
    piece.ends("已满级");
  }
  steps.push_back(std::move(piece));
}
