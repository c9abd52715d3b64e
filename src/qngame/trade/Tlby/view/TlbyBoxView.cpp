#include "core/ui/view.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/WheelHand.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// The wishes of a stage around an arrow, which stops at the one that the server has fulfilled.
class TlbyBoxView : public BaseView {
  struct Prize {
    W icon, flag;
  };
  struct {
    std::array<W, 8> prize_;
    W arrow, count, condition, btnEnter;
  } ui = bound();
  std::array<Prize, 8> prizes;
  Timer turning;

 public:
  TlbyBoxView() {
    drawHand(ui.arrow);
    onClick<&TlbyBoxView::wish>(ui.btnEnter);
    for (size_t i = 0; i < prizes.size(); ++i) bindWidgets(&prizes[i], reflect::fields<Prize>, *ui.prize_[i]);
    ui.count->setText("<font align=center>开启8次奖励全部拿走</font>");
    ui.condition->setText("<font align=center color='#969696'>次数通过寻龙秘宝获得</font>");
  }
  void updateView(const Open::TlbyBoxView& how) {
    for (size_t i = 0; i < prizes.size(); ++i) {
      const i64 prize = i64(i) + 1;
      const Item item = wishOf(prize);
      addGloabItemToNode(prizes[i].icon, item).showState(the<BagController>().getIconPathByItemTypeId(item.item_type));
      prizes[i].flag->setVisible(hunt().isWished(prize) && prize != how.fulfilled);
    }
    const bool wasWishFulfilled = hasPlace(prizes, how.fulfilled);  // 0 means that the player has only opened the window
    if (wasWishFulfilled)
      turnTo(how.fulfilled);
    else
      enableWish();
  }

 private:
  void enableWish() { ui.btnEnter->setEnabled(hunt().wishesLeft() > 0); }
  void wish() { request<c2s::take_xycj_prize>(ui.btnEnter); }
  void turnTo(i64 prize) {
    constexpr double share = 45, first = -23;  // degrees from one wish to the next; the first stands left of the top
    ui.btnEnter->setEnabled(false);
    turning = after(turnHand(ui.arrow, first + share * double(prize - 1), Turn::Braking), [this, prize] {
      nth(prizes, prize).flag->setVisible(true);
      showWon(nth(ui.prize_, prize));
      enableWish();
    });
  }
};
const View<TlbyBoxView> wheel{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
