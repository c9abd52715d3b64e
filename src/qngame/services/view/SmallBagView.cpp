/*
 * Lets the player pick one item from a list and passes it to the caller's callback. A touch sets
 * chosen and redraws the rows, which moves the mark; the button then calls take.
 */
#include "core/view.h"
#include "qngame/services/ItemCell.h"
#include "qngame/services/tipViews.h"

namespace {
/// The player takes one of some items: the first touch marks it, the button takes it.
class SmallBagView : public BaseView {
  struct Cell {
    W self, select;
  };
  struct {
    W des, none, btnOk;
    RowList<Cell, Item> items;
  } ui = bound();

 public:
  SmallBagView() { onClick<&SmallBagView::take>(ui.btnOk); }
  void updateView(const Open::SmallBagView& how) {
    // 0 stands for no choice, so a mark from an earlier opening does not stay.
    choice = how.choice, chosen = 0;
    root().setText(choice.title);
    ui.des->setText(choice.descStr);
    ui.none->setVisible(choice.itemDatas.empty());
    ui.items.onDraw([this](Cell& cell, const Item& item) {
      // The cell takes no touches, leaving them to the row.
      addGloabItemToNode(cell.self, item, {.noEnable = true});
      cell.select->setVisible(item.item_id == chosen);
    });
    ui.items.onClick([this](const Item& item) {
      chosen = item.item_id;
      ui.btnOk->setEnabled(true);
      ui.items.redraw();
    });
    ui.items.show(choice.itemDatas);
    ui.btnOk->setEnabled(false);
  }

 private:
  void take() {
    const auto item = std::ranges::find(choice.itemDatas, chosen, &Item::item_id);
    if (item == choice.itemDatas.end()) return;
    // Callback and item are copied first, because the callback may open this window again and
    // overwrite choice.
    const auto call = choice.clickFunc;
    const Item taken = *item;
    close();
    if (call) call(taken);
  }
  SmallBag choice;
  i64 chosen = 0;
};
const View<SmallBagView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
