/*
 * Fills three tip windows: the contents of a box, the end of a dungeon fight and a single new
 * item. Each takes a request from Open in updateView and puts it into its widgets. Only the
 * dungeon result keeps something for later, two callbacks, of which at most one runs per closing.
 * Its buttons and its countdown all end in close, and onClose makes the call.
 */
#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/tips/view/beside.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
const std::vector<ItemGain> sampleAwards{{60020001, 5}, {60035001, 2}};

// Keeps order and duplicates: two gains of the same type stay two entries.
std::vector<Item> itemsOf(const std::vector<ItemGain>& gains) {
  std::vector<Item> items;
  for (auto& gain : gains) items.push_back({.item_type = gain.item_type, .item_num = gain.item_num});
  return items;
}

/// Shows what a box holds, beside that box.
class AwardPreview : public BaseView {
  struct {
    AwardList awards;
  } ui = bound();
  FittedArea fitted{root(), *ui.awards};

 public:
  void updateView(const Open::AwardPreview& how) {
    ui.awards.show(itemsOf(how.awards.award));
    // The list must be filled before it is fitted, and the window is placed last, when its
    // contents are settled.
    fitted.fit(*ui.awards);
    standBeside(root(), how.awards.parent, how.awards.offx, how.awards.offy);
  }
};
const View<AwardPreview> preview{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::AwardPreview{{{}, sampleAwards}}};

class DungeonResultView : public BaseView {
  struct {
    W title, outcome, missed, rest, bottom, btnNext, btnExit;
    AwardList awards;
  } ui = bound();
  Call next, whenClosed;

 public:
  DungeonResultView() {
    onClick<&DungeonResultView::close>(ui.btnExit);
    onClick<&DungeonResultView::goOn>(ui.btnNext);
  }
  void updateView(const Open::DungeonResultView& how) {
    const auto& result = how.result;
    next = result.nextFunc;
    whenClosed = result.exitFunc;
    root().setIntParam("glory", result.success);
    ui.title->setText(result.title);
    ui.outcome->setText(result.success ? "<font color = #f0cf7e>挑战成功</font>" : "<font color = #9a8d74>挑战失败</font>");
    ui.outcome->lettering = result.outcomePicture;
    ui.btnExit->setText(result.exitText);
    ui.btnExit->lettering = result.exitPicture;
    ui.btnNext->setText(result.nextText);
    ui.btnNext->setVisible(bool(next));
    // With nextFunc set, "main" is 0 for the exit button; without it, exit is the only button left
    // and gets 1.
    ui.btnExit->setIntParam("main", !next);
    // The hint stands in only for a failure without a text of its own; a success with an empty
    // bottom_txt leaves the line empty.
    ui.bottom->setText(result.success || !result.bottom_txt.empty() ? result.bottom_txt : "提升实力后再来挑战");
    ui.awards.show(result.awards);
    // Says that the awards were missed: otherwise the player would look for them in the bag.
    ui.missed->setVisible(!result.success && !result.awards.empty());
    // Running out counts as leaving: exitFunc runs, even if there is a next floor.
    if (result.seconds > 0) setItemRefreshTime(ui.rest, double(result.seconds), "%s秒后关闭", [this] { close(); });
  }
  void onClose() override {
    // Emptied before the call, so that a callback which leads back to closing doesn't run twice,
    // and one set anew meanwhile isn't lost.
    const auto call = std::exchange(whenClosed, {});
    if (call) call();
  }

 private:
  void goOn() {
    // Must precede close, since onClose runs whatever is stored here.
    whenClosed = next;  // instead of leaving
    close();
  }
};
const View<DungeonResultView> result{{.order = UI_ORDER_TIP, .style = Style::Modal, .stays = resultStays, .sound = 1}};
const Sample sample2{Open::DungeonResultView{{.awards = {{.item_type = 60020001, .item_num = 5}, {.item_type = 60035001}}}}};

/// Shows something new, large.
class GainedView : public BaseView {
  struct {
    W title, icon, name, btnOk;
  } ui = bound();

 public:
  GainedView() { onClick<&GainedView::close>(ui.btnOk); }
  void updateView(const Open::GainedView& how) {
    ui.title->setText(how.title);
    ui.icon->setPictureName(getItemIcon(how.item.item_type));
    ui.icon->loop(getShowEffectID(how.item.item_type));
    ui.name->setText(getItemNameTxt(how.item.item_type));
  }
};
const View<GainedView> gained{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample3{Open::GainedView{{.item_type = 60016403}}};
}  // namespace
