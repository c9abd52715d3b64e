/*
 * Shows the ten equipment parts with their levels, and for the selected one the present and next
 * level, the chance and the cost. Showing the page selects the part to enhance next and fills in
 * everything through refresh() and choose(). Clicks send requests without touching the levels; the
 * server's result plays an effect and releases the button, and its new levels refresh the page.
 * One class serves role and hero, with the worn package fixed at construction.
 */
#include "core/ui/view.h"
#include "qngame/ForgingSystem/ForgingSystemController.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"

namespace {
// oneClickLevel is the level that all parts must have reached before everything can be enhanced
// with one click.
constexpr i64 oneClickLevel = 5, stoneSources = 10011;
constexpr int raisedEffect = 79488, unchangedEffect = 79496, resultEffect = 79498;

ForgingSystemController& forging() { return the<ForgingSystemController>(); }

/// Enhancement page; the role's and the hero's differ by the worn package alone.
class EnhancedPage : public BaseView {
  struct PartRow {
    W icon, name, level, flag, select;
  };
  struct BigPart {
    W self, icon, level;
  };
  struct {
    W lab5, title1, attribute1, title2, attribute2, successRate, condition, suitLevel;
    W btnEnhanced, btnAutoEnhanced, btnEnhancedSuit, img_getAccess;
    BigPart enhancedPart;
    RowList<PartRow, i64> partList;
  } ui = bound();
  // Passed to every query about levels and worn items, and compared with incoming level events, so
  // each page stays with its own character.
  const PackageType package;
  // Part number shown in the columns; onShow() sets it before anything is drawn from it.
  i64 selected = 0;
  // While it runs, btnEnhanced sends no further request.
  Timer sendLock;

 protected:
  explicit EnhancedPage(PackageType worn) : package(worn) {
    using Me = EnhancedPage;
    // Stones may have been gained or spent, so the cost line follows changes in the normal bag.
    on<Event::UpdateItemEnd, PACKAGE_TYPE_NORMAL, &Me::showCost>();
    listen<&Me::onLevels, &Me::onResult>();
    onClick<&Me::enhance>(ui.btnEnhanced);
    onClick<&Me::enhanceAll>(ui.btnAutoEnhanced);
    onClick<&Me::openSuit>(ui.btnEnhancedSuit);
    onClick<&Me::showWorn>(ui.enhancedPart.self);
    onClick<&Me::showSources>(ui.img_getAccess);
    ui.lab5->setText(package == PACKAGE_TYPE_HERO_ZSZB ? "英雄装备列表" : "主角装备列表");
    ui.partList.onClick([this](i64 part) { choose(part); });
    ui.partList.onDraw([this](PartRow& row, i64 part) {
      showPart(row.icon, row.level, part);
      const auto worn = the<BagController>().getHasWearEquipByPos(part, package);
      row.name->setText(worn ? getItemNameTxt(worn->item_type) : "未穿戴");
      // Marks the parts that could be enhanced right now, by the same check that enhance() makes
      // before sending.
      row.flag->setVisible(bool(forging().checkPartIsCanEnhanced(part, package)));
      row.select->setVisible(part == selected);
    });
  }

 private:
  void onShow() override {
    // A lock left from the last time the page was shown would block the first click.
    sendLock.stop();
    // Starts with the part to enhance next, or with the first of the list if none can be enhanced.
    selected = forging().getMinCanEnhancedPart(package).part.value_or(forging().getEnhancedPartList().front());
    refresh();
  }
  void refresh() {
    ui.partList.show(forging().getEnhancedPartList());
    // Redraws the rows too and fills the columns, so a refresh keeps the current selection.
    choose(selected);
    ui.suitLevel->setText(text("Lv.%s", forging().getEnhancedSuitLevel(package)));
    ui.btnEnhancedSuit->flash(bool(forging().checkSuitIsCanEnhanced(package)));
  }
  void choose(i64 part) {
    // Has to come first: drawing the rows, the attribute columns and the cost line all read
    // selected.
    selected = part;
    ui.partList.redraw();
    const i64 level = forging().getEnhancedPartLevel(part, package);
    showPart(ui.enhancedPart.icon, ui.enhancedPart.level, part);
    showLevel(ui.title1, ui.attribute1, level);
    showLevel(ui.title2, ui.attribute2, level + 1);
    const auto next = forging().getEnhancedPartConfig(level + 1);
    // The rate is in ten-thousandths, so dividing 9100 by 100.0 shows 91%. At the highest level
    // there is no next attempt, and the text is empty.
    ui.successRate->setText(next ? text("<font align = center>成功率：<font color = #3ee418>%s%%</font></font>", next->rate / 100.0) : "");
    showCost();
  }
  void showPart(W icon, W level, i64 part) {
    const auto worn = the<BagController>().getHasWearEquipByPos(part, package);
    // An empty place shows a placeholder picture; part 7 shares that of part 6, and part 10 that
    // of part 9.
    icon->setPictureName(worn ? getItemIcon(worn->item_type) : text("normal_equip_%s.png", part == 7 ? 6 : part == 10 ? 9 : part));
    icon->loop(worn ? getShowEffectID(worn->item_type) : 0);
    level->setText(text("+%s", forging().getEnhancedPartLevel(part, package)));
  }
  void showLevel(W title, W attributes, i64 level) {
    const i64 shown = std::max<i64>(level, 1);  // level 0 shows what level 1 gives, as zeros
    // The left column passes the present level and the right one the next. At the highest level
    // the next has no row, and the title says so instead of giving a number.
    title->setText(forging().getEnhancedPartConfig(shown) ? text("强化+%s", level) : "已满级");
    const int job = characterOf(isHeroPackage(package)).job;
    AttrShow show{.job = job};
    // Zeros stand in for the values at level 0, as in 0-0 for an attack range.
    if (!level) show.noValue = "0";
    std::string lines;
    for (auto& line :
         formatTheAttrTabToStrTab(getTheAttrFormatTable(forging().getEnhancedAttributeConf(selected, shown, package), show), show))
      lines += line + "<br/>";
    attributes->setText(lines);
  }
  void showCost() {
    // Reads the level itself instead of being given it, as bag changes also call this method on
    // its own.
    const auto next = forging().getEnhancedPartConfig(forging().getEnhancedPartLevel(selected, package) + 1);
    // With no next level the need is 0, and the text below gives just the number owned.
    const Cost stones = Cost::item(enhancementStone, next ? next->req_num : 0);
    ui.condition->setText(next
                              ? text("<font align = center>消耗：%s</font>", stones.coloured(text("强化石%s/%s", stones.have, stones.need)))
                              : text("<font align = center>强化石：%s</font>", stones.have));
  }

