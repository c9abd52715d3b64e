#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// Eight prizes around an arrow, which stops at the one that the server has picked.
class TlbyBoxView : public BaseView {
  struct Prize {
    W icon, flag;
  };
  struct {
    RowList<Prize, i64> prizes;
    W arrow, count, condition, btnEnter;
  } ui = bound();
  i64 box = 1;

 public:
  TlbyBoxView() {
    listen<&TlbyBoxView::onPicked>();
    onClick<&TlbyBoxView::enter>(ui.btnEnter);
    ui.prizes.onDraw([](Prize& cell, i64 prize) {
      const Item item = wishOf(prize);
      addGloabItemToNode(cell.icon, item).showState(the<BagController>().getIconPathByItemTypeId(item.item_type));
      cell.flag->setVisible(hunt().isWished(prize));
    });
  }
  void updateView(const Open::TlbyBoxView& how) {
    box = how.box;
    const auto row = hunt().row();
    ui.count->setText("<font align=center>开启8次奖励全部拿走</font>");
    ui.condition->setText("<font align=center color='#969696'>次数通过寻龙秘宝获得</font>");
    const bool reached = row && hasPlace(row->box_counts, box) && hunt()[HUNT_DRAWS] >= nth(row->box_counts, box);
    ui.btnEnter->setEnabled(reached && hunt().stateOf(box) != Claim::Taken);
    ui.prizes.show(row ? std::vector<i64>{1, 2, 3, 4, 5, 6, 7, 8} : std::vector<i64>());
  }

 private:
  void enter() { send<c2s::take_xb_times_prize>(box); }
  void onPicked(const Event::WishedFor& e) {
    constexpr double turns = 3, share = 45, middle = 23;
    ui.btnEnter->setEnabled(false);
    ui.arrow->rotation = 0;
    ui.arrow->runAction(Action::sequence({Action::rotateBy(2.5, 360 * turns + share * double(e.prize - 1) - middle).smooth(),
                                          Action::call(guard([this] { ui.prizes.redraw(); }))}));
  }
};
const View<TlbyBoxView> boxDraw{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
