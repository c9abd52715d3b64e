/*
 * Queues offers and shows them one at a time. New gear in the normal bag that beats the present
 * one joins the end of waiting, and checkHaveDataNeedShow opens the first offer that still makes
 * sense.
 */
#include "qngame/services/changeTipController.h"

#include "core/view.h"
#include "qngame/services/BagController.h"

static const Module<changeTipController> module{108};

void changeTipController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto& item : e.items)
    if (item.type == ITEM_INFO_ADD && judge_is_equip(item)) dealOneTypeEquipData(item);
  checkHaveDataNeedShow();
}
void changeTipController::dealOneTypeEquipData(const Item& item) {
  if (the<BagController>().isBetter(item)) waiting.push_back({ChangeTip::Wear, item});
}
// The bag may change while an offer waits, so the item is looked up again; to be worn, it must
// still be better. Skill popups always pass.
static bool makesSense(const ChangeTip& tip) {
  if (tip.kind != ChangeTip::Wear && tip.kind != ChangeTip::Use) return true;
  const auto item = the<BagController>().getItemDataByItemId(tip.item.item_id);
  return item && item->package_type == PACKAGE_TYPE_NORMAL && (tip.kind == ChangeTip::Use || the<BagController>().isBetter(*item));
}
void changeTipController::checkHaveDataNeedShow() {
  if (the<ViewManager>().getOpenedUI("ChangeTipView")) return;
  while (!waiting.empty()) {
    const auto tip = std::move(waiting.front());
    // Taken out before the test, so outdated offers are dropped on the way.
    waiting.erase(waiting.begin());
    if (makesSense(tip)) return open(Open::ChangeTipView{tip});
  }
}
// Goes ahead of the queue, but still waits while a tip is open.
void changeTipController::showTipView(ChangeTip tip) {
  waiting.insert(waiting.begin(), std::move(tip));
  checkHaveDataNeedShow();
}
void changeTipController::accept(const ChangeTip& tip) {
  // An own callback replaces the usual wearing or using.
  if (tip.callFunc) return tip.callFunc();
  if (tip.kind == ChangeTip::Wear) the<BagController>().equipPutOn(tip.item);
  if (tip.kind == ChangeTip::Use) the<BagController>().useItem(tip.item, tip.item.item_num);
}