  void enhance() {
    if (sendLock) return;
    // A refusal returns before the lock is set, so the player can try again at once.
    if (auto can = forging().checkPartIsCanEnhanced(selected, package); !can) return refuse(can);
    forging().sendEnhancedMsg(selected, package);
    // The callback is empty because the running timer is itself the lock. It ends with the
    // server's result or after half a second, so a lost answer does not block the button for good.
    sendLock = after(0.5, [] {});
  }
  void enhanceAll() {
    // Parts that are not worn count as well: a single one below level 5 refuses the request.
    const auto low = [this](i64 part) { return forging().getEnhancedPartLevel(part, package) < oneClickLevel; };
    if (std::ranges::any_of(forging().getEnhancedPartList(), low)) return the<TipController>().showTip("全身装备强化+5开启");
    // The chosen part is not used; the question is whether at least one worn part can be enhanced,
    // and why not otherwise.
    if (auto choice = forging().getMinCanEnhancedPart(package); !choice.part) return refuse(choice.refusal);
    // Part 0 asks for an attempt on everything that is worn.
    forging().sendEnhancedMsg(0, package);
  }
  void openSuit() { open(Open::EnhancedSuitView{package}); }
  void showWorn() {
    if (auto worn = the<BagController>().getHasWearEquipByPos(selected, package))
      the<TipController>().showItemCommTips(*worn, {.hideboth = true});
  }
  void showSources() {
    the<TipController>().showTipJumpView({.parent = ui.img_getAccess, .id = stoneSources, .offx = 142, .offy = 35, .callFunc = [] {
                                            the<ViewManager>().close("ForgingBaseView");
                                          }});
  }

  void onLevels(const Event::EnhancedLevels& e) {
    // Both pages hear both characters' events, so the other package is filtered out. A hidden page
    // can skip the event because onShow() reads everything anew.
    if (!isShow() || e.package != package) return;
    // Moves on to the part that is now the one to enhance next, and keeps the present selection if
    // none can be enhanced.
    selected = forging().getMinCanEnhancedPart(package).part.value_or(selected);
    // Comes before the effects, so that they play on the rows as shown with the new levels.
    refresh();
    for (i64 part : e.raised)
      if (auto* row = ui.partList.rowOf(part)) row->effect(raisedEffect);
  }
  void onResult(const Event::EnhancedResult& e) {
    // The result does not say which character it concerns, so the page on show takes it.
    if (!isShow()) return;
    sendLock.stop();
    if (e.result == 0) the<TipController>().showEffect(unchangedEffect, 0, -150);
    ui.enhancedPart.self->effect(resultEffect);
    // A success is redrawn when the new levels arrive, through onLevels(); for the other results
    // the rows are redrawn here.
    if (e.result != 1) ui.partList.redraw();
  }
};

struct EnhancedView : EnhancedPage {
  EnhancedView() : EnhancedPage(PACKAGE_TYPE_EQUIP_NORMAL) {}
};
struct HeroEnhancedView : EnhancedPage {
  HeroEnhancedView() : EnhancedPage(PACKAGE_TYPE_HERO_ZSZB) {}
};
const View<EnhancedView> role;
// Uses the role page's layout, so a change to that layout affects both pages.
const View<HeroEnhancedView> hero{{.layout = "EnhancedView"}};
}  // namespace
