/*
 * Picks the looks of a character in god weapon and armour, and works out the level of a suit. The
 * constructor settles that level once from the pieces; pieceOf and rowOf then look up whatever
 * level they are given.
 */
#include "qngame/growth/LegendEquip/HotBloodSuit.h"

#include "base/color.h"
#include "qngame/growth/LegendEquip/LegendEquipConst.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"

RoleShow dressedInGodPieces(bool hero, GodPieces which) {
  const CharacterData& who = characterOf(hero);
  const Wearer wearer{who.job, who.sex};
  const ItemSort sort = hero ? ITEM_SORT_HERO_SZ : ITEM_SORT_RXSZ;
  const auto missingAt = [&](i64 place) {
    return which == GodPieces::FirstIfMissing ? getTheLegendEquipIdByRules(sort, place, 1, wearer) : ordinaryPieceAt(place, wearer);
  };
  const auto lookOf = [&](i64 place) {
    const auto worn = the<BagController>().getHasWearEquipByPos(place, *packageOf(sort, hero));
    return wornLook(worn ? worn->item_type : missingAt(place), who.job);
  };
  return {.bodyId = lookOf(POSITION_ARMOR), .weaponId = lookOf(POSITION_WEAPON), .sex = who.sex};
}

// `worn` is a reference, so when `of.pieces` is set, `of` must outlive the suit.
HotBloodSuit::HotBloodSuit(const HotBloodPieces& of, i64 suit_type)
    : places(LegendEquipConst::TYPE_TO_PART(suit_type)),
      wearer(of.wearer.job ? of.wearer : mainPlayer()),
      worn(of.pieces ? *of.pieces : the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_RXSZ)) {
  for (i64 place : places) {
    const auto piece = worn.find(place);
    const i64 reached = piece == worn.end() ? 0 : getEquipLevelByItemType(piece->second.item_type);
    // The first place replaces the initial 0, which min could never leave. Levels 5 and 3 give 3;
    // 5 and an empty place give 0.
    level = place == places.front() ? reached : std::min(level, reached);
  }
}
// Needs a suit with places, and TYPE_TO_PART has them only for suit 1.
i64 HotBloodSuit::pieceOf(i64 wanted) const { return getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, places.front(), wanted, wearer); }
Found<SuitTypeData> HotBloodSuit::rowOf(i64 wanted) const {
  const auto piece = getItemData(pieceOf(wanted));
  return piece && piece->suit_idx ? getSuitEquipAttr(piece->suit_idx, wearer.job) : nullptr;
}
