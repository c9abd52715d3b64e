#include "qngame/growth/LegendEquip/Costume.h"

#include "core/data/config.h"

static const DragonCosTumeUpStarData* starOf(i64 place, i64 star) {
  const auto rows = table<DragonCosTumeUpStarData>().group(star);
  const auto row = std::ranges::find(rows, place, &DragonCosTumeUpStarData::pos);
  return row == rows.end() ? nullptr : &*row;
}
static bool isOfFirstRecharge(i64 item_type) { return getEquipLevelByItemType(item_type) == 0; }  // other pieces begin at level 1
/// Whether a piece of the first recharge is worn in that place. Only these pieces can get stars.
bool iscanOpenZZView(const Grower& who, i64 place) {
  const auto worn = who.worn(PACKAGE_TYPE_RXSZ, place);
  return worn && isOfFirstRecharge(worn->item_type);
}
/// Whether the player can pay for the first star of the piece worn in that place.
bool iscanUpstar(const Grower& who, i64 place) {
  const auto* first = starOf(place, 1);
  return first && iscanOpenZZView(who, place) && who.player.owned(first->req_item_type) >= first->req_nums;
}
/// The price of all stars from the first to lzsz_starLv. Only pieces of the first recharge have these stars.
Demand getUpLZSZStarCostMetarilNum(i64 item_type, i64 lzsz_starLv) {
  Demand cost;
  if (!isOfFirstRecharge(item_type)) return cost;
  for (i64 star = 1; star <= lzsz_starLv; ++star) {
    const auto* row = starOf(getEquipPosByItemType(item_type), star);
    if (!row) break;
    cost.itemtype = row->req_item_type;
    cost.need += row->req_nums;
  }
  return cost;
}
