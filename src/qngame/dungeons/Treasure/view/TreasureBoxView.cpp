#include "core/ui/bulletscreen.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/dungeons/Treasure/TreasureController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/trade/Record/RecordController.h"
#include "qngame/trade/Tlby/view/finds.h"

namespace {
/// The window of a box whose prize is drawn on a wheel with eight or four places.
class TreasureBoxView : public BaseView {
  struct Slot {
    W icon, flag, flag2, select;
  };
  struct {
    RowList<Slot, i64> item_wt1;
    W item, effectNode, btnEnter, btnHeap, aniSet, barrageSet, barrage;
  } ui = bound();
  Open::TreasureBoxView box;
  i64 lit = 0, drawn = 0, steps = 0;
  i64 run = 0, left = 0;          // run: how many boxes one touch opens; left: how many of these are still to be drawn
  std::vector<std::string> news;  // prizes that players have drawn; the player's own prize comes only after the wheel has stopped
  Timer wheel;

 public:
  TreasureBoxView() {
    using Me = TreasureBoxView;
    listen<&Me::onDrawn, &Me::onLog>();
    onClick<&Me::enter>(ui.btnEnter);
    onClick<&Me::enterMany>(ui.btnHeap);
    onClick<&Me::toggle>(ui.aniSet, SET_TYPE_BXANI_SET);
    onClick<&Me::toggle>(ui.barrageSet, SET_TYPE_BXDM_SET);
    ui.item_wt1.onDraw([this](Slot& slot, i64 place) { draw(slot, place); });
    the<RecordController>().clearRecordByType(RECORD_TYPE_CS_BOX);
    the<RecordController>().queryRecordInfo(RECORD_TYPE_CS_BOX);
    ui.barrage->own<BulletScreen>().start({.spawnDuration = 2, .isLoop = true});
  }
  void onClose() override { holdTips(false); }
  void updateView(const Open::TreasureBoxView& how) {
    box = how;
    box.prizes = asWorn(std::move(box.prizes));
    lit = 0;
    std::vector<i64> places(box.prizes.size() == 4 ? 4 : 8);
    for (size_t i = 0; i < places.size(); ++i) places[i] = i64(i) + 1;
    // the lower row runs backwards, so that the light moves in a circle
    std::reverse(places.begin() + std::ssize(places) / 2, places.end());
    ui.item_wt1->columns = int(places.size() / 2);
    ui.item_wt1.show(std::move(places));
    const auto* kind = rowOf();
    root().setText(kind ? std::string(kind->title) : "");
    ui.btnEnter->setText(drawn ? "确  定" : "开  启");
    showRest();
    addGloabItemToNode(ui.item);
    showSettings();
  }

 private:
  const BoxItemData* rowOf() const {
    const auto owned = the<BagController>().getItemDataByItemId(box.item_id);
    const auto row = owned ? table<BoxItemData>().find(owned->item_type) : Found<BoxItemData>();
    return row ? &*row : nullptr;
  }
  Item prizeAt(i64 place) const { return hasPlace(box.prizes, place) ? nth(box.prizes, place) : Item(); }
  void draw(Slot& slot, i64 place) {
    const Item prize = prizeAt(place);
    addGloabItemToNode(slot.icon, prize);
    slot.flag2->setVisible(place == box.best);
    slot.flag->setVisible(place == drawn);
    slot.select->setVisible(place == lit);
  }
  void enter() {
    if (drawn)
      close();
    else
      begin(1);
  }
  void enterMany() { begin(rest()); }
  /// How many boxes one touch on the second button opens. It opens them one after the other, without the wheel.
  i64 rest() const {
    constexpr i64 most = 100;
    const auto owned = the<BagController>().getItemDataByItemId(box.item_id);
    return owned ? std::min(owned->item_num, most) : 0;
  }
  void showRest() {
    ui.btnHeap->setVisible(rest() > (drawn ? 0 : 1));
    ui.btnHeap->setText(text("%s开%s次", drawn ? "再" : "连", rest()));
  }
  void begin(i64 boxes) {
    run = left = boxes;
    target = 0;
    sendNext();
  }
  void setResting(bool on) {
    for (W button : {ui.btnEnter, ui.btnHeap}) button->setEnabled(!on);
  }
  void sendNext() {
    const auto* kind = rowOf();
    if (!kind) return close();
    holdTips(true);
    if (kind->type == BOX_TYPE_GB)
      send<c2s::open_gb_box>(box.item_id);
    else
      send<c2s::use_item>(box.item_id, i64(0), i64(0));
    restUntilAnswer({ui.btnEnter, ui.btnHeap}, guard([this, asked = left] {
                      if (left == asked) refused();
                    }));
  }
  void refused() {
    left = 0;
    showRest();
    holdTips(false);
  }

