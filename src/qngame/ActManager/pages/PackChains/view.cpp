/*
 * Shows the packs of one day at a time, with the days as tabs. A new model refreshes the tabs and
 * then the packs of the chosen day; choose picks these out of the model's rows, and draw fills a
 * line with price, condition and button. A day is chosen by the player, by a jump from elsewhere,
 * or by show when there is none yet.
 */
#include "core/ui/format.h"
#include "qngame/ActManager/ActPage.h"
#include "qngame/ActManager/pages/PackChains/PackChains.h"
#include "qngame/shared/tips/TipController.h"

namespace {
class ActTypeMRJH : public ActPage<PackChains> {
  using Row = PackChains::Row;
  using Day = PackChains::Day;
  struct Tab {
    W self, name;
  };
  struct Line {
    W item, sale_txt, goldpic_1, goldpic_2, reqVip, btn_lq;
  };
  struct {
    RowList<Tab, const Day*> dayList;
    RowList<Line, Row> list;
  } ui = bound();

 public:
  ActTypeMRJH() {
    ui.dayList.onDraw([this](Tab& tab, const Day* day) {
      tab.name->setText(day->titleName);
      tab.self->redDot = shown().hasOffer(day->index);
    });
    ui.dayList.onSelect([this](const Day* day) { choose(*day); });
    ui.list.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }
  void jump(std::span<const i64> path) override {  // to a day
    // The path's first number is the day's index, not its place among the tabs. An empty path
    // leaves the choice as it is.
    if (!path.empty()) ui.dayList.selectFirst([day = path[0]](const Day* d) { return d->index == day; });
  }

 private:
  void show(const PackChains& now) override {
    ui.dayList.show(now.days);
    // A day already chosen stays so, but its rows may have changed, so they are listed again.
    if (const auto* chosen = ui.dayList.selected())
      choose(**chosen);
    else if (!now.days.empty())
      ui.dayList.selectFirst([&](const Day* day) { return now.hasOffer(day->index) || day == now.days.back(); });
  }
  void choose(const Day& day) {
    std::vector<Row> rows;
    std::ranges::copy_if(shown().rows, std::back_inserter(rows), [&](auto& row) { return row.day == day.index; });
    ui.list.show(std::move(rows));
  }
  void draw(Line& line, const Row& row) {
    const PackChains::Pack& pack = *row.conf;
    addGloabItemToNode(line.item, itemsOf(row.goods).front());
    // An old price of 0 is passed on as 1, so the discount isn't worked out against nothing.
    const auto [whole, tenths] = getDiscountTab(double(pack.req_diamond), double(std::max<i64>(1, pack.old_price)));
    line.sale_txt->setText(row.gift ? "赠送" : text("%s.%s折", whole, tenths));
    line.goldpic_1->setText(text("原价%s", pack.old_price));
    line.goldpic_2->setText(row.gift ? "免费"
                                     : text("现价%s", setTextColorExp(text("%s", pack.req_diamond), shown().diamonds >= pack.req_diamond)));
    // Only the first reason is named: the pack before it, then the sponsor's tier, then the VIP
    // level. A requirement that is absent and one of 0 both count as none, so a pack with tier 2
    // and VIP 3 speaks of the tier alone.
    line.reqVip->setText(!row.unlocked                    ? "需购买前一商品"
                         : pack.req_zzhl_type.value_or(0) ? text("赞助%s档专享", *pack.req_zzhl_type)
                         : pack.req_vip.value_or(0)       ? text("VIP需求:%s", *pack.req_vip)
                                                          : "");
    showDeal(line.btn_lq, row, {row.gift ? "领 取" : "购 买", row.gift ? "领 取" : "购 买", row.gift ? "已领取" : "已购买"},
             [row] { refuse(row.unlocked ? "条件不足" : "需购买前一商品"); });
    // Set after showDeal, so that a button that could be pressed but not paid for doesn't flash.
    line.btn_lq->flash(shown().offers(row));
    // A row that is ready and still not on offer is treated as one for which diamonds are lacking,
    // and its click says so.
    if (isReady(row) && !shown().offers(row)) line.btn_lq->clicked = [] { refuse(Diamond); };
  }
};
const ActView<ActTypeMRJH> daily, third{{.name = "ActSubType_21"}};
}  // namespace
