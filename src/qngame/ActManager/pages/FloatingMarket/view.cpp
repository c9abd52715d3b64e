/*
 * Lists the stalls with their goods, their price and what is left of them. The model comes in
 * through show, which hands the stalls to the list, and the drawing set up in the constructor
 * leaves the button to showDeal. A stall that is open but too dear gets a click of its own, which
 * refuses with the item that is lacking.
 */
#include "core/ui/format.h"
#include "qngame/ActManager/ActPage.h"
#include "qngame/ActManager/pages/FloatingMarket/FloatingMarket.h"
#include "qngame/shared/item/ItemData.h"

namespace {
class FloatingMarketPage : public ActPage<FloatingMarket> {
  using Stall = FloatingMarket::Stall;
  struct Booth {
    W goods, name, price, left, buy;
  };
  struct {
    W owned;
    RowList<Booth, Stall> stalls;
  } ui = bound();

 public:
  FloatingMarketPage() {
    ui.stalls.onDraw([this](Booth& booth, const Stall& stall) {
      const Item item = itemsOf(stall.goods).front();
      const Goods& price = stall.cost.front();
      addGloabItemToNode(booth.goods, item);
      booth.name->setText(getItemNameTxt(item.item_type));
      booth.price->setText(text("%s%s", price.num, getItemName(price.itemtype)));
      setTextColor(booth.price, stall.isAffordable());
      booth.left->setText(text("余%s份", stall.left));
      showDeal(booth.buy, stall, {"换  取", "", "已售完"});
      // This and the next line come after showDeal to have the last word. A stall that is locked
      // or sold out keeps what showDeal has set.
      booth.buy->flash(false);
      if (isReady(stall) && !stall.isAffordable()) booth.buy->clicked = [item = price.itemtype] { refuse(item); };
    });
  }

 private:
  void show(const FloatingMarket& now) override {
    // Needs at least one stall, and a price for it; the line at the top speaks of the item the
    // first stall takes.
    const auto& first = now.stalls.front();
    ui.owned->setText(text("持有%s：%s", getItemName(first.cost.front().itemtype), first.owned));
    ui.stalls.show(now.stalls);
  }
};
const ActView<FloatingMarketPage> page{{.name = "FloatingMarket", .layout = "FloatingMarket"}};
}  // namespace
