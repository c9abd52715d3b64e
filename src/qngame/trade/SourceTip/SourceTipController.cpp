#include "qngame/trade/SourceTip/SourceTipController.h"

#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Tlby/messages.h"

static const Controller<SourceTipController> controller{209};

static bool isGodCostume(i64 item_type) {
  const i64 sort = getNewItemType(item_type);
  return sort == ITEM_SORT_RXSZ || sort == ITEM_SORT_HERO_SZ;
}
static bool isTold(SourceTipType type, const SourceGain& gain) {
  switch (type) {
    case QUEUE_1: return gain.source != ITEM_GET_TLZZ_DRAW && isGodCostume(gain.item_type);
    case QUEUE_2: return true;
    case QUEUE_3: return gain.source == ITEM_GET_OPEN_TREASURE_BOX || gain.source == ITEM_GET_OPEN_SQLH;
  }
  return false;
}
static void tell(SourceTipType type, const SourceGain& gain) {
  switch (type) {
    case QUEUE_1: return open(Open::SourceTipView{gain});
    case QUEUE_2: return the<TipController>().showItemScaleAndFly(gain.item_type, {ask(Ask::getRSystemBtn{gain.button})});
    case QUEUE_3: return ask(Ask::insertXbAward{gain.item_type, gain.num});
  }
}

SourceTipController::SourceTipController() { listen<&SourceTipController::onItems, &SourceTipController::onPlayer>(); }
void SourceTipController::reset() {
  queues = {};
  draining.stop();
}
void SourceTipController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto& item : e.items)
    if (item.type == ITEM_INFO_ADD) addSource(QUEUE_1, {item.item_type, item.item_num});
}
/// Other money comes all the time.
void SourceTipController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key != ROLEATTRIB_DIAMOND) return;
  const i64 before = std::exchange(diamonds, e.value);
  if (the<MainPlayData>().login_finish && e.value > before) the<TipController>().showGain({Diamond, e.value - before});
}
void SourceTipController::addSource(SourceTipType type, const SourceGain& gain) {
  if (gain.item_type && isTold(type, gain)) of(type).waiting.push_back(gain);
  const bool any = std::ranges::any_of(queues, [](auto& queue) { return !queue.waiting.empty(); });
  if (any && !draining) draining = every(0.01, [this] { drain(); });
}
void SourceTipController::drain() {
  bool any = false;
  for (auto type : {QUEUE_1, QUEUE_2, QUEUE_3}) {
    auto& queue = of(type);
    if (queue.waiting.empty()) continue;
    any = true;
    if (queue.marked || queue.blocked) continue;
    const auto gain = queue.waiting.front();
    queue.waiting.pop_front();
    tell(type, gain);
  }
  if (!any) draining.stop();
}
