#include "qngame/trade/SourceTip/SourceTipController.h"

#include "core/net/message.h"
#include "core/ui/view.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/trade/Tlby/TlbyController.h"

static const Controller<SourceTipController> controller{209};

static bool isGodCostume(i64 item_type) {
  const i64 sort = getNewItemType(item_type);
  return sort == ITEM_SORT_RXSZ || sort == ITEM_SORT_HERO_SZ;
}

SourceTipController::SourceTipController() { receive<&SourceTipController::synchro_item_num>(); }
void SourceTipController::reset() {
  queues = {};
  draining.stop();
  flight.stop();
}
/// Pieces of god costume (QUEUE_1) are shown in a window, and so is what was in boxes (QUEUE_3). The first drop of another piece flies to
/// its button.
void SourceTipController::show(SourceTipType type, const SourceGain& gain) {
  constexpr double timeToSee = 0.9;  // seconds until the picture flies off; until then it would cover the next one
  if (type == QUEUE_1) return open(Open::SourceTipView{gain});
  if (type == QUEUE_3) return the<TlbyController>().insertXbAward({.item_type = gain.item_type, .item_num = gain.num});
  Widget* button = ask(Ask::getFlightGoal{gain.button});
  if (!button) return;
  the<TipController>().showItemScaleAndFly(gain.item_type, {button});
  setQueueRemoveMark(type, true);  // other gains wait until the picture has flown off
  flight = after(timeToSee, [this, type] { setQueueRemoveMark(type, false); });
}
void SourceTipController::synchro_item_num(const s2c::synchro_item_num& m) {
  const SourceGain gain{.item_type = m.item_type, .num = m.num};
  if (m.source == ITEM_GET_OPEN_TREASURE_BOX || m.source == ITEM_GET_OPEN_SQLH) {
    the<Gains>().hideGain({m.item_type, m.num});  // the popup announces it when it closes
    addSource(QUEUE_3, gain);
  }
  if (m.source != ITEM_GET_TLZZ_DRAW && isGodCostume(m.item_type)) addSource(QUEUE_1, gain);
}
void SourceTipController::addSource(SourceTipType type, const SourceGain& gain) {
  if (gain.item_type) of(type).waiting.push_back(gain);
  const bool areWaiting = std::ranges::any_of(queues, [](auto& queue) { return !queue.waiting.empty(); });
  if (areWaiting && !draining) draining = every(0.1, [this] { drain(); });
}
void SourceTipController::drain() {
  const auto& views = the<ViewManager>();
  const bool isBusy = views.isWindowOpen() || views.isShowingResult() || the<HudController>().getOpenState() || the<Gains>().areHeldBack();
  const auto* front = views.getFrontWindow();
  const bool isBoxShown = front && front->getName() == "xunBaoAwardResult";  // this popup takes in further things from boxes
  if (isBusy && !isBoxShown) return;
  bool wereWaiting = false;
  for (auto type : {QUEUE_1, QUEUE_2, QUEUE_3}) {
    auto& queue = of(type);
    if (queue.waiting.empty()) continue;
    wereWaiting = true;
    if (queue.isPaused || (isBusy && type != QUEUE_3)) continue;
    do {
      const auto gain = queue.waiting.front();
      queue.waiting.pop_front();
      show(type, gain);
    } while (type == QUEUE_3 && !queue.waiting.empty());  // all that was in boxes comes into one popup
  }
  if (!wereWaiting) draining.stop();
}
