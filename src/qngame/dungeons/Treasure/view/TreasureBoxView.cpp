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
  std::optional<RecordType> log;  // the log with the prizes that players have drawn from such boxes
  i64 lit = 0;                    // the place on the wheel where the light is, from 1; 0: nowhere
  i64 steps = 0;                  // how many places the light still has to go
  i64 target = 0;                 // the place where it will stop
  i64 drawn = 0;                  // the place of the prize, once the wheel has stopped; 0: nothing has been drawn yet
  i64 batch = 0;                  // how many boxes the last touch opens
  i64 boxesLeft = 0;              // how many of these are still to be opened
  std::vector<std::string> news;  // prizes that players have drawn; they are shown once the wheel has stopped
  Timer wheel;

 public:
  TreasureBoxView() {
    using Me = TreasureBoxView;
    listen<&Me::onDrawn, &Me::onLog>();
    onClick<&Me::openOrClose>(ui.btnEnter);
    onClick<&Me::enterMany>(ui.btnHeap);
    onClick<&Me::toggle>(ui.aniSet, SET_TYPE_BXANI_SET);
    onClick<&Me::toggle>(ui.barrageSet, SET_TYPE_BXDM_SET);
    ui.item_wt1.onDraw([this](Slot& slot, i64 place) { draw(slot, place); });
    ui.barrage->own<BulletScreen>().start({.spawnDuration = 5, .atOnce = 2, .latest = 2, .isLoop = true});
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
    const auto* kind = boxRow();
    askForLog(kind ? kind->log() : RECORD_TYPE_CS_BOX);
    root().setText(kind ? std::string(kind->title) : "");
    root().lettering = kind ? std::string(kind->title_picture) : "";
    ui.btnEnter->setText(drawn ? "确  定" : "开  启");
    ui.btnEnter->lettering = drawn ? "treasure_desc1.png" : "treasure_desc2.png";
    showHeap();
    addGloabItemToNode(ui.item, {}, {.bgPath = ""});  // empties the cell for the prize
    showSettings();
  }

 private:
  const BoxItemData* boxRow() const {
    const auto owned = the<BagController>().getItemDataByItemId(box.item_id);
    const auto row = owned ? table<BoxItemData>().find(owned->item_type) : Found<BoxItemData>();
    return row ? &*row : nullptr;
  }
  Item prizeAt(i64 place) const { return hasPlace(box.prizes, place) ? nth(box.prizes, place) : Item(); }
  /// An arrow marks equipment that is better than what is worn.
  static void showPrize(W node, const Item& prize, const CellOptions& options = {}) {
    addGloabItemToNode(node, prize, options).showState(the<BagController>().getIconPathByItemTypeId(prize.item_type));
  }
  void draw(Slot& slot, i64 place) {
    const Item prize = prizeAt(place);
    showPrize(slot.icon, prize);
    slot.flag2->setVisible(place == box.best);
    slot.flag->setVisible(place == drawn);
    slot.select->setVisible(place == lit);
  }
  /// The first press opens a box. Once its prize has been drawn, the same button closes the window.
  void openOrClose() {
    if (drawn)
      close();
    else
      openBoxes(1);
  }
  void enterMany() { openBoxes(boxesAtOnce()); }
  /// How many boxes one touch on the second button opens. It opens them one after the other, without the wheel.
  i64 boxesAtOnce() const {
    constexpr i64 most = 100;
    const auto owned = the<BagController>().getItemDataByItemId(box.item_id);
    return owned ? std::min(owned->item_num, most) : 0;
  }
  void showHeap() {
    const i64 least = drawn ? 1 : 2;  // the first button opens a single box, but only until a prize has been drawn
    ui.btnHeap->setVisible(boxesAtOnce() >= least);
    ui.btnHeap->setText(text("%s开%s次", drawn ? "再" : "连", boxesAtOnce()));
  }
  void openBoxes(i64 num) {
    batch = boxesLeft = num;
    target = 0;  // the best prize of an earlier touch doesn't count for these boxes
    sendNext();
  }
  bool opensMany() const { return batch > 1; }  // whether the player opens several boxes, for which the wheel doesn't turn
  void setButtonsEnabled(bool on) {
    for (W button : {ui.btnEnter, ui.btnHeap, ui.aniSet}) button->setEnabled(on);
  }
  void sendNext() {
    const auto* kind = boxRow();
    if (!kind) return close();
    holdTips(true);
    // The message asks for no number of boxes: with a number, as from the bag, the server would only open this window again.
    constexpr i64 noNumber = 0, noParameter = 0;
    if (kind->type == BOX_TYPE_GB)
      send<c2s::open_gb_box>(box.item_id);
    else
      send<c2s::use_item>(box.item_id, noNumber, noParameter);
    restUntilAnswer({ui.btnEnter, ui.btnHeap}, ifChanges([this] { return boxesLeft; }, {}, [this] { refused(); }));
  }
  void refused() {
    boxesLeft = 0;
    showHeap();
    holdTips(false);
  }

  /// Holds back the tips for new items: the prize is in the bag before the wheel stops.
  static void holdTips(bool on) {
    constexpr double longest = 10;
    the<Gains>().waitFor(on ? longest : 0);
  }

  void onDrawn(const Event::BoxDrawn& e) {
    // After several boxes, the window shows the last prize, or the best one on the wheel if any box had it.
    const bool hadBest = target && target == box.best;
    if (!hadBest) target = e.index;
    --boxesLeft;
    const bool skipsTheWheel = the<setController>().getValueByKey(SET_TYPE_BXANI_SET) == 1 || opensMany();
    if (boxesLeft > 0)
      openNext(e.index);
    else if (skipsTheWheel)
      finish();
    else
      startWheel();
  }
  void openNext(i64 lastDrawn) {
    lit = lastDrawn;
    ui.item_wt1.redraw();
    ui.btnHeap->setText(text("还剩%s次", boxesLeft));
    sendNext();
  }

  // ---- the wheel: three full rounds, then on to the drawn place, slowly in the last round
  void startWheel() {
    setButtonsEnabled(false);
    const i64 places = i64(ui.item_wt1.data().size());
    const i64 toTarget = target > lit ? target - lit : places - lit + target;
    steps = 3 * places + toTarget;
    const bool isSmallWheel = places == 4;  // it turns slowly from the start
    pause = isSmallWheel ? slow : quick;
    wheel = after(pause, [this] { turn(); });
  }
  static constexpr double slow = 0.15, quick = 0.05;
  double pause = slow;  // seconds for which the light stays on a place
  void turn() {
    const i64 places = i64(ui.item_wt1.data().size());
    lit = lit % places + 1;
    ui.item_wt1.redraw();
    --steps;
    if (steps <= 0) return finish();
    const bool isLastRound = steps <= places;
    if (lit == 1 && isLastRound) pause = slow;
    wheel = after(pause, [this] { turn(); });
  }
  void finish() {
    drawn = target;
    if (opensMany()) lit = drawn;  // the wheel doesn't turn for several boxes, so the light is still on the prize of the previous one
    holdTips(false);
    const Item prize = prizeAt(drawn);
    setButtonsEnabled(true);
    ui.btnEnter->setText("确  定");
    ui.btnEnter->lettering = "treasure_desc1.png";
    showHeap();
    ui.item_wt1.redraw();
    showPrize(ui.item, prize, {.bgPath = ""});
    showWon(ui.item);
    showNews();
    constexpr int forTheBest = 79171;
    if (drawn == box.best) ui.effectNode->effect(forTheBest);
    offerToWear(prize);
  }
  static void offerToWear(const Item& prize) {
    if (!judge_is_equip(prize)) return;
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
    ui.barrage->setVisible(!ui.barrageSet->checked);  // a tick in this box hides other players' prizes
  }
  void askForLog(RecordType type) {
    if (std::exchange(log, type) == type) return;
    the<RecordController>().clearRecordByType(type);
    the<RecordController>().queryRecordInfo(type);
  }
  /// Announces what players have won, by texts that run across the window. Of many boxes opened at one touch, only the last prize is
  /// announced.
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type != log || e.data.size() < 2 || boxesLeft > 0) return;
    news.push_back(describe({e.user_name, {.item_type = e.data[0], .item_num = e.data[1]}, {.verb = "开到了"}}));
    const bool isWheelTurning = bool(wheel);
    if (!isWheelTurning) showNews();  // otherwise, finish() shows them, so that they don't give the prize away
  }
  void showNews() {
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
