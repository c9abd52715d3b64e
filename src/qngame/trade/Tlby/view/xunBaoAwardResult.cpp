/*
 * Shows a row of won items and, after a treasure map was dug out, offers to open the next one. A
 * message either replaces the row, and its gains are then kept from being announced elsewhere, or
 * joins its items to the row. Joined gains are collected and handed to Gains when the popup
 * closes. So the popup can be updated several times while it is open.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/trade/Tlby/messages.h"

namespace {
/// The popup in which many features show what the player has won.
class xunBaoAwardResult : public BaseView {
  struct {
    W img2, text, s_leftNum, btn_continue, btnClose, closeLab;
    AwardList viewAward;
  } ui = bound();
  static constexpr i64 btItemType = 60037001;  // the ordinary treasure map
  std::vector<ItemGain> joined;                // things from boxes, which are announced only when the popup closes

 public:
  xunBaoAwardResult() { onClick<&xunBaoAwardResult::goOn>(ui.btn_continue); }
  void updateView(const Open::xunBaoAwardResult& how) {
    ui.img2->setPictureName(how.title);
    const bool isGreatPrize = how.title == "yctg_txt3.png";
    ui.img2->setText(isGreatPrize ? "恭喜获得大奖" : "恭喜获得");
    ui.text->setText(how.value1);
    constexpr int fit = 8;  // how many items fit into a row
    ui.viewAward->columns = how.new_line_num > 0 ? how.new_line_num : fit;
    if (how.joins) {
      for (auto& item : asWorn(how.awards)) join(item);
    } else {
      ui.viewAward.show(asWorn(how.awards));
      for (auto& item : ui.viewAward.data()) the<Gains>().hideGain({item.item_type, item.item_num});  // this popup already shows them
    }
    // Runs only after the whole loop, because join() shows the row anew for each item.
    if (!joined.empty()) markBetterPieces();
    offerNextTreasureMap(how.treasure);
  }
  void onClose() override {
    for (auto& gain : joined) the<Gains>().add(gain);
  }

 private:
  // Adds to the cell that already has this item_type, or else appends a cell. With 3 of a type
  // shown and 2 more coming, the cell shows 5, while `joined` gets an entry of just 2.
  void join(const Item& item) {
    auto shown = ui.viewAward.data();
    const auto same = std::ranges::find(shown, item.item_type, &Item::item_type);
    if (same == shown.end())
      shown.push_back(item);
    else
      same->item_num += item.item_num;
    ui.viewAward.show(std::move(shown));
    joined.push_back({item.item_type, item.item_num});
  }
  void markBetterPieces() {
    const auto& cells = ui.viewAward.cells();
    // Relies on cells and data having the same order: cell i belongs to item i.
    for (size_t i = 0; i < cells.size(); ++i)
      cells[i]->own<ItemCell>().showState(the<BagController>().getIconPathByItemTypeId(ui.viewAward.data()[i].item_type));
  }
  void offerNextTreasureMap(bool wasDugOut) {
    const i64 left = the<BagController>().getItemCount(btItemType);
    // If the last map was dug out, the count stays visible as a red 0, but the button to go on is
    // hidden.
    const bool canGoOn = wasDugOut && left > 0;
    ui.btn_continue->setVisible(canGoOn);
    ui.btnClose->setVisible(wasDugOut);
    ui.closeLab->setVisible(!canGoOn);  // says that any touch closes the window
    ui.s_leftNum->setVisible(wasDugOut);
    ui.s_leftNum->setText(::text("剩余普通藏宝图：<font color=%s>%s</font>", left ? "#00ff00" : "#ff0000", left));
  }
  void goOn() {
    constexpr bool goesThereAtOnce = true;
    // Counts again, since the maps may have been used up while the popup was open. It closes in
    // either case.
    if (the<BagController>().getItemCount(btItemType) > 0) send<c2s::open_treasure_map>(btItemType, goesThereAtOnce);
    close();
  }
};
const View<xunBaoAwardResult> view{{.order = UI_ORDER_TIP, .style = Style::Prop, .stays = resultStays}};
const Sample sample{Open::xunBaoAwardResult{.awards = asListed(List{60012004, 60035101, 60021060})}};
}  // namespace
