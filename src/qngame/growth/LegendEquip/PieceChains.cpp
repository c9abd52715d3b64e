#include "qngame/growth/LegendEquip/PieceChains.h"

#include "qngame/growth/LegendEquip/LegendEquipConst.h"
#include "qngame/shared/item/EquipData.h"

static i64 wornLevel(const Grower& who, PackageType package, i64 place) {
  const auto worn = who.worn(package, place);
  return worn ? getEquipLevelByItemType(worn->item_type) : 0;
}
/// The levels of rings to list for a place: the first one, and the one after the worn ring.
static std::vector<i64> ringLevels(i64 worn) {
  if (!worn || worn >= LegendEquipConst::TJ_MAX_LEVEL) return {1};
  return {1, worn + 1};
}
/// The levels of artifacts to list for a place: the second to the fifth, and on to the one after the worn artifact. The first is made in
/// the workshop (Props.h).
static std::vector<i64> artifactLevels(i64 worn) {
  constexpr i64 second = 2, fifth = 5;
  const i64 last = worn < fifth ? fifth : std::min(worn + 1, LegendEquipConst::XY_MAX_LEVEL);
  std::vector<i64> levels;
  for (i64 level = second; level <= last; ++level) levels.push_back(level);
  return levels;
}
PieceChains::PieceChains(const Grower& who, const Kind& kind) {
  const bool areArtifacts = kind.sort == ITEM_SORT_ZZZB;  // otherwise rings
  const i64 shown = who.player.calendar().mergeCount ? i64(kind.places.size()) : kind.beforeMerge;
  for (i64 place : std::span(kind.places).first(size_t(shown))) {
    if (!place) break;  // the list ends here
    const i64 worn = wornLevel(who, kind.package, place);
    i64 number = 0;
    for (i64 level : areArtifacts ? artifactLevels(worn) : ringLevels(worn)) {
      auto step = stepOfTarget(who, kind.package, place, getTheLegendEquipIdByRules(kind.sort, place, level, who.wearer()));
      ++number;
      step.place = entryOf(place, number);
      step.nameWhatIsLacking();
      const bool isOwnedRing = !areArtifacts && worn && level == 1;
      if (isOwnedRing && !isTakenByUpgrades(step.made)) step.refuses("已拥有该特戒");  // a second ring would be of no use
      steps.push_back(std::move(step));
    }
  }
}
