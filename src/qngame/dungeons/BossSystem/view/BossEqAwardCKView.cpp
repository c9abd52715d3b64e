#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// What bosses gave while the bag was full, until the player takes it.
class BossEqAwardCKView : public BaseView {
  struct Cell {
    W node;
  };
  struct {
    W btn_get, none;
    RowList<Cell, Item> items;
  } ui = bound();

 public:
  BossEqAwardCKView() {
    on<Event::UpdateItemEnd, PACKAGE_TYPE_BOSS_PRIZE_STORAGE, &BossEqAwardCKView::updateView>();
    onClick<&BossEqAwardCKView::takeAll>(ui.btn_get);
    ui.items.onDraw([](Cell& cell, const Item& item) {
      addGloabItemToNode(cell.node, item, {.onClickFunc = [item] {
                           the<TipController>().showItemCommTips(item, {.rightBtnTxt = "取  出", .rightCallBack = [item] { take(item); }});
                         }});
    });
  }
  void updateView() {
    const auto items = the<BagController>().sortTheXunBaoDataShow(PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
    ui.none->setVisible(items.empty());
    ui.btn_get->setEnabled(!items.empty());
    ui.items.show(items);
  }

 private:
  static void take(const Item& item) { send<c2s::treasure_storage_get>(item.item_id); }
  void takeAll() {
    if (the<BagController>().pakageIsFull()) return the<TipController>().showTip("你背包已满，请整理");
    const auto items = ui.items.data();
    for (auto& item : items) take(item);
  }
};
const View<BossEqAwardCKView> view{{.style = Style::Prop}};
}  // namespace
