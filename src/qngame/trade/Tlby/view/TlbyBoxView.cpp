#include "core/ui/motion.h"
#include "core/ui/view.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// Eight prizes around an arrow, which stops at the one that the server has picked.
class TlbyBoxView : public BaseView {
  struct Prize {
    W icon, flag;
  };
  struct {
    std::array<W, 8> prize_;
    W arrow, count, condition, btnEnter;
  } ui = bound();
  std::array<Prize, 8> prizes;
  i64 box = 1;

 public:
  TlbyBoxView() {
    listen<&TlbyBoxView::onPicked>();
    onClick<&TlbyBoxView::enter>(ui.btnEnter);
    for (size_t i = 0; i < prizes.size(); ++i) bindWidgets(&prizes[i], reflect::fields<Prize>, *ui.prize_[i]);
  }
  void updateView(const Open::TlbyBoxView& how) {
    box = how.box;
    const auto row = hunt().row();
    ui.count->setText("<font align=center>开启8次奖励全部拿走</font>");
    ui.condition->setText("<font align=center color='#969696'>次数通过寻龙秘宝获得</font>");
    const bool reached = row && hasPlace(row->box_counts, box) && hunt()[HUNT_DRAWS] >= nth(row->box_counts, box);
    ui.btnEnter->setEnabled(reached && hunt().stateOf(box) != Claim::Taken);
    showPrizes();
  }

 private:
  void showPrizes() {
    for (size_t i = 0; i < prizes.size(); ++i) {
      const i64 prize = i64(i) + 1;
      const Item item = wishOf(prize);
      addGloabItemToNode(prizes[i].icon, item).showState(the<BagController>().getIconPathByItemTypeId(item.item_type));
      prizes[i].flag->setVisible(hunt().isWished(prize));
    }
  }
  void enter() { request<c2s::take_xb_times_prize>(ui.btnEnter, box); }
  void onPicked(const Event::WishedFor& e) {
    constexpr double up = -90, turns = 3, seconds = 2.5, share = 45,
                     middle = 23;  // its picture points to the right, the first prize is left of the top
    ui.btnEnter->setEnabled(false);
    the<Gains>().waitFor(seconds);
    ui.arrow->rotation = up;
    runOut(ui.arrow, seconds, 360 * turns + share * double(e.prize - 1) - middle, guard([this] { showPrizes(); }));
  }
};
const View<TlbyBoxView> boxDraw{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
