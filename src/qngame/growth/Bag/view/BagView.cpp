/*
 * Shows the bag's cells and the player's purse. Events about the bag or the player lead through
 * one debounced call to updateView(), which rebuilds the whole list from the controller's current
 * data, so the view keeps no items of its own beyond those in the list.
 */
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/Wearable.h"

namespace {
class BagView : public BaseView {
  struct Cell {
    W node;
  };
  struct {
    W yuanbao, coins, diamonds, cells, none, btnSort;
    RowList<Cell, Item> items;
  } ui = bound();

 public:
  BagView() {
    listen<&BagView::onItems, &BagView::onPlayer>();
    onClick<&BagView::sort>(ui.btnSort);
    ui.items.onDraw([](Cell& cell, const Item& item) {
      addGloabItemToNode(cell.node, item);
      if (item.item_type) the<BagController>().setItemState(cell.node, item);
    });
  }
  void updateView() {
    showItems();
    showPurse();
  }
  /// Scrolls to the piece that has lit the badge.
  void onShow() override {
    const auto& items = ui.items.data();
    // The index in the list is also the row to scroll to, because empty cells have entries, too.
    if (const auto better = std::ranges::find_if(items, isBetterNow); better != items.end())
      ui.items.scrollInto(size_t(better - items.begin()));
  }

 private:
  void showItems() {
    const auto& bag = the<BagController>();
    const auto& carried = bag.getItemDatasByPackageType();
    const i64 capacity = bag.getClientCapacity();
    // Type 0 marks an empty cell. Cells count from 1: with a capacity of 3 and one item in cell 2,
    // the list is empty, item, empty.
    std::vector<Item> places(size_t(capacity), {.item_type = 0});
    for (auto& [place, item] : carried)
      if (place >= 1 && place <= capacity)
        nth(places, place) = item;
      else
        places.push_back(item);  // an item outside the regular cells is shown behind them
    ui.items.show(std::move(places));
    // Items behind the regular cells count as well, so the first number can exceed the capacity.
    ui.cells->setText(text("%s/%s", carried.size(), capacity));
    setTextColor(ui.cells, !bag.pakageIsFull());
    ui.none->setVisible(carried.empty());
  }
  void showPurse() {
    const auto& player = the<MainPlayData>();
    ui.yuanbao->setText(getFormatNum2(player.getPlayerMoneyByType(YuanBao)));
    ui.coins->setText(getFormatNum2(player.getPlayerMoneyByType(GoldCoin)));
    ui.diamonds->setText(getFormatNum2(player.getPlayerMoneyByType(Diamond)));
  }
  void sort() {
    ui.btnSort->rest(1);
    the<BagController>().sortBag();
  }
  void onItems(const Event::UpdateItemEnd& e) {
    if (e.package_type == PACKAGE_TYPE_NORMAL) changed();
  }
  void onPlayer(const Event::PlayerDataUpdate&) { changed(); }
  // Gathers changes in quick succession into one redraw, since each redraw builds the full list
  // again.
  Debounce changed{this, 0.1, [this] { updateView(); }};
};
const View<BagView> view;
}  // namespace
