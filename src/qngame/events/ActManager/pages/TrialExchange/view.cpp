/*
 * Shows what a trial's tokens can buy and where to find more of them. The constructor sets how
 * rows are drawn; show() then fills both lists and the token total from the current state. A
 * purchase sends only the ware's operation, and the server looks up the price and checks the deal
 * itself.
 */
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TrialExchange/TrialExchange.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
constexpr std::string_view tokenPicture = "<img src='common_cqbIcon.png' width=36 height=36></img>";
/// The page 试炼兑换.
class ActSubType_116 : public ActPage<TrialExchange> {
  using Ware = TrialExchange::Ware;
  struct Cell {
    W item, lab_req, lab_num, btn;
  };
  struct Way {
    W name, icon, gotoBtn;
  };
  struct {
    RowList<Cell, Ware> list;
    W lab_wbc;
    RowList<Way, i64> itemList;  // its data are links to where tokens can be found
  } ui = bound();

 public:
  ActSubType_116() {
    ui.list.onDraw([this](Cell& cell, const Ware& ware) {
      addGloabItemToNode(cell.item, nth(itemsOf(ware.goods), 1));
      // Only the first cost is shown and compared, so a ware needs at least one.
      cell.lab_req->setText(
          text("需要：%s%s", tokenPicture, setTextColorExp(text("%s", ware.cost.front().num), ware.isAffordable(), "#00bd16", "#ff1f1f")));
      cell.lab_num->setText(text("剩余：%s", setTextColorExp(text("%s", ware.left), ware.left > 0, "#00bd16", "#ff0000")));
      showDeal(cell.btn, ware, {"兑 换", "兑 换", "已兑完"}, "道具不足");
      // Button and operation are copied, since the click comes after this draw has ended.
      if (isReady(ware)) cell.btn->clicked = [btn = cell.btn, id = ware.operation] { ::request<c2s::exchange_yzsl_prize>(btn, id); };
    });
    ui.itemList.onDraw([this](Way& way, i64 link) {
      const auto row = TransportUtil::linkOf(link);
      way.name->setText(std::string(row->name));
      way.icon->setPictureName(std::string(row->icon));
      way.gotoBtn->clicked = [this, link] { leadTo(link); };
    });
  }

 private:
  void show(const TrialExchange& now) override {
    // The operation identifies a ware, as its position can change: sold-out ones move to the end.
    showInPlace(ui.list, now.wares, &Ware::operation);
    ui.lab_wbc->setText(text("拥有：%s %s", tokenPicture, setTextColorExp(text("%s", now.tokens), now.tokens > 0, "#00bd16", "#ff0000")));
    ui.itemList.show(TransportUtil::openLinks(now.stage->BottomData_id));
  }
};
const ActView<ActSubType_116> page;
}  // namespace
