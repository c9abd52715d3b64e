#include "qngame/growth/MingWen/Inscriptions.h"

#include <set>

#include "core/data/config.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"

namespace MingWenConst {
/// Returns the name of a quality of inscriptions, not of a colour. It is empty if there is no such quality.
std::string_view ColorName(i64 quality) {
  constexpr std::string_view names[] = {"经典", "传世", "永恒"};
  return hasPlace(names, quality) ? nth(names, quality) : "";
}
/// How inscriptions are merged, by their quality. At the latest, merge number black_times brings the next quality.
std::span<const Formula> HC_LIST_DATA() {
  static constexpr Formula rows[] = {{.pz = 1, .item_type = 3011001, .black_times = 10},
                                     {.pz = 2, .item_type = 3052001, .black_times = 20},
                                     {.pz = 3, .item_type = 3093001, .black_times = 0}};  // no merge brings a better quality
  return rows;
}
constexpr i64 giftOfInscriptions = 60039101;
std::span<const GiftEntry> x_gift_cfg(i64 gift) {
  static constexpr GiftEntry classic[] = {{3011001, 1}, {3011002, 1}, {3011003, 1}, {3011004, 1}, {3011005, 1}, {3011006, 1},
                                          {3052001, 1}, {3052002, 1}, {3052003, 1}, {3052004, 1}, {3052005, 1}, {3052006, 1}};
  return gift == giftOfInscriptions ? classic : std::span<const GiftEntry>();
}
/// Each section of the window has a title, and shows the entries `first` to `last` of x_gift_cfg().
GiftLook client_show_conf(i64 gift) {
  static constexpr GiftSection sections[] = {{.title = "经典铭文", .first = 1, .last = 6}, {.title = "传世铭文", .first = 7, .last = 12}};
  return gift == giftOfInscriptions ? GiftLook{.view_type = 2, .award_show_conf = sections} : GiftLook{};
}
}  // namespace MingWenConst
using namespace MingWenConst;

