#include "qngame/growth/MingWen/Inscriptions.h"

#include <set>

#include "core/data/config.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"

namespace MingWenConst {
std::string_view ColorName(i64 quality) {
  constexpr std::string_view names[] = {"经典", "传世", "永恒"};
  return hasPlace(names, quality) ? nth(names, quality) : "";
}
std::span<const Formula> HC_LIST_DATA() {
  static constexpr Formula rows[] = {{1, 3011001, 10}, {2, 3052001, 20}, {3, 3093001, 0}};
  return rows;
}
std::span<const GiftEntry> x_gift_cfg(i64 gift) {
  static constexpr GiftEntry classic[] = {{3011001, 1}, {3011002, 1}, {3011003, 1}, {3011004, 1}, {3011005, 1}, {3011006, 1},
                                          {3052001, 1}, {3052002, 1}, {3052003, 1}, {3052004, 1}, {3052005, 1}, {3052006, 1}};
  return gift == 60039101 ? classic : std::span<const GiftEntry>();
}
std::span<const GiftSection> client_show_conf(i64 gift) {
  static constexpr GiftSection sections[] = {{"经典铭文", 1, 6}, {"传世铭文", 7, 12}};
  return gift == 60039101 ? sections : std::span<const GiftSection>();
}
}  // namespace MingWenConst
using namespace MingWenConst;

namespace {
struct ItemId {
  i64 id;
};
struct CfgEtc {
  std::span<const i64> mingwen_normal_grid_open_level, mingwen_special_grid_open_num, mingwen_special_grid_open_quality;
};
struct Suits {
  std::map<i64, InscriptionSuit> all;
  Suits() {
    for (auto& row : table<ItemId>("ItemTypeData").all()) {
      const i64 quality = getMWPZByItemType(row.id);
      if (getNewItemType(row.id) != ITEM_SORT_MWZB || !quality) continue;
      auto& suit = all[getMWSuitTypeByItemType(row.id)];
      suit.type = getMWSuitTypeByItemType(row.id);
      suit.quality = quality;
      suit.members[getMWOrderByItemType(row.id)] = row.id;
    }
  }
};
bool isInscription(const Item& item) {  // whether this client's tables contain it
  return getNewItemType(item.item_type) == ITEM_SORT_MWZB && getMWPZByItemType(item.item_type) && getItemData(item.item_type);
}
i64 specialFlags(const Grower& who) {
  return who.hero ? who.player.told<s2c::hero_ming_wen_suit_info>().special_active_info
                  : who.player.told<s2c::mw_suit_info>().special_active_info;
}
}  // namespace
std::span<const MingWenSuitData> getMingWenSuitConf(i64 suit) { return table<MingWenSuitData>().group(suit); }
const std::map<i64, InscriptionSuit>& getMWSuitData() { return derived<Suits>().all; }

Inscriptions::Inscriptions(const Grower& who, const InscriptionKind& kind) {
  const auto& etc = constants<CfgEtc>();
  for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL))
    if (isInscription(item)) bag.push_back(item);
  std::ranges::sort(bag, {}, [](auto& i) { return std::tuple(-getMWPZByItemType(i.item_type), i.item_type, i.item_id); });
  const i64 best = bag.empty() ? 0 : getMWPZByItemType(bag.front().item_type);
  for (auto& [hole, item] : who.player.package(kind.inlaid))
    if (who.worn(kind.worn, (hole - 1) / POSNUM + 1) && isInscription(item)) inlaid.push_back(item);

  for (i64 index = 1; index <= pieces; ++index) {
    const auto worn = who.worn(kind.worn, index);
    if (!worn) continue;
    Piece piece{index, *worn};
    for (i64 n = 1; n <= POSNUM; ++n) {
      Hole hole{.hole = n};
      if (n == SPA_POS) {
        const size_t at = size_t(index - 1);
        hole.open = specialFlags(who) >> index & 1;
        hole.quality = valueAt(etc.mingwen_special_grid_open_quality, at, 1);
        const i64 there = std::ranges::count(inlaid, hole.quality, [](auto& i) { return getMWPZByItemType(i.item_type); });
        hole.need = std::max<i64>(1, valueAt(etc.mingwen_special_grid_open_num, at) - there);
      } else {
        hole.req_level = valueAt(etc.mingwen_normal_grid_open_level, size_t(n - 1));
        hole.open = check_level(hole.req_level, who.data()).met;
      }
      if (const auto item = who.worn(kind.inlaid, getEquipePos(index, n))) hole.item = *item;
      if (hole.open) piece.lowest = std::min(piece.lowest.value_or(9), hole.item.item_type ? getMWPZByItemType(hole.item.item_type) : 0);
      piece.holes.push_back(std::move(hole));
    }
    isMWEquipfull = isMWEquipfull && piece.lowest != 0;
    all.push_back(std::move(piece));
  }
  for (auto& piece : all) {
    piece.canDo = piece.lowest && best > *piece.lowest && (*piece.lowest == 0 || isMWEquipfull);
    for (auto& hole : piece.holes)
      hole.better = hole.open && (hole.item.item_type ? isMWEquipfull && best > getMWPZByItemType(hole.item.item_type) : best > 0);
  }
}
bool Inscriptions::checkMWred() const {
  return !bag.empty() &&
         std::ranges::any_of(all, [this](auto& piece) { return piece.lowest && getMWPZByItemType(bag.front().item_type) > *piece.lowest; });
}
bool Inscriptions::isCanThMw(i64 item_type) const {
  for (auto& piece : all)
    for (auto& hole : piece.holes)
      if (hole.open && (!hole.item.item_type || getMWPZByItemType(hole.item.item_type) < getMWPZByItemType(item_type))) return true;
  return false;
}
bool Inscriptions::isCanThMw2(i64 item_type) const {
  if (isCanThMw(item_type)) return true;
  std::set<i64> seen;
  bool doubled = false;
  for (auto& item : inlaid) {
    if (item.item_type == item_type) return false;
    doubled = doubled || (!seen.insert(item.item_type).second && getMWPZByItemType(item.item_type) == getMWPZByItemType(item_type));
  }
  return doubled;
}
i64 Inscriptions::getMinWenEquipNum(i64 quality) const {
  return std::ranges::count_if(inlaid, [quality](auto& item) { return getMWPZByItemType(item.item_type) >= quality; });
}
i64 Inscriptions::countOf(i64 suit) const {
  std::set<i64> types;
  for (auto& item : inlaid)
    if (getMWSuitTypeByItemType(item.item_type) == suit) types.insert(item.item_type);
  return std::ssize(types);
}
i64 getMWSuitLevel(const Inscriptions& now, i64 suit) {
  i64 level = 0;
  for (auto& row : getMingWenSuitConf(suit))
    if (now.countOf(suit) >= row.req_num) level = row.level;
  return level;
}
