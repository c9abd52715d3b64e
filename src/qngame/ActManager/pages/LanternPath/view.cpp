/*
 * Shows the row of lanterns with their two gifts, the oil poured towards the next one, and the
 * offer to become the boat's owner. Pouring is asked for directly, becoming the owner only after a
 * confirmation, and the gifts through showDeal. The texts, bar and buttons are set anew in show
 * from the model it is given.
 */
#include "qngame/ActManager/pages/LanternPath/LanternPath.h"

#include "qngame/ActManager/ActPage.h"
#include "qngame/shared/tips/TipController.h"

namespace {
class LanternPathPage : public ActPage<LanternPath> {
  using Lantern = LanternPath::Lantern;
  struct Column {
    W number, need, free, takeFree, patron, takePatron;
  };
  struct {
    W lit, bar, oil, pour, patronDes, become;
    RowList<Column, Lantern> lanterns;
  } ui = bound();

 public:
  LanternPathPage() {
    ui.lanterns.onDraw([this](Column& column, const Lantern& lantern) { draw(column, lantern); });
    onClick<&LanternPathPage::pour>(ui.pour);
    onClick<&LanternPathPage::become>(ui.become);
  }

 private:
  void show(const LanternPath& now) override {
    // Lanterns are lit in order, so the number lit is also the index of the next: with 2 of 5
    // burning it is 2, the third lantern. When they all burn that would be past the end, and the
    // last one is taken.
    const i64 lit = now.lit(), next = now.lanterns[size_t(now.isFull() ? lit - 1 : lit)].oil;
    ui.lit->setText(text("已点亮%s/%s盏", lit, now.lanterns.size()));
    // Both numbers count from the very first oil, so the bar doesn't start again at 0 after a
    // lantern is lit.
    ui.bar->setProgress(double(now.poured), double(next));
    ui.oil->setText(text("%s/%s", now.poured, next));
    ui.pour->setText(text("添灯油(%s)", now.oil));
    ui.pour->setEnabled(!now.isFull());
    ui.pour->flash(now.oil && !now.isFull());
    const bool owns = now.owner.claim == Claim::Taken;
    ui.patronDes->setText(owns ? "你是这艘船的船东，每盏灯另有一份谢礼。" : "成为船东，已点亮的灯也会补上船东的谢礼。");
    ui.become->setVisible(!owns);
    ui.become->setEnabled(true);
    // Has to be asked before the list is filled. The list goes to the last burning lantern only
    // this once, so later updates leave it where the player has scrolled; with none burning it
    // goes to the first.
    const bool first = ui.lanterns.data().empty();
    ui.lanterns.show(now.lanterns);
    if (first) ui.lanterns.scrollTo(size_t(std::max<i64>(0, lit - 1)));
  }
  void draw(Column& column, const Lantern& lantern) {
    column.number->setText(text("第%s盏", lantern.number));
    column.need->setText(text("%s灯油", lantern.oil));
    // Here and below, each lantern needs at least one item in either gift.
    addGloabItemToNode(column.free, itemsOf(lantern.free.goods).front());
    addGloabItemToNode(column.patron, itemsOf(lantern.patron.goods).front());
    showDeal(column.takeFree, lantern.free);
    showDeal(column.takePatron, lantern.patron);
  }
  void pour() {
    if (!shown().oil) return refuse(LanternPath::oilItem);
    request(ui.pour, LanternPath::Pour);
  }
  void become() {
    // The price shown comes from the same deal the page holds, and nothing is sent until the first
    // button is pressed.
    the<TipController>().showConfirm({.text = text("确定花费%s钻石成为船东吗？", shown().owner.cost.front().num),
                                      .onFirst = guard([this] { request(ui.become, LanternPath::BecomeOwner); })});
  }
};
const ActView<LanternPathPage> page{{.name = "LanternPath", .layout = "LanternPath"}};
}  // namespace
