#include "qngame/growth/ForgingSystem/Fusion.h"

#include "core/data/config.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"

namespace {
struct CfgEtc {
  std::span<const i64> item_merge_req_num;
};
i64 copiesFor(i64 level) {
  const auto counts = constants<CfgEtc>().item_merge_req_num;
  return level <= std::ssize(counts) ? nth(counts, level) : 999;
}
constexpr i64 twoTurns = 20000, lastStage = 60;
i64 levelOf(const Item& item) { return item.exdata[ITEM_FIELD_DATA_MERGED_LEVEL]; }
bool isUnfused(const Item& item, i64 type) { return item.item_type == type && !levelOf(item); }
bool isEarlyStage(i64 type) { return type / 10 % 100 < lastStage; }  // by the level in its type (Item.h)
/// The item type of the copies that the piece needs; nothing if it can't be fused any further.
std::optional<i64> copiedBy(const Item& worn) {
  const auto type = BagController::judgeTheEquipIsCanYC(worn);
  const auto row = type ? getItemData(*type) : nullptr;
  return row && row->level_require >= twoTurns && levelOf(worn) < Fusion::maxLevel ? type : std::nullopt;
}
}  // namespace

Fusion::Fusion(const Grower& who, const Kind& kind) {
  for (i64 place : NORMAL_INDEX_TO_POSITION) {
    const auto worn = who.worn(kind.worn, place);
    const auto copied = worn ? copiedBy(*worn) : std::nullopt;
    if (!copied || (!isEarlyStage(*copied) && getNewItemType(*copied) != ITEM_SORT_NORMAL_EQUIPMENT_KZ)) continue;
    Piece piece{{.place = place, .level = levelOf(*worn)}, *worn, *copied, {}};
    for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL))
      if (isUnfused(item, *copied)) piece.copies.push_back(item.item_id);
    piece.demands.push_back({*copied, std::ssize(piece.copies), copiesFor(piece.level + 1), lackOf(*copied, "材料不足")});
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
  std::map<i64, size_t> taken;  // by type: two equal rings share the copies in the bag
  for (auto& kind : kinds)
    for (auto& piece : Fusion({player, kind.hero}, kind).steps) {
      if (!piece.copied) continue;
      size_t& next = taken[piece.copied];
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
    return copiedBy(piece) == item.item_type && !levelOf(item) && !judge_is_gj_equip(piece.item_type) &&
           (isEarlyStage(piece.item_type) || getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT_KZ);
  });
}
