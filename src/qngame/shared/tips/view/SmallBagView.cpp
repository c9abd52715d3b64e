/*
 * Shows items in a grid and hands the chosen one to the caller. updateView() fills the grid and
 * keeps the callback; a selection enables the button; take() closes the window and then calls back
 * with the item.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
/// Lets the player choose one of several items: a touch marks an item, and the button takes it.
class SmallBagView : public BaseView {
  struct Cell {
    W node;
  };
  struct {
    W des, btnOk;
    RowList<Cell, Item> items;
  } ui = bound();
  FittedArea fitted{root(), *ui.items};

 public:
  SmallBagView() {
    onClick<&SmallBagView::take>(ui.btnOk);
    ui.items.onDraw([](Cell& cell, const Item& item) { addGloabItemToNode(cell.node, item, {.noEnable = true}); });
    ui.items.onSelect([this](const Item& item) { ui.btnOk->setEnabled(item.item_type); });
  }
  void updateView(const Open::SmallBagView& how) {
    root().setText(how.choice.title);
    root().lettering = how.choice.titlePath;
    ui.des->setText(how.choice.descStr);
    auto items = how.choice.itemDatas;
    // Fills the grid with empty items up to the capacity: 2 items and a capacity of 20 give 18
    // empty cells. More items than that are all kept, and an empty list stays empty.
    if (!items.empty()) items.resize(std::max(items.size(), how.choice.capacity));
    ui.items.show(std::move(items));
    fitted.fit(*ui.items);
    // Each opening starts with a disabled button; onSelect() enables it for an item_type other
    // than 0, so an empty cell can't be taken.
    ui.btnOk->setEnabled(false);
    onTaken = how.choice.clickFunc;
  }

 private:
  void take() {
    const auto chosen = ui.items.selected();
    if (!chosen || !chosen->item_type) return;
    // Item and callback are copied before close(), so the callback may open this window again with
    // other items.
    const Item item = *chosen;
    const auto call = onTaken;
    close();
    if (call) call(item);
  }
  std::function<void(const Item&)> onTaken;
};
const View<SmallBagView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::SmallBagView{
    {.title = "选择铭文", .descStr = "选择需要镌刻的铭文", .itemDatas = {{.item_type = 3010020}, {.item_type = 3010030}}}}};
}  // namespace
