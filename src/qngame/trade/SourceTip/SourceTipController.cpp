#include "qngame/trade/SourceTip/SourceTipController.h"

#include "core/ui/view.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/Gains.h"

static const Controller<SourceTipController> controller{209};

static bool isGodCostume(i64 item_type) {
  const i64 sort = getNewItemType(item_type);
  return sort == ITEM_SORT_RXSZ || sort == ITEM_SORT_HERO_SZ;
}

SourceTipController::SourceTipController() { listen<&SourceTipController::onItems>(); }
void SourceTipController::reset() {
  queues = {};
  draining.stop();
  flight.stop();
}
/// Pieces of god costume (QUEUE_1) are shown in a window. The first drop of another piece flies to its button.
void SourceTipController::show(SourceTipType type, const SourceGain& gain) {
  constexpr double timeToSee = 0.9;  // seconds until the picture flies off; until then it would cover the next one
  if (type == QUEUE_1) return open(Open::SourceTipView{gain});
  Widget* button = ask(Ask::getRSystemBtn{gain.button});
  if (!button) return;
  the<TipController>().showItemScaleAndFly(gain.item_type, {button});
  setQueueRemoveMark(type, true);  // other gains wait until the picture has flown off
  flight = after(timeToSee, [this, type] { setQueueRemoveMark(type, false); });
}
void SourceTipController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto& item : e.items)
    if (item.type == ITEM_INFO_ADD && isGodCostume(item.item_type)) addSource(QUEUE_1, {item.item_type, item.item_num});
}
void SourceTipController::addSource(SourceTipType type, const SourceGain& gain) {
  if (gain.item_type) of(type).waiting.push_back(gain);
  const bool areWaiting = std::ranges::any_of(queues, [](auto& queue) { return !queue.waiting.empty(); });
  if (areWaiting && !draining) draining = every(0.1, [this] { drain(); });
}
void SourceTipController::drain() {
  const auto& views = the<ViewManager>();
  if (views.isWindowOpen() || views.isShowingResult() || the<HudController>().getOpenState() || the<Gains>().areHeldBack()) return;
  bool wereWaiting = false;
  for (auto type : {QUEUE_1, QUEUE_2}) {
    auto& queue = of(type);
    if (queue.waiting.empty()) continue;
    wereWaiting = true;
    if (queue.isPaused) continue;
    const auto gain = queue.waiting.front();
    queue.waiting.pop_front();
    show(type, gain);
  }
  if (!wereWaiting) draining.stop();
}
