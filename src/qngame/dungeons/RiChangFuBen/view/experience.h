#pragma once
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/CharacterData.h"

/// What the windows of the experience dungeon share.
inline RiChangFuBenController& fuben() { return the<RiChangFuBenController>(); }
inline i64 expCopy(ExpCopy key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_EXP_COPY, key); }
inline i64 expOf(i64 floor) {
  const auto row = table<ExpFuBenData>().find(floor);
  return row ? row->total_exp : 0;
}
