/*
 * Lets the player choose a beast's head, collect it or raise its stars, and raise the master of
 * the collection. One BeastHeads fills the whole page: the chosen head sets name, stars,
 * attributes, cost and suit, while the master's part is the same for each choice. Heads are raised
 * through GrowthPage and raise(). The master isn't among the steps, so it has its own button,
 * check and request.
 */
#include "core/ui/stars.h"
#include "qngame/growth/Collection/BeastHeads.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/SuitTip.h"

namespace {
class BeastHeadView : public GrowthPage<BeastHeads> {
  struct Cell {
    W self, select, icon, star;
  };
  struct {
    W name, stars, cost, btnUp, btnWays, suits, masterLevel, masterGain, masterCost, btnMaster;
    AttributeRows now, next;
    RowList<Cell, BeastHeads::Head> heads;
  } ui = bound();

 public:
  BeastHeadView() {
    raisesBy(ui.btnUp);
    celebratesBy(Success::BurstAndBlow);
    onClick<&BeastHeadView::raiseMaster>(ui.btnMaster);
    constexpr i64 noUsualWays = 0;
    ui.btnWays->clicked = [this] { showSourcesOf(ui.btnWays, getStep().item.item_type, noUsualWays); };
    ui.heads.onClick([this](const BeastHeads::Head& head) { choose(head.place); });
    ui.heads.onDraw([this](Cell& cell, const BeastHeads::Head& head) {
      addGloabItemToNode(cell.icon, {.item_type = head.item.item_type}, {.noEnable = true, .isCollected = true});
      // Level 0 means not collected: a collected head has at least one star in these texts.
      cell.icon->grey = !head.level;
      cell.star->setText(head.level ? text("%s星", head.level) : "未收集");
      // The place identifies a head, so the mark stays on it when its stars change.
      cell.select->setVisible(head.place == getStep().place);
      cell.self->redDot = head.isReady();
    });
  }

 private:
  void show(const BeastHeads& all, const BeastHeads::Head& head) override {
    const int job = int(characterOf(kind.hero).job);
    ui.heads.show(all.steps);
    ui.name->setText(getItemNameTxt(head.item.item_type));
    updataXingXing(ui.stars, {.lit = head.level, .side = 30});
    ui.now.showNow(head, job);
    ui.next.show(head.nextAttrId, job);
    ui.cost->setText(head.top ? "" : text("消耗：%s %s", getItemName(head.cost().itemtype), head.cost().text()));
    ui.btnUp->setEnabled(!head.top);
    // Collecting and raising differ only in the words: raise() sends the same message with the
    // head's place for both.
    const auto raiseOrCollect = head.level ? "升 星" : "收 集";
    ui.btnUp->setText(head.top ? "已满星" : raiseOrCollect);
    showMaster(all.master);
    ui.suits->own<widgetSuitTip>().updateSuitInfo(
        {.item_type = head.item.item_type, .suitIds = {BeastHeads::wholeSuit}, .isDress = true, .perLine = 3});
  }
  void showMaster(const BeastHeads::Master& master) {
    const auto gainOf = [](i64 attributes, double share) {
      // A power of 0 drops the second half of the text, so no empty gain is named.
      const i64 power = fightCapacity(attributes);  // 0 for taoists, who get only the share
      return text("兽首属性+%s%%%s", share, power ? text("　战力+%s", power) : "");
    };
    ui.masterLevel->setText(text("%s级", master.level));
    // At level 0 there is no gain to name yet, but the line for the next level still shows what
    // the first one brings.
    const std::string now = master.level ? gainOf(master.attrId, master.share) : "尚未激活";
    ui.masterGain->setText(master.top ? now : text("%s<br/>下级：%s", now, gainOf(master.nextAttrId, master.nextShare)));
    ui.masterCost->setText(master.top ? "" : text("消耗：%s %s", getItemName(master.cost().itemtype), master.cost().text()));
    ui.btnMaster->setText(master.top ? "已满级" : "提  升");
    // Only the look changes here, while btnUp is really disabled. The condition itself goes along
    // with the request in raiseMaster().
    ui.btnMaster->grey = !master.isReady();
    ui.btnMaster->flash(master.isReady());
  }
  void raiseMaster() { request<c2s::raise_collection_master>(ui.btnMaster, shown().master.can()); }
  void raise(const BeastHeads::Head& head) override { send<c2s::raise_beast_head>(head.place); }
  Widget* raisedRow() override { return ui.heads.rowOf(getStep()); }
};
// masterOf() reads the master's level from this message. Its default of 0 stands for a master who
// isn't active yet.
const Told<s2c::collection_master> known;
const GrowthPages<BeastHeadView> pages;
// Builds a new BeastHeads from the player whenever the badge is asked, so it doesn't depend on an
// open page. It covers the master only; the heads show their own red dots in the list.
const Badges badges{
    [] { the<FactsController>().addBadge(BeastHeads::kinds[0].badge, [] { return BeastHeads({myself()}).master.isReady(); }); }};
}  // namespace
