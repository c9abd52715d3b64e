/*
 * Lets the player enhance equipment place by place or all at once, for either the player or the
 * hero as the page's kind says. A list shows the parts, and the chosen one appears enlarged with
 * its present and next attributes, success rate and cost. Requests go to the server without
 * changing anything here; the page is refreshed when the events with new levels or a result
 * arrive. The refresh goes through choose(), which keeps the place and shows its present state.
 */
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"

namespace {
// The tip in enhanceAll() states this level as fixed text, so both have to be changed together.
constexpr i64 oneClickLevel = 5, stoneSources = 10011;
constexpr int raisedEffect = 79488;

class EnhancedView : public GrowthPage<Enhancement> {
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
    RowList<PartRow, Enhancement::Part> partList;
  } ui = bound();

 public:
  EnhancedView() {
    using Me = EnhancedView;
    listen<&Me::onLevels, &Me::onResult>();
    raisesBy(ui.btnEnhanced);
    onClick<&Me::enhanceAll>(ui.btnAutoEnhanced);
    onClick<&Me::showWorn>(ui.enhancedPart.self);
    ui.btnEnhancedSuit->clicked = [this] { the<ViewManager>().open(kind.suit->view); };
    ui.img_getAccess->clicked = [this] { showSources(ui.img_getAccess, stoneSources); };
    ui.lab5->setText(std::string(kind.caption));
    ui.partList.onClick([this](const Enhancement::Part& part) { choose(part.place); });
    ui.partList.onDraw([this](PartRow& row, const Enhancement::Part& part) {
      showPart(row.icon, row.level, part);
      row.name->setText(part.item.item_type ? getItemNameTxt(part.item.item_type) : "未穿戴");
      row.flag->setVisible(part.isReady());
      // The mark depends on the chosen place, which is why show() fills the whole list again after
      // each choice.
      row.select->setVisible(part.place == getStep().place);
    });
  }

 private:
  // Opens the page at the part that is best to raise, which enhanceAll() also consults.
  i64 firstPlace(const Enhancement& now) const override { return now.bestToRaise().place; }
  void show(const Enhancement& now, const Enhancement::Part& part) override {
    ui.partList.show(now.steps);
    bringIntoSight(ui.partList);
    showPart(ui.enhancedPart.icon, ui.enhancedPart.level, part);
    showLevel(ui.title1, ui.attribute1, part.level);
    if (part.top) {
      ui.title2->setText("已满级");
      ui.attribute2->setText("");
    } else {
      showLevel(ui.title2, ui.attribute2, part.level + 1);
    }
    // The rate is in hundredths of a percent: 2550 means 25.5%. At the top level there is no
    // further attempt, so the text is empty.
    ui.successRate->setText(part.top ? ""
                                     : text("<font align = center>成功率：<font color = #3ee418>%s%%</font></font>", part.rate / 100.0));
    const Demand& stones = part.cost();
    // At the top there is nothing to pay, so the line gives the stones owned instead of a cost.
    ui.condition->setText(part.top ? text("强化石：%s", myself().owned(enhancementStone))
                                   : text("消耗：%s", stones.text({.enough = "#3ce50e", .name = "强化石", .number = std::to_string})));
    // Grey while a part is still below the required level, and again once all parts are at the
    // top.
    ui.btnAutoEnhanced->grey = !mayRaiseAll(now) || std::ranges::all_of(now.steps, &Enhancement::Part::top);
    ui.suitLevel->setText(text("Lv.%s", now.suit.steps.front().level));
    ui.btnEnhancedSuit->flash(now.suit.steps.front().isReady());
  }
  void showPart(W icon, W level, const Enhancement::Part& part) {
    const i64 type = part.item.item_type;
    // A place is the right one of a pair if the place before it begins a pair. If 5 began one, an
    // empty place 6 would show normal_equip_5.png.
    const bool isRightOfPair = isTwoParts(part.place - 1);
    const i64 pictured = isRightOfPair ? part.place - 1 : part.place;  // both empty places of a pair have the picture of the left one
    icon->setPictureName(type ? getItemIcon(type) : text("normal_equip_%s.png", pictured));
    icon->setText(std::string(type ? "" : EQUIP_PART_NAME(part.place)));
    icon->loop(type && !kind.hero ? getShowEffectID(type) : 0);
    level->setText(text("+%s", part.level));
  }
  // Takes the place from getStep(), not from a parameter, so it suits the chosen part alone.
  void showLevel(W title, W attributes, i64 level) {
    const int job = int(characterOf(kind.hero).job);
    AttrShow look{.job = job};
    if (!level) look.noValue = "0";  // level 0 lists the attributes of level 1, each with the value 0
    const auto set = Enhancement::attributesOf(getStep().place, std::max<i64>(level, 1), job);
    const auto lines = formatTheAttrTabToStrTab(getTheAttrFormatTable(set, look), look);
    title->setText(text("强化+%s", level));
    attributes->setText(formatTheStrTabToStr(lines));
  }

  void raise(const Enhancement::Part& part) override { request(part.place); }
  // Picks the message for the player or the hero. A place of 0 asks for all places at once.
  void request(i64 place) { sendFor<c2s::addition_equip_level, c2s::hero_addition_equip_level>(kind.hero, place); }
  static bool mayRaiseAll(const Enhancement& now) {
    return std::ranges::none_of(now.steps, [](auto& part) { return part.level < oneClickLevel; });
  }
  void enhanceAll() {
    // Computed from the player's present state instead of what was last drawn, so the checks below
    // don't rely on an old display.
    const Enhancement now({myself(), kind.hero}, kind);
    if (!mayRaiseAll(now)) return the<TipController>().showTip("全身装备强化+5开启");
    // If even the best part can't be raised, none can, so its reason is the one to show.
    if (const Can can = now.bestToRaise().can(); !can) return refuse(can);
    constexpr i64 allPlaces = 0;
    request(allPlaces);
    restUntilAnswer({ui.btnAutoEnhanced});
  }
  void showWorn() {
    if (getStep().item.item_type) the<TipController>().showItemCommTips(getStep().item, {.hideboth = true});
  }

  void onLevels(const Event::EnhancedLevels& e) {
    if (!isShow() || e.hero != kind.hero) return;
    // This must be taken before choose(), which replaces what shown() gives. Without it there
    // would be nothing to compare the new levels with.
    const auto old = shown().steps;
    choose(getStep().place);  // shows the new levels
    const bool areLevelsSame = std::ranges::equal(old, shown().steps, {}, &Enhancement::Part::level, &Enhancement::Part::level);
    // Moves on only after a real change, so a failed attempt leaves the same part chosen for
    // another try.
    if (!areLevelsSame) moveOn();
    for (i64 place : e.raised)
      for (auto& part : ui.partList.data()) {
        if (part.place != place) continue;
        // rowOf() can give null for a part, so the effect is played only where a row exists.
        if (Widget* row = ui.partList.rowOf(part)) row->effect(raisedEffect);
      }
  }
  void onResult(const Event::EnhancedResult& e) {
    if (!isShow()) return;
    // A result of 0 is a failed attempt. The hammer effect plays in either case, with the failure
    // notice in addition.
    const bool isUnchanged = e.result == 0;
    constexpr ScreenPlace piece{145, -177};
    if (isUnchanged) showFailure(piece);
    ui.enhancedPart.self->effect(hammerBlow);
    choose(getStep().place);  // shows the page again, after a failure, too
  }
};
const GrowthPages<EnhancedView> pages;
}  // namespace
