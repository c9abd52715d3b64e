/*
 * Draws the page with the boxes, wishes and log of the hunt, and the tip with the awards of one
 * box. Events about the player's facts and records redraw the page, except while the window with
 * the wheel is open: its closing then makes up for both. A click on a box takes its prize if that
 * is ready, and otherwise opens the tip beside the box.
 */
#include "core/data/language.h"
#include "core/ui/controls.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/tips/view/beside.h"
#include "qngame/trade/Record/RecordController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// Wishes around a wheel, and a box for each tier of draws.
class xunBaoBZView : public BaseView {
  struct Box {
    W self, icon, desc, pro;
  };
  struct {
    RowList<Box, i64> boxes;  // tiers
    std::array<W, TlbyConst::XY_MAX_COUNT> wish_;
    FindList msg;
    W lastTime, lab_count, lab_every, btn_xy, btnHelp, left, right;
  } ui = bound();
  Timer clock = every(1, [this] { ui.lastTime->setText(huntTimeLeft()); });

 public:
  xunBaoBZView() {
    using Me = xunBaoBZView;
    listen<&Me::onFacts, &Me::onLog, &Me::onClosed>();
    on<Event::ModuleInfoChange, MODULE_TYPE_XBXT_DATA, &Me::showNextBox>();
    onClick<&Me::wish>(ui.btn_xy);
    onClick<&Me::help>(ui.btnHelp);
    ui.boxes.onDraw([](Box& box, i64 tier) { draw(box, tier); });
    // The box isn't changed here: it is drawn again from hunt() when the facts change.
    ui.boxes.onClick([this](i64 tier) {
      if (hunt().stateOf(tier) == Claim::Ready) return send<c2s::take_xb_times_prize>(tier);
      open(Open::xunBaoAwardTip{tier, {ui.boxes.rowOf(tier)}});
    });
    the<RecordController>().clearRecordByType(RECORD_TYPE_XUNBAO_XY);  // the answer brings all entries again
    the<RecordController>().queryRecordInfo(RECORD_TYPE_XUNBAO_XY);
  }
  void updateView() {
    // Must come first, because showNextBox() searches the tiers that showNow() puts into the list.
    showNow();
    showNextBox();
  }

