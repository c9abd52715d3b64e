/*
 * Tells which bones the player wears at a stage, what casting each one further costs, and which
 * stages can be unlocked. The answers are computed afresh from the player's facts on each call.
 * The castable checks build on getSoulBones, while unlocking looks at complete sets and ignores
 * casting levels.
 */
#include "qngame/growth/HeroEnlivener/SoulBones.h"

#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/item/Wearable.h"

using namespace HeroEnlivenerConst;
namespace {
struct HeroBoneData {
  static constexpr std::string_view rowNumber = "level";
  i64 type, level, req_gold, req_item_type, req_item_num, attr_id;
};
struct CfgEtc {
  std::span<const i64> bone_pos_type;
};
// Rows are grouped by the type of the part, not by stage, so the stages share them. Null if that
// level has no row.
Found<HeroBoneData> rowOf(i64 part, i64 level) {
  const auto rows = table<HeroBoneData>().group(valueAt(constants<CfgEtc>().bone_pos_type, size_t(part - 1)));
  const auto row = std::ranges::find(rows, level, &HeroBoneData::level);
  return row == rows.end() ? nullptr : &*row;
}
/// Bones can only be put on once their stage can be unlocked: before that, no page would show them.
const WornOnlyIf bonesOfOpenStages{ITEM_SORT_BONE, [](const PlayerFacts& who, bool, i64 item_type) -> Can {
                                     const i64 stage = getEquipLevelByItemType(item_type);
                                     if (getSoulBoneEquipIsCanUnlockByStage(who, stage)) return {};
                                     // The first three stages are never refused, so a bone of
                                     // stage 6 names stage 5 here.
                                     return text("需要穿戴整套%s阶魂骨装备才可解锁", stage - 1);
                                   }};
Step stepOfBone(const PlayerFacts& player, i64 stage, i64 part) {
  const i64 level = player.told<BoneLevels>().levels[BoneLevels::keyOf(stage, part)];
  const auto now = rowOf(part, level);
  // The stage's cap counts before the table does: a stage 2 bone at level 20 has no next step,
  // whatever rows follow.
  const auto next = level < X_STAGE_2_MAX_LEVEL(stage) ? rowOf(part, level + 1) : nullptr;
  Step step{.place = part, .level = level, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
  if (next) {
    step.takes({player}, YuanBao, next->req_gold);
    step.takes({player}, next->req_item_type, next->req_item_num);
  } else {
    step.ends("已满级");
  }
  return step;
}
bool isComplete(const PlayerFacts& player, i64 stage) {
  const auto& worn = player.package(getSoulBoneEquipPackageByEquipStage(stage));
  for (i64 part = 1; part <= SOUL_BONE_PARTS; ++part)
    if (!worn.contains(part)) return false;
  return true;
}
}  // namespace

// Empty places get an entry too, so part n is the nth entry, as the server's casting expects. Each
// step is judged alone: stones for one casting can make several bones look castable.
std::vector<SoulBone> getSoulBones(const PlayerFacts& player, i64 stage) {
  std::vector<SoulBone> all;
  for (i64 part = 1; part <= SOUL_BONE_PARTS; ++part) {
    const auto worn = Grower{player}.worn(getSoulBoneEquipPackageByEquipStage(stage), part);
    all.push_back({part, worn ? *worn : Item{}, stepOfBone(player, stage, part)});
  }
  return all;
}
bool hasCastable(const PlayerFacts& player, i64 stage) {
  return !player.package(getSoulBoneEquipPackageByEquipStage(stage)).empty() &&
         std::ranges::any_of(getSoulBones(player, stage), &SoulBone::isCastable);
}
std::optional<i64> getHighestCastable(const PlayerFacts& player) {
  for (i64 stage = SOUL_BONE_EQUIP_MAX_LEVEL; stage; --stage)
    if (hasCastable(player, stage)) return stage;
  return {};
}
// Relies on consecutive package types: stage 3 is PACKAGE_TYPE_BONE_1 + 2. The stage isn't
// checked.
PackageType getSoulBoneEquipPackageByEquipStage(i64 stage) { return PackageType(PACKAGE_TYPE_BONE_1 + stage - 1); }
bool getSoulBoneEquipIsCanUnlockByStage(const PlayerFacts& player, i64 stage) {
  const bool isOpenFromStart = stage <= SOUL_BONE_EQUIP_UNLOCK_LIMIT;
  // Testing the open stages first keeps stage 1 from asking for a set of stage 0.
  return isOpenFromStart || isComplete(player, stage - 1);
}
/// The lowest stage whose set the player doesn't wear completely.
std::optional<i64> getUnPutOnSuitLowestStage(const PlayerFacts& player) {
  for (i64 stage = 1; stage <= SOUL_BONE_EQUIP_MAX_LEVEL; ++stage)
    if (!isComplete(player, stage)) return stage;
  return {};
}
