#include "core/ui/view.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Prizes of bosses that the full bag had no room for. After a night of hunting, these are a thousand items of some dozen kinds.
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
    ui.btn_get->clicked = [this] {
      take(allKinds);
      restUntilAnswer({ui.btn_get});
    };
    ui.items.onDraw([](Cell& cell, const Item& item) {
      addGloabItemToNode(cell.node, item, {.onClickFunc = [item] {
                           the<TipController>().showItemCommTips(
                               item, {.rightBtnTxt = "取  出", .rightCallBack = [item] { take(item.item_type); }});
                         }});
    });
  }
  void updateView() {
    std::vector<Item> items;
    for (auto& item : stored())  // sorted, so that equal items follow each other
      if (items.empty() || items.back().item_type != item.item_type)
        items.push_back(item);
      else
        items.back().item_num += item.item_num;
    ui.none->setVisible(items.empty());
    ui.btn_get->setEnabled(!items.empty());
    ui.items.show(items);
  }

 private:
  static std::vector<Item> stored() { return the<BagController>().sortTheXunBaoDataShow(PACKAGE_TYPE_BOSS_PRIZE_STORAGE); }
  static constexpr i64 allKinds = 0;
  /// Takes as many items of this kind as the bag has room for. With allKinds, begins with items that can share a cell.
  static void take(i64 kind) {
    const auto& bag = the<BagController>();
    i64 room = bag.getFreeCells();
    bool isFull = false;
    auto items = stored();
    std::ranges::stable_partition(items, [](auto& item) { return !isSingle(item.item_type); });
    for (auto& item : items) {
      if (kind != allKinds && item.item_type != kind) continue;
      const bool joins = !isSingle(item.item_type) && bag.getItemCount(item.item_type);
      if (!joins && room <= 0) {
        isFull = true;
        continue;
      }
      if (!joins) --room;
      send<c2s::treasure_storage_get>(item.item_id);
    }
    if (isFull) the<TipController>().showTip("你背包已满，请整理");
  }
};
const View<BossEqAwardCKView> view{{.style = Style::Prop}};
}  // namespace