 private:
  /// Turns to the first box that can be taken, or else to the next one to be reached. The open page stays if it has a box to be taken.
  void showNextBox() {
    const auto tiers = ui.boxes.data();
    if (tiers.empty()) return;
    const auto stateOf = [](i64 tier) { return hunt().stateOf(tier); };
    const size_t inPage = size_t(ui.boxes->columns);
    // Both limits keep the span inside the list. With 6 tiers and 4 columns, page 1 starts at
    // index 4 and has only 2 boxes; a page index beyond the end gives an empty span.
    const size_t first = std::min(size_t(ui.boxes->getPageIndex()) * inPage, tiers.size());
    const auto openPage = std::span(tiers).subspan(first, std::min(inPage, tiers.size() - first));
    if (std::ranges::find(openPage, Claim::Ready, stateOf) != openPage.end()) return;
    // A ready box wins over a locked one, wherever they stand: with taken, locked, ready, the list
    // turns to index 2, not 1.
    for (const Claim wanted : {Claim::Ready, Claim::Locked}) {
      const auto box = std::ranges::find(tiers, wanted, stateOf);
      if (box != tiers.end()) return ui.boxes.scrollTo(size_t(box - tiers.begin()));
    }
    // Reached when no tier is ready or locked, so there is nothing left to aim for.
    ui.boxes.scrollToEnd();
  }
  static constexpr std::string_view wheel = "TlbyBoxView";
  /// What a wish has brought isn't shown here before the window with its wheel has closed.
  static bool isWishing() { return the<ViewManager>().isOpened(wheel); }
  void onClosed(const Event::UICloseEnd& e) {
    if (e.name == wheel) {
      // Facts and records that came during the wish were skipped, so both parts are drawn now.
      showNow();
      showLog();
    }
  }
  void onFacts(const Event::FactsChange&) {
    if (!isWishing()) showNow();
  }
  void showNow() {
    std::vector<i64> tiers(hunt().tiers().size());
    // Tiers count from 1, as hunt().stateOf() and nth() expect, while list positions count from 0.
    for (size_t i = 0; i < tiers.size(); ++i) tiers[i] = i64(i) + 1;
    ui.boxes.show(std::move(tiers));
    bindPageButtons(ui.boxes, ui.left, ui.right, AtEnds::Hide);
    showWishes();
    ui.lab_count->setText(text("已寻宝%s次", hunt()[HUNT_DRAWS]));
    ui.lab_every->setText(text("每寻宝%s次可许愿一次", TlbyConst::XBXY_COUNT));
    ui.btn_xy->flash(hunt().wishesLeft() > 0);
    ui.btn_xy->grey = !hunt().canWish();
    ui.lastTime->setText(huntTimeLeft());
  }
  void showWishes() {
    for (size_t i = 0; i < ui.wish_.size(); ++i) {
      const i64 prize = i64(i) + 1;
      const Item item = wishOf(prize);
      const W place = ui.wish_[i];
      // An item_type of 0 means that the stage has no such wish, and hides the whole place.
      place->setVisible(item.item_type);
      addGloabItemToNode({&place->child("icon")}, item, {.bgPath = "common_item_high_bg_8.png"});
      place->child("isget").setVisible(hunt().isWished(prize));
    }
  }
  static void draw(Box& box, i64 tier) {
    const auto tiers = hunt().tiers();
    // The stage may have fewer tiers than when the row was made, so the number is checked before
    // nth() uses it.
    if (!hasPlace(tiers, tier)) return;
    // The bar covers only the stretch since the previous tier. If tier 1 needs 10 draws and tier 2
    // needs 30, then 25 draws fill 15 of 20 in the second box; with 5 draws it stays at 0.
    const i64 from = tier > 1 ? nth(tiers, tier - 1).req_times : 0;
    const i64 to = nth(tiers, tier).req_times;
    const Claim claim = hunt().stateOf(tier);
    box.icon->setPictureName(claim == Claim::Taken ? "yctg_box_open.png" : "yctg_box_close.png");
    box.desc->setText(text("<font align=center color='#ffffff'>%s</font>", to));
    // Replaces the number of draws set above, which remains only on locked boxes.
    if (claim == Claim::Ready) box.desc->setText("<font align=center color='#43e428'>可领取</font>");
    if (claim == Claim::Taken) box.desc->setText("<font align=center color='#aeaa8a'>已领取</font>");
    box.pro->setProgress(double(within(hunt()[HUNT_DRAWS] - from, 0, to - from)), double(to - from));
    box.self->flash(claim == Claim::Ready);
    constexpr int glow = 79422;
    box.icon->loop(claim == Claim::Ready ? ifPictured(glow) : 0);
  }
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type == RECORD_TYPE_XUNBAO_XY && !isWishing()) showLog();  // during a wish, the log would reveal what the wheel brings
  }
  void showLog() {
    constexpr size_t shown = 20;
    auto finds = findingsOf(the<RecordController>().getRecordInfo(RECORD_TYPE_XUNBAO_XY), {.verb = "许到", .whoColour = "#dfc36b"});
    // The minimum matters for short logs: resize(20) alone would fill up a log of 3 finds with 17
    // empty ones.
    finds.resize(std::min(finds.size(), shown));
    ui.msg.show(std::move(finds));
  }
  void wish() { request<c2s::take_xycj_prize>(ui.btn_xy, hunt().canWish()); }
  void help() { the<TipController>().showTextTips(lang(586)); }
};
const View<xunBaoBZView> wishing;

/// What a tier of draws brings.
class xunBaoAwardTip : public BaseView {
  struct {
    AwardList awards;
  } ui = bound();
  // Has to stay below `ui`, since members are initialised in this order and this one needs the
  // bound award list.
  FittedArea fitted{root(), *ui.awards};

 public:
  void updateView(const Open::xunBaoAwardTip& how) {
    const auto tiers = hunt().tiers();
    if (!hasPlace(tiers, how.tier)) return;
    const auto& tier = nth(tiers, how.tier);
    ui.awards.show(awardsOf(tier.prize_types, tier.prize_nums));
    // Fits the window after the awards are in, and before its width and height are used to place
    // it.
    fitted.fit(*ui.awards);
    if (!how.parent.widget) return;
    constexpr float gap = 10;  // between the window and the box
    // Centres the window on the box. For a box 100 wide and a window of 300 by 200, the offsets
    // are -100 across and -210 upwards, including the gap.
    const float besideMiddle = (how.parent->width - root().width) / 2;
    standBeside(root(), how.parent, int(besideMiddle), -int(root().height + gap));
  }
};
const View<xunBaoAwardTip> tierTip{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
