/*
 * Registers three controllers as modules and turns a refused action into a tip. Tips are written
 * as lines to TipController's log.
 */
#include "qngame/services/Others.h"
#include "qngame/services/Can.h"
#include "qngame/services/TipController.h"

static const Module<TipController> tip{4};
static const Module<TargetTaskController> target{181};
static const Module<NoviceController> novice{116};

// One tip per refusal: a lacking item goes before lacking money, and the text in why is used when
// neither is set.
void refuse(const Can& can) {
  if (can.item)
    the<TipController>().showTipsGetItem(can.item);
  else if (can.money)
    the<TipController>().showTipsGetItem(*can.money);
  else
    the<TipController>().showTip(can.why);
}

void TipController::showTip(std::string text) { log.push_back(std::move(text)); }
void TipController::showTipsGetItem(i64 item) { log.push_back(text("get %s", item)); }
void TipController::showTipsGetItem(Money money) { log.push_back(text("get %s", Money_Name(money))); }
void TipController::showEffect(i64 id, int x, int y) { log.push_back(text("effect %s at %s,%s", id, x, y)); }
void TipController::showTipJumpView(JumpTip tip) {
  log.push_back(text("sources %s", tip.id));
  // An empty callFunc also replaces the former jump.
  jump = std::move(tip.callFunc);
}
void TipController::showItemCommTips(const Item& item, ItemTipOptions) { log.push_back(text("item %s", item.item_type)); }