namespace {
struct ItemId {
  i64 id;
};
struct CfgEtc {
  std::span<const i64> mingwen_normal_grid_open_level;                                    // for each ordinary hole
  std::span<const i64> mingwen_special_grid_open_num, mingwen_special_grid_open_quality;  // for the special hole of each piece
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
bool hasSpecialHole(const Grower& who, i64 equip) {
  const i64 flags = who.hero ? who.player.told<s2c::hero_ming_wen_suit_info>().special_active_info
                             : who.player.told<s2c::mw_suit_info>().special_active_info;
  return flags >> equip & 1;
}
}  // namespace
SpecialHole specialHoleOf(i64 equip) {
  const auto& etc = constants<CfgEtc>();
  const size_t index = size_t(equip - 1);
  return {.quality = valueAt(etc.mingwen_special_grid_open_quality, index, 1), .num = valueAt(etc.mingwen_special_grid_open_num, index)};
}
std::span<const MingWenSuitData> getMingWenSuitConf(i64 suit) { return table<MingWenSuitData>().group(suit); }
const std::map<i64, InscriptionSuit>& getMWSuitData() { return derived<Suits>().all; }

Inscriptions::Hole Inscriptions::ordinaryHole(const Grower& who, i64 number) const {
  const i64 req_level = valueAt(constants<CfgEtc>().mingwen_normal_grid_open_level, size_t(number - 1));
  return {.hole = number, .open = check_level(req_level, who.data()).met, .req_level = req_level};
}
Inscriptions::Hole Inscriptions::specialHole(const Grower& who, i64 equip) const {
  const auto [quality, num] = specialHoleOf(equip);
  const i64 need = std::max<i64>(1, num - countOfQuality(quality));  // not 0 in the moment before the server opens the hole
  return {.hole = SPA_POS, .open = hasSpecialHole(who, equip), .quality = quality, .need = need};
}
Inscriptions::Inscriptions(const Grower& who, const InscriptionKind& kind) {
  for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL))
    if (isInscription(item)) bag.push_back(item);
  std::ranges::sort(bag, {}, [](auto& i) { return std::tuple(-getMWPZByItemType(i.item_type), i.item_type, i.item_id); });
  for (auto& [place, item] : who.player.package(kind.inlaid))
    if (isInscription(item)) {
      inHoles.push_back(item);
      if (who.worn(kind.worn, equipOfPlace(place))) inlaid.push_back(item);
    }
  for (i64 index = 1; index <= pieces; ++index)
    if (const auto worn = who.worn(kind.worn, index)) all.push_back(pieceAt(who, kind, index, *worn));
  const auto hasEmptyHole = [](const Piece& piece) { return piece.lowest == 0; };
  isMWEquipfull = std::ranges::none_of(all, hasEmptyHole);
  findImprovements();
}
Inscriptions::Piece Inscriptions::pieceAt(const Grower& who, const InscriptionKind& kind, i64 index, const Item& worn) const {
  Piece piece{index, worn};
  for (i64 n = 1; n <= POSNUM; ++n) {
    Hole hole = n == SPA_POS ? specialHole(who, index) : ordinaryHole(who, n);
    if (const auto item = who.worn(kind.inlaid, getEquipePos(index, n))) hole.item = *item;
    const i64 quality = getMWPZByItemType(hole.item.item_type);  // 0 if the hole is empty
    if (hole.open) piece.lowest = std::min(piece.lowest.value_or(quality), quality);
    piece.holes.push_back(std::move(hole));
  }
  return piece;
}
/// Marks the holes for which the bag holds a better inscription, and their pieces. Empty holes come first: only once all are filled does a
/// better inscription replace another.
void Inscriptions::findImprovements() {
  const i64 best = bag.empty() ? 0 : getMWPZByItemType(bag.front().item_type);
  for (auto& piece : all) {
    for (auto& hole : piece.holes) {
      const bool isEmpty = !hole.item.item_type;
      const bool isItsTurn = isEmpty || isMWEquipfull;
      hole.better = hole.open && isItsTurn && best > getMWPZByItemType(hole.item.item_type);
    }
    piece.canDo = std::ranges::any_of(piece.holes, &Hole::better);
  }
}
bool Inscriptions::checkMWred() const {  // the best inscription is the first one in `bag`
  return !bag.empty() &&
         std::ranges::any_of(all, [this](auto& piece) { return piece.lowest && getMWPZByItemType(bag.front().item_type) > *piece.lowest; });
}
/// "Th" is 替换, to replace. An open hole that is still empty counts, too.
bool Inscriptions::isCanThMw(i64 item_type) const {
  for (auto& piece : all)
    for (auto& hole : piece.holes)
      if (hole.open && (!hole.item.item_type || getMWPZByItemType(hole.item.item_type) < getMWPZByItemType(item_type))) return true;
  return false;
}
/// Whether the inscription could fill an empty hole, or replace a worse one or a duplicate: a suit needs different members.
bool Inscriptions::isCanThMw2(i64 item_type) const {
  if (isCanThMw(item_type)) return true;
  const auto countInHoles = [this](i64 type) { return std::ranges::count(inlaid, type, &Item::item_type); };
  if (countInHoles(item_type) > 0) return false;  // it would be a duplicate itself
  return std::ranges::any_of(inlaid, [&](auto& item) {
    const bool isAsGood = getMWPZByItemType(item.item_type) == getMWPZByItemType(item_type);
    return isAsGood && countInHoles(item.item_type) > 1;
  });
}
i64 Inscriptions::getMinWenEquipNum(i64 quality) const {
  return std::ranges::count_if(inHoles, [quality](auto& item) { return getMWPZByItemType(item.item_type) >= quality; });
}
i64 Inscriptions::countOfQuality(i64 quality) const {
  return std::ranges::count(inlaid, quality, [](auto& item) { return getMWPZByItemType(item.item_type); });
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
