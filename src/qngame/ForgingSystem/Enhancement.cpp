/*
 * Rules for enhancing equipment by position, for the player and the hero. Levels belong to
 * positions 1 to 10 of a package, and costs and attributes come from one table row per band of 20
 * levels. The checks return the reason for a refusal, which the choice of the next part passes on,
 * and a suit level asks a minimum of all ten parts.
 */
#include "qngame/ForgingSystem/ForgingSystemController.h"
#include "qngame/ForgingSystem/OtherRules.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Cost.h"

static const Module<OtherRules> rules{9000};

constexpr i64 levelsInBand = 20, suitParts = 10;

namespace {
struct CfgEtc {
  std::span<const i64> addition_pos_types;
};
}  // namespace

const List& ForgingSystemController::getEnhancedPartList() const {
  static const List positions{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  return positions;
}
i64 ForgingSystemController::getEnhancedPartLevel(i64 part, PackageType package) const {
  const List& levels = of(package).partLevels;
  // A part outside the list, or one the server has sent no level for, counts as level 0.
  return part >= 1 && part <= std::ssize(levels) ? levels[part - 1] : 0;
}
Found<ItemAdditionData> ForgingSystemController::getEnhancedPartConfig(i64 level) const {
  // Rounds up: levels 1 to 20 use row 1, and 21 uses row 2.
  return table<ItemAdditionData>().find((level + levelsInBand - 1) / levelsInBand);
}

Found<AdditionSuitData> ForgingSystemController::getEnhancedSuitConfig(i64 level) const { return table<AdditionSuitData>().find(level); }

Can ForgingSystemController::checkPartIsCanEnhanced(i64 part, PackageType package) const {
  // Looks up the level to be reached, so at level 20 the cost already comes from row 2. No row
  // means that the top is reached.
  const auto next = getEnhancedPartConfig(getEnhancedPartLevel(part, package) + 1);
  if (!the<BagController>().getHasWearEquipByPos(part, package)) return "请先穿戴装备";
  if (!next) return "已满级";
  // The refusal is the missing item itself and not a text.
  if (!Cost::item(enhancementStone, next->req_num).payable()) return enhancementStone;
  return {};
}
ForgingSystemController::Choice ForgingSystemController::getMinCanEnhancedPart(PackageType package) const {
  Choice best;
  // Takes the lowest level among the parts that can be raised. The strict comparison keeps the
  // earlier part on a tie: levels 3, 2, 2 choose part 2.
  for (i64 part : getEnhancedPartList())
    if (checkPartIsCanEnhanced(part, package) &&
        (!best.part || getEnhancedPartLevel(part, package) < getEnhancedPartLevel(*best.part, package)))
      best.part = part;
  // With nothing to raise, the first part's reason stands for all of them.
  if (!best.part) best.refusal = checkPartIsCanEnhanced(getEnhancedPartList().front(), package);
  return best;
}

i64 ForgingSystemController::getEnhancedNum(i64 level, PackageType package) const {
  return std::ranges::count_if(getEnhancedPartList(), [&](i64 part) { return getEnhancedPartLevel(part, package) >= level; });
}
Can ForgingSystemController::checkSuitIsCanEnhanced(PackageType package) const {
  const auto next = getEnhancedSuitConfig(getEnhancedSuitLevel(package) + 1);
  if (!next) return "已满级";
  // The lowest of the ten parts decides: nine at the required level are not enough.
  if (getEnhancedNum(next->req_level, package) < suitParts) return "强化装备数量不足";
  return {};
}

Attributes ForgingSystemController::getEnhancedAttributeConf(i64 part, i64 level, PackageType package, int job_req) const {
  // A job_req of 0 takes the job of the package's owner, hero or player.
  const int job = job_req ? job_req : characterOf(isHeroPackage(package)).getJob();
  const auto row = getEnhancedPartConfig(level);
  if (!row) return {};
  // Attribute ids shift by job and position type: job 2 with type 3 adds 23000. The part counts
  // from 1 and must have an entry in the list.
  const i64 variant = 10000 * job + 1000 * constants<CfgEtc>().addition_pos_types[size_t(part - 1)];
  const auto base = getAttributeData(row->base_attr_id + variant, job), step = getAttributeData(row->inc_attr_id + variant, job);
  // Steps within the band: level 1 has the base alone, level 20 adds 19 steps, and level 21 starts
  // at the base of the next row.
  return *base + *step * double((level + levelsInBand - 1) % levelsInBand);
}

// Player and hero have separate messages; other packages send nothing.
void ForgingSystemController::sendEnhancedMsg(i64 part, PackageType package) {
  if (package == PACKAGE_TYPE_EQUIP_NORMAL) send<c2s::addition_equip_level>(part);
  if (package == PACKAGE_TYPE_HERO_ZSZB) send<c2s::hero_addition_equip_level>(part);
}
i64 ForgingSystemController::getEnhancedAllLevel(bool isHero) const {
  i64 sum = 0;
  for (i64 level : (isHero ? state.hero : state.role).partLevels) sum += level;
  return sum;
}
