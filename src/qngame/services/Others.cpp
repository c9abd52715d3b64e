#include "qngame/services/Others.h"
#include "qngame/services/Can.h"
#include "qngame/services/TipController.h"

static const Service<MainPlayData> player{Life::Game, 5};
static const Service<MainHeroData> hero{Life::Game, 6};
static const Module<TipController> tip{4};
static const Module<RoleController> role{44};
static const Module<TargetTaskController> target{181};
static const Module<NoviceController> novice{116};

void refuse(const Can& can) {
  if (can.item)
    the<TipController>().showTipsGetItem(can.item);
  else
    the<TipController>().showTip(can.why);
}
