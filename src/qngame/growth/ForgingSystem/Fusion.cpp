#include "qngame/growth/ForgingSystem/Fusion.h"

#include "core/data/config.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"

namespace {
struct CfgEtc {
  std::span<const i64> item_merge_req_num;
};
/// How many copies the fusion to that level takes.
i64 copiesFor(i64 level) {
  constexpr i64 unreachable = 999;
  const auto counts = constants<CfgEtc>().item_merge_req_num;
  return level <= std::ssize(counts) ? nth(counts, level) : unreachable;
}
i64 fusionLevelOf(const Item& item) { return item.exdata[ITEM_FIELD_DATA_MERGED_LEVEL]; }
bool isUnfused(const Item& item, i64 type) { return item.item_type == type && !fusionLevelOf(item); }
/// Whether a piece is of so high a level that it needs special copies. There are none yet, so it can't be fused.
bool needsSpecialCopies(i64 type) {
  constexpr i64 first = 60;  // a level of equipment
  return getEquipLevelByItemType(type) >= first;
}
bool isSpecialCopy(i64 type) { return getNewItemType(type) == ITEM_SORT_NORMAL_EQUIPMENT_KZ; }
/// The item type of the copies that the piece needs; nothing if it can't be fused, or has the highest fusion level.
std::optional<i64> copyTypeOf(const Item& worn) {
  constexpr i64 twoTurns = 20000;
  const auto type = BagController::judgeTheEquipIsCanYC(worn);
  const auto row = type ? getItemData(*type) : nullptr;
  const bool canRise = row && row->level_require >= twoTurns && fusionLevelOf(worn) < Fusion::maxLevel;
  return canRise ? type : std::nullopt;
}
/// The item ids of all copies in the bag.
List copiesInBag(const PlayerFacts& player, i64 copyType) {
  List copies;
  for (auto& [cell, item] : player.package(PACKAGE_TYPE_NORMAL))
    if (isUnfused(item, copyType)) copies.push_back(item.item_id);
  return copies;
}
}  // namespace

Fusion::Fusion(const Grower& who, const Kind& kind) {
  for (i64 place : NORMAL_INDEX_TO_POSITION) {
    const auto worn = who.worn(kind.worn, place);
    hasFinished |= worn && fusionLevelOf(*worn) >= maxLevel;
    const auto copyType = worn ? copyTypeOf(*worn) : std::nullopt;
    if (!copyType) continue;
    const i64 type = *copyType;  // also the piece's own type; a dragon-slayer piece counts as the piece that it carries
    if (needsSpecialCopies(type) && !isSpecialCopy(type)) continue;
    Piece piece{{.place = place, .level = fusionLevelOf(*worn)}, *worn, type, copiesInBag(who.player, type)};
    piece.demands.push_back({type, std::ssize(piece.copies), copiesFor(piece.level + 1), lackOf(type, "材料不足")});
    steps.push_back(std::move(piece));
  }
  if (steps.empty()) steps.emplace_back().refuses("未找到可融合装备");
}
Item Fusion::Piece::fused() const {
  Item raised = item;
  raised.exdata.set(ITEM_FIELD_DATA_MERGED_LEVEL, level + 1);
  return raised;
}
List Fusion::wantedCopies(const PlayerFacts& player) {
  List wanted;
  std::map<i64, size_t> taken;  // how many copies of each type are taken already: two equal rings share those in the bag
  for (auto& kind : kinds)
    for (auto& piece : Fusion({player, kind.hero}, kind).steps) {
      if (!piece.copyType) continue;
      size_t& next = taken[piece.copyType];
      for (i64 left = piece.demands.front().need; left > 0 && next < std::size(piece.copies); --left) {
        wanted.push_back(piece.copies[next]);
        ++next;
      }
    }
  return wanted;
}
/// Whether the item is a copy by which a worn piece can be fused.
bool Fusion::checkTheItemIsCanFusion(const Grower& who, const Item& item, PackageType worn) {
  const bool wasFused = fusionLevelOf(item) != 0;
  if (wasFused) return false;
  return std::ranges::any_of(who.player.package(worn), [&](auto& entry) {
    const Item& wornPiece = entry.second;
    const bool isFromBeforeTurns = judge_is_gj_equip(wornPiece.item_type);  // such pieces can't be fused
    if (isFromBeforeTurns || copyTypeOf(wornPiece) != item.item_type) return false;
    return !needsSpecialCopies(wornPiece.item_type) || isSpecialCopy(item.item_type);
  });
}
