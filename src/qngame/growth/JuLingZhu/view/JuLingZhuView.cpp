/*
 * Two popups share this file. The bead window redraws on a timer and on each FactsChange; its
 * button takes the stored experience if a bead is worn, and otherwise puts on a bead from the bag
 * or offers to buy one. The pill window looks up a usable pill for the player or the hero when it
 * updates, keeps it, and uses it when the button is clicked.
 */
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "platform/widget/brush.h"
#include "qngame/growth/JuLingZhu/JuLingZhuController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Shows how much experience the bead holds, and empties it.
class JuLingZhuView : public BaseView {
  struct {
    W wt4, bead, exp, uses, btnGet;
  } ui = bound();
  static constexpr i64 firstBead = 35010010;
  // The layout's own height and lower edge. They are read once, because updateView() changes the
  // size and position of wt4 and would otherwise measure against its own last result. They read
  // ui, so they must be declared after it.
  const float full = ui.wt4->height, bottom = ui.wt4->y + ui.wt4->height;
  const Timer refresher = every(1, [this] { updateView(); });

 public:
  JuLingZhuView() {
    onClick<&JuLingZhuView::take>(ui.btnGet);
    ui.bead->clicked = [] {  // the tip can take the bead off, so that the workshop can improve it
      if (const auto worn = the<BagController>().getHasWearEquipByPos(1, PACKAGE_TYPE_EXP_BEAD))
        the<TipController>().showItemCommTips(*worn);
    };
    // wt4 covers the bead's picture from below, as high as the bead is full.
    ui.wt4->paint = [this](Brush& brush) { brush.fill({0, 0, ui.wt4->width, ui.wt4->height}, Skin::gold.with(0.7)); };
    listen<&JuLingZhuView::onFacts>();
  }
  void updateView() {
    const ExpBead now(myself());
    ui.exp->setText(now.level ? text("<font align = center>%s/%s</font>", getFormatNum(now.held), getFormatNum(now.most))
                              : "<font align = center>尚未佩戴经验灵珠</font>");
    ui.uses->setText(text("今日还可领取%s次", now.usesLeft));
    ui.uses->setVisible(now.level > 0);
    // With full = 200 and 30 of 120 held, filled is 50. Without a capacity it is 0, which also
    // avoids a division by zero.
    const float filled = now.most ? full * float(now.held) / float(now.most) : 0;
    ui.wt4->setSize(ui.wt4->width, filled);
    // y grows downwards, so the top edge moves up by the filled height while the lower edge stays
    // in place.
    ui.wt4->setPosition(ui.wt4->x, bottom - filled);
    ui.btnGet->redDot = bool(now.canTake());
    ui.btnGet->setText(now.level ? "领  取" : wordForGettingABead());
  }
  void onClose() override { the<JuLingZhuController>().resetJlzDelayRefreshTimer(); }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  static Found<Item> beadInBag() {
    for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType())
      if (packageFor(item.item_type, OfPlayer) == PACKAGE_TYPE_EXP_BEAD) return &item;
    return {};
  }
  static const char* wordForGettingABead() { return beadInBag() ? "佩  戴" : "购买灵珠"; }
  // Looks in the bag first, so that nobody is sent to buy a bead they already have. Whether the
  // player could wear the first bead is checked before the purchase is offered.
  static void wearOrBuyBead() {
    if (const auto bead = beadInBag()) return the<BagController>().equipPutOn(*bead);
    if (const Can can = CheckCanEquipOn({.item_type = firstBead}, the<MainPlayData>()); !can) return refuse(can);
    the<TipController>().showQuickBuyTips(firstBead, 1);
  }
  // Judges the bead anew at the click, since the window may show an older state. A refusal leaves
  // the window open; it closes only after the request is sent.
  void take() {
    const ExpBead now(myself());
    if (!now.level) return wearOrBuyBead();
    if (const Can can = now.canTake(); !can) return refuse(can);
    send<c2s::take_item_exp>();
    close();
  }
};
const View<JuLingZhuView> bead{{.style = Style::Prop, .sys_id = {29, 7}}};

/// Offers a pill that the player or the hero can use now.
class JingyanZsView : public BaseView {
  struct {
    W itembase, myInput, btnSure;
  } ui = bound();
  const bool hero;
  // The pill that updateView() found last. While its item_type is 0, use() only closes the window.
  Item pill;

 public:
  explicit JingyanZsView(bool hero) : hero(hero) { onClick<&JingyanZsView::use>(ui.btnSure); }
  void updateView() {
    const auto found = getCanUSeJingyanZsItem(myself(), hero);
    ui.btnSure->setText(found ? "使  用" : "确  定");
    if (!found) return ui.myInput->setText("<font align='center'>背包中没有可用的直升丹</font>");
    pill = *found;
    addGloabItemToNode(ui.itembase, pill);
    ui.myInput->setText(
        text("<font align='center'>背包拥有<font color='#00ff00'>%s</font>，使用后%s<font color='#00ff00'>直升10级</font></font>",
             getItemName(pill.item_type), hero ? "英雄" : "主角"));
  }

 private:
  void use() {
    if (pill.item_type) the<BagController>().useItem(pill);
    close();
  }
};
const View<JingyanZsView, OfPlayer> role{{.style = Style::Prop}};
// The hero's window needs a name of its own but borrows the player's layout.
const View<JingyanZsView, OfHero> hero{{.name = "HeroJingyanZsView", .layout = "JingyanZsView", .style = Style::Prop}};
}  // namespace
