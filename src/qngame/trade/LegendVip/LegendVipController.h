#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/trade/LegendVip/LegendVip.h"

class LegendVipController : public BaseController {
 public:
  LegendVipController();
  i64 getLegendVipLevel() const { return LegendVip(myself()).level; }
  bool getLegendVipCanUpdate() { return upgrade(); }
  bool getLegendVipCanGet() { return prizes(); }

 private:
  Judged upgrade{[] { return LegendVip(myself()).canUpgrade(); }};
  Judged prizes{[] { return Prestige(myself()).hasPrize(); }};
};
