#pragma once
#include "qngame/growth/LegendEquip/LegendEquipConst.h"
#include "qngame/shared/growth/PieceStep.h"

/// The player's six supreme pieces. They are found elsewhere, and raised on this page.
struct Supreme {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LegendRxView", 100051130}}};
  static constexpr i64 firstLevel = 5;  // the lowest level of a supreme piece
  std::vector<PieceStep> steps;         // only pieces for which the server is old enough

  Supreme(const Grower& who, const Kind&) {
    for (i64 place : LegendEquipConst::RX_EQUIP_POS) {
      if (!LegendEquipConst::getRXEquipPosIsShow(place, who.player.openDay())) continue;
      const bool isWorn = bool(who.worn(PACKAGE_TYPE_RXSZ, place));
      steps.push_back(isWorn ? stepOfPlace(who, ITEM_SORT_RXSZ, PACKAGE_TYPE_RXSZ, place) : stepWithoutPiece(place));
    }
  }
  bool operator==(const Supreme&) const = default;

 private:
  /// An empty place shows the first piece, which can't be made here.
  static PieceStep stepWithoutPiece(i64 place) {
    PieceStep step;
    step.place = place;
    step.made = getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, place, firstLevel, {});
    step.item = {.item_type = step.made, .grid = place};
    step.package = PACKAGE_TYPE_RXSZ;
    step.refuses("尚未获得");
    return step;
  }
};
