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
      if (who.worn(PACKAGE_TYPE_RXSZ, place)) {
        steps.push_back(stepOfPlace(who, ITEM_SORT_RXSZ, PACKAGE_TYPE_RXSZ, place));
        continue;
      }
      const i64 type = getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, place, firstLevel, {});
      steps.push_back({{.place = place}, {.item_type = type, .grid = place}, type, PACKAGE_TYPE_RXSZ});
      steps.back().refuses("尚未获得");
    }
  }
  bool operator==(const Supreme&) const = default;
};
