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
/// Pieces of level 60 and above can only be fused if they are of the sort KZ.
bool isBelowLevel60(i64 type) { return getEquipLevelByItemType(type) < 60; }
bool isOfSortKz(i64 type) { return getNewItemType(type) == ITEM_SORT_NORMAL_EQUIPMENT_KZ; }
/// The item type of the copies that the piece needs; nothing if it can't be fused, or has the highest fusion level.
std::optional<i64> copyTypeOf(const Item& worn) {
  constexpr i64 twoTurns = 20000;
  const auto type = BagController::judgeTheEquipIsCanYC(worn);
  const auto row = type ? getItemData(*type) : nullptr;
  const bool canRise = row && row->level_require >= twoTurns && fusionLevelOf(worn) < Fusion::maxLevel;
  return canRise ? type : std::nullopt;
}
}  // namespace

Fusion::Fusion(const Grower& who, const Kind& kind) {
  for (i64 place : NORMAL_INDEX_TO_POSITION) {
    const auto worn = who.worn(kind.worn, place);
    const auto copyType = worn ? copyTypeOf(*worn) : std::nullopt;
    const bool isFusable = copyType && (isBelowLevel60(*copyType) || isOfSortKz(*copyType));
    if (!isFusable) continue;
    Piece piece{{.place = place, .level = fusionLevelOf(*worn)}, *worn, *copyType, {}};
    for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL))
      if (isUnfused(item, *copyType)) piece.copies.push_back(item.item_id);
    piece.demands.push_back({*copyType, std::ssize(piece.copies), copiesFor(piece.level + 1), lackOf(*copyType, "材料不足")});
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
bool Fusion::checkTheItemIsCanFusion(const Grower& who, const Item& item, PackageType worn) {
  return std::ranges::any_of(who.player.package(worn), [&](auto& entry) {
    const Item& piece = entry.second;
    const bool isCopy = copyTypeOf(piece) == item.item_type && !fusionLevelOf(item);
    const bool isFusable = isBelowLevel60(piece.item_type) || isOfSortKz(item.item_type);
    return isCopy && isFusable && !judge_is_gj_equip(piece.item_type);  // pieces from before the first turn can't be fused
  });
}