  /// Holds back the tips for new items: the prize is in the bag before the wheel stops.
  static void holdTips(bool on) {
    constexpr double longest = 10;
    the<Gains>().waitFor(on ? longest : 0);
  }

  // ---- the wheel: three full rounds, then on to the drawn place, slowly in the last round
  void onDrawn(const Event::BoxDrawn& e) {
    if (!target || target != box.best) target = e.index;  // after many boxes, the wheel stops at the best prize if one of them had it
    if (--left > 0) {
      lit = e.index;
      ui.item_wt1.redraw();
      ui.btnHeap->setText(text("还剩%s次", left));
      return sendNext();
    }
    const i64 places = i64(ui.item_wt1.data().size());
    steps = 3 * places + (target > lit ? target - lit : places - lit + target);
    if (the<setController>().getValueByKey(SET_TYPE_BXANI_SET) == 1 || run > 1) return finish();
    setResting(true);
    pause = places == 4 ? slow : 0.05;
    wheel = after(pause, [this] { turn(); });
  }
  static constexpr double slow = 0.15;
  i64 target = 0;
  double pause = slow;
  void turn() {
    const i64 places = i64(ui.item_wt1.data().size());
    lit = lit % places + 1;
    ui.item_wt1.redraw();
    if (--steps <= 0) return finish();
    if (lit == 1 && steps <= places) pause = slow;
    wheel = after(pause, [this] { turn(); });
  }
  void finish() {
    drawn = target;
    if (run > 1) lit = drawn;
    holdTips(false);
    const Item prize = prizeAt(drawn);
    setResting(false);
    ui.btnEnter->setText("确  定");
    showRest();
    ui.item_wt1.redraw();
    addGloabItemToNode(ui.item, prize);
    showWon(ui.item);
    tellNews();
    if (drawn == box.best) ui.effectNode->effect(79171);
    if (!judge_is_equip(prize) || getNewItemType(prize.item_type) == ITEM_SORT_MWZB) return;
    if (const auto owned = the<BagController>().getItemDataByTypeId(prize.item_type); !owned.empty())
      the<changeTipController>().dealOneTypeEquipData(owned.front());
  }

  void toggle(SetKey key) {
    the<setController>().setSetValue(key, the<setController>().getValueByKey(key) != 1);
    showSettings();
  }
  void showSettings() {
    ui.aniSet->checked = the<setController>().getValueByKey(SET_TYPE_BXANI_SET) == 1;
    ui.barrageSet->checked = the<setController>().getValueByKey(SET_TYPE_BXDM_SET) == 1;
    ui.barrage->setVisible(!ui.barrageSet->checked);
  }
  /// Shows the prizes that players have drawn as texts that run across the window.
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type != RECORD_TYPE_CS_BOX || e.data.size() < 2 || left > 0) return;
    news.push_back(describe({e.user_name, "开到了", {.item_type = e.data[0], .item_num = e.data[1]}}));
    if (!wheel) tellNews();
  }
  void tellNews() {
    for (auto& each : std::exchange(news, {})) ui.barrage->own<BulletScreen>().addContent(std::move(each));
  }
};
const View<TreasureBoxView> view{{.order = UI_ORDER_TIP, .style = Style::Modal}};
const Sample sample{Open::TreasureBoxView{.prizes = {{.item_type = 1011070},
                                                     {.item_type = 60012004, .item_num = 2},
                                                     {.item_type = 60035001, .item_num = 10},
                                                     {.item_type = 60020001, .item_num = 50}},
                                          .best = 1}};
}  // namespace
