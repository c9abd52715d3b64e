/*
 * Lists the wares on sale, with their old and new price and how many may still be bought. The
 * wares are sorted by claim in show, and the drawing gives each button what fits its state: a way
 * to the sponsor's page, a purchase, or a refusal for want of diamonds.
 */
#include "core/ui/format.h"
#include "qngame/ActManager/ActPage.h"
#include "qngame/ActManager/messages.h"
#include "qngame/ActManager/pages/TimedSale/TimedSale.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
class ActSubType_52 : public ActPage<TimedSale> {
  using Ware = TimedSale::Ware;
  struct Cell {
    W name, price, old, left, btn;
    AwardList items;
  };
  struct {
    RowList<Cell, Ware> list;
  } ui = bound();

 public:
  ActSubType_52() {
    ui.list.onDraw([this](Cell& cell, const Ware& ware) {
      const bool rich = shown().diamonds >= ware.tier->req_diamond;
      cell.name->setText(ware.tier->name);
      cell.items.show(itemsOf(ware.goods));
      cell.old->setText(text("原价%s", ware.tier->old_req_diamond));
      cell.price->setText(text("现价%s钻石", setTextColorExp(text("%s", ware.tier->req_diamond), rich)));
      cell.left->setText(text("<font align=center>限购：%s</font>", setTextColorExp(text("%s", ware.left), ware.left > 0)));
      // The window closes only if the jump reports success; a ware without a link passes 0.
      showDeal(cell.btn, ware, {"购  买", "前往赞助", "已售罄"}, [this, link = ware.tier->zanzu_jump_id.value_or(0)] {
        if (TransportUtil::jump(link)) getWindow().close();
      });
      // The other states keep what showDeal has set; only a ware that is ready has its click
      // replaced.
      if (!isReady(ware)) return;
      cell.btn->clicked = [button = cell.btn, rich, n = ware.operation] {
        if (!rich) return refuse(Diamond);
        button->rest();
        // The operation holds two numbers in one, and the message wants them apart: if perSlot
        // were 10, operation 23 would be sent as 2 and 3.
        send<c2s::buy_limited_time_sale_item>(n / TimedSale::perSlot, n % TimedSale::perSlot);
      };
    });
  }

 private:
  void show(const TimedSale& now) override {
    // A copy is sorted, so the model keeps its own order.
    auto wares = now.wares;
    sortByClaim(wares, [](auto& ware) { return ware.claim; });
    ui.list.show(std::move(wares));
  }
};
const ActView<ActSubType_52> page;
}  // namespace
