#include "qngame/growth/LegendEquip/GodWeapon.h"

#include "core/data/config.h"

/// The total price of the stars that a piece has in its current tier.
Demand getSBSJRecycling(i64 item_type, i64 star) {
  Demand spent;
  const auto rows = getStarRows(item_type);
  // the steps that lead to this tier, before its first star
  const size_t stepsBefore = std::min(size_t(starStep(getEquipLevelByItemType(item_type), 0)), rows.size());
  const size_t stars = std::min(size_t(star), rows.size() - stepsBefore);
  for (auto& row : rows.subspan(stepsBefore, stars)) {
    spent.itemtype = row.req_item_type;
    spent.need += row.req_item_num;
  }
  return spent;
}

/// Puts items before all other demands. So a refusal first names a missing item, and shows where to find it.
static void putItemsFirst(Step& step) {
  std::ranges::stable_partition(step.demands, [](auto& d) { return d.itemtype && !isMoney(d.itemtype); });
  step.nameWhatIsLacking();
}
static GodWeapon::Piece stepOfForging(const Grower& who, const GodWeapon::Kind& kind) {
  const i64 first = getTheLegendEquipIdByRules(kind.sort, kind.position, 1, who.wearer());
  GodWeapon::Piece piece{{stepOfFormula(who, first), {.item_type = first, .grid = kind.position}, first, kind.package}};
  const auto rows = getStarRows(first);
  piece.place = kind.position;
  piece.attrId = piece.nextAttrId = rows.empty() ? 0 : rows.front().attr_id;  // the page lists attrId even before the piece is forged
  putItemsFirst(piece);
  return piece;
}
/// The step from one star to the next, or after the last star to the next tier.
static GodWeapon::Piece stepOfStar(const Grower& who, const GodWeapon::Kind& kind, const Item& worn) {
  GodWeapon::Piece piece;
  piece.place = kind.position;
  piece.package = kind.package;
  piece.item = worn;
  piece.made = worn.item_type;
  piece.star = worn.exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL];
  piece.level = starStep(getEquipLevelByItemType(worn.item_type), piece.star);
  const auto rows = getStarRows(worn.item_type);
  if (hasPlace(rows, piece.level)) piece.attrId = nth(rows, piece.level).attr_id;
  if (!hasPlace(rows, piece.level + 1)) {
    piece.ends("已满级");
    return piece;
  }
  const auto& next = nth(rows, piece.level + 1);
  piece.nextAttrId = next.attr_id;
  constexpr i64 nextTier = 10;  // from the item type of one tier to that of the next
  if (piece.star == godStars) piece.made = worn.item_type + nextTier;
  piece.takes(who, next.req_item_type, next.req_item_num);
  piece.takes(who, YuanBao, next.req_gold);
  return piece;
}
GodWeapon::GodWeapon(const Grower& who, const Kind& kind) : level(who.data().level) {
  const auto worn = who.worn(kind.package, kind.position);
  const bool isForged = worn && getEquipLevelByItemType(worn->item_type);
  steps.push_back(isForged ? stepOfStar(who, kind, *worn) : stepOfForging(who, kind));
}
