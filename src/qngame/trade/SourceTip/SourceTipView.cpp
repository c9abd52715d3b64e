#include "core/ui/audio.h"
#include "core/ui/sample.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/trade/SourceTip/SourceTipController.h"

namespace {
/// A piece of god costume, large for two seconds; then it flies off. One more may wait here, others wait in the controller.
class SourceTipView : public BaseView {
  struct {
    W sourceItem1;
  } ui = bound();
  std::deque<SourceGain> gains;
  Widget* shown = nullptr;
  Timer stays;

 public:
  SourceTipView() { ui.sourceItem1->setVisible(false); }
  void updateView(const Open::SourceTipView& how) {
    if (!how.gain.item_type) return;
    if (!gains.empty() && gains.back().item_type == how.gain.item_type)
      gains.back().num += how.gain.num;
    else
      gains.push_back(how.gain);
    const bool isFull = gains.size() > 1;                            // one gain is shown, and one waits here
    the<SourceTipController>().setQueueRemoveMark(QUEUE_1, isFull);  // if true, the controller keeps further gains back
    show();
  }
  /// Something else may have hidden the piece until now. So its two seconds begin anew.
  void onShow() override {
    if (shown) stay();
  }
  void onClose() override { the<SourceTipController>().setQueueRemoveMark(QUEUE_1, false); }

 private:
  void show() {
    const auto& gain = gains.front();
    if (!shown) shown = &root().add(ui.sourceItem1->clone());
    shown->setVisible(true);
    shown->child("itemName").setText(getItemNameTxt(gain.item_type));
    addGloabItemToNode({&shown->child("itemIcon")}, {.item_type = gain.item_type, .item_num = gain.num});
    constexpr i64 burstOfLight = 0;  // as behind all successes
    shown->play({.id = burstOfLight});
    the<Audio>().playEffect("success_2");
    stay();
  }
  void stay() {
    stays = after(2, [this] { flyOff(); });
  }
  void flyOff() {
    constexpr double flight = 0.8;
    if (!isShow()) return;  // onShow() lets the piece stay again
    Widget& gone = *std::exchange(shown, nullptr);
    constexpr int inFront = 100;  // of the next gain
    gone.setOrder(inFront);
    gone.runAction(Action::sequence(
        {Action::together({Action::moveBy(flight, 1000, 0), Action::scaleTo(flight, 0)}), Action::call([&gone] { gone.removeSelf(); })}));
    gains.pop_front();
    the<SourceTipController>().setQueueRemoveMark(QUEUE_1, false);  // lets the controller send the next one
    if (!gains.empty()) show();
  }
};
const View<SourceTipView> view{
    {.order = UI_ORDER_MAIN + 2, .style = Style::None, .comes = Comes::Beside, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::SourceTipView{{.item_type = 60021060, .num = 2}}};
}  // namespace
