#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/trade/LegendVip/LegendVip.h"

class LegendVipController : public BaseController {
 public:
  LegendVipController();
  i64 getLegendVipLevel() const { return LegendVip(myself()).level; }
  // badges
  bool getLegendVipCanUpdate() { return upgrade(); }  // the next level can be reached
  bool getLegendVipCanGet() { return prizes(); }      // the prize of a goal or a chapter can be taken

 private:
  Judged upgrade{[] { return LegendVip(myself()).canUpgrade(); }};
  Judged prizes{[] { return Prestige(myself()).hasPrize(); }};
};
