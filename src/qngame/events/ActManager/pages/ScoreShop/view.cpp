/*
 * Draws two shops with one page class: one takes an item, the other points, and an item of 0 in
 * the facts tells them apart. That choice decides the coin, the labels, where the lower button
 * leads and which message an exchange sends. show() passes the wares to the list, which calls
 * draw() for its cells.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/ScoreShop/ScoreShop.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"

namespace {
/// The page 珍宝阁 or 猎魔兑换.
class ActSubType_38 : public ActPage<ScoreShop> {
  using Ware = ScoreShop::Ware;
  struct Cell {
    W item, lab_req, lab_num, btn;
  };
  struct {
    RowList<Cell, Ware> list;
    W lab_wbc, btnBuy;
  } ui = bound();

 public:
  ActSubType_38() {
    ui.btnBuy->clicked = [this] {
      constexpr i64 atOnce = 10;
      if (isForPoints()) return leadTo(TransportUtil::wayTo(SYS_JIZHANBOSS));  // points come from monsters, so the button leads to them
      the<TipController>().showQuickBuyTips(shown().item, atOnce);
    };
    ui.list.onDraw([this](Cell& cell, const Ware& ware) { draw(cell, ware); });
  }

 private:
  bool isForPoints() const { return !shown().item; }
  std::string_view coin() const {
    return isForPoints() ? "<img src='common_TlbyIcon.png' width=45 height=39></img>"
                         : "<img src='merge_server_act_icon38.png' width=30 height=32></img>";
  }
  std::string currency() const { return isForPoints() ? "积分" : getItemName(shown().item); }
  void draw(Cell& cell, const Ware& ware) {
    const i64 needs = ware.conf->req_num;
    const bool isLimited = ware.conf->exchange_times.has_value();
    addGloabItemToNode(cell.item, nth(itemsOf(ware.goods), 1));
    cell.lab_req->setText(text("<font align=center>需要：%s%s</font>", coin(),
                               setTextColorExp(text("%s", needs), shown().have >= needs, "#00bd16", "#ff1f1f")));
    // Wares without a limit hold 99 in left, which isn't a real remainder, so they show no number.
    cell.lab_num->setText(
        isLimited ? text("<font align=center>剩余：%s</font>", setTextColorExp(text("%s", ware.left), ware.left > 0, "#00bd16", "#ff1f1f"))
                  : "");
    showDeal(cell.btn, ware, {"兑 换", "兑 换", "已兑完"}, text("%s不足", currency()));
    // Has to come after showDeal(), which would otherwise replace this handler. If the ware isn't
    // ready, the handler from showDeal() stays. The leading colons pick the free function instead
    // of the page's own request().
    if (isReady(ware) && isForPoints())  // the button sends another message than showDeal() has given it
      cell.btn->clicked = [btn = cell.btn, n = ware.operation] { ::request<c2s::exchange_mt_score_prize>(btn, n); };
  }
  void show(const ScoreShop& now) override {
    ui.list.show(now.wares);
    const std::string label = isForPoints() ? "我的积分" : "拥有" + currency();
    ui.lab_wbc->setText(
        text("<font align=center>%s：%s</font>", label, setTextColorExp(text("%s", now.have), now.have > 0, "#00bd16", "#ff0000")));
    ui.btnBuy->setText(isForPoints() ? "前 往" : "购 买");  // points come from monsters, to which the button leads
    if (isForPoints()) showWay(ui.btnBuy, TransportUtil::wayTo(SYS_JIZHANBOSS));
  }
};
// The second view has the name that takesPoints() looks for, so the same class becomes the shop
// for points there.
const ActView<ActSubType_38> pavilion, points{{.name = "ActSubType_53"}};
}  // namespace
