#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Turntable/Turntable.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/WheelHand.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 合服转盘.
class ActSubType_24 : public ActPage<Turntable> {
  struct Tab {
    W self, icon, title;
  };
  struct {
    RowList<Tab, size_t> wheels;
    std::array<W, 10> cell;
    W actArraw, btn_arrow, btn_gou, lab_myscore, wheelTitle;
  } ui = bound();
  size_t chosen = 0;
  Timer turning;
  Timer prizeTimer;  // shows a great prize a moment after the hand has stopped

 public:
  ActSubType_24() {
    ui.wheels.onDraw([this](Tab& tab, size_t i) {
      const auto& wheel = shown().wheels.at(i);
      addGloabItemToNode(tab.icon, {.item_type = getMainPlayerEquip(wheel.conf->spacail_award)}, {.noEnable = true});
      tab.title->setPictureName(text("merge_server_act_title%s.png", i + 1));
      tab.title->setText(text("%s级转盘", std::array{"初", "中", "高"}[std::min<size_t>(i, 2)]));
      tab.self->redDot = wheel.isReady();
    });
    ui.wheels.onSelect([this](size_t i) {
      if (turning) {  // the wheel that turns must stay in sight
        if (i != chosen) ui.wheels.selectAt(chosen);
        return;
      }
      chosen = i;
      unmark();
      showWheel();
    });
    onClick<&ActSubType_24::spin>(ui.btn_arrow);
    drawHand(ui.actArraw);
    ui.btn_gou->checked = skips();
    ui.btn_gou->clicked = [this] {
      if (!turning) the<setController>().setSetValue(SET_VIEW_SET_HFACT24_KEY, !skips());
      ui.btn_gou->checked = skips();
    };
  }

  void jump(std::span<const i64> path) override {  // selects a wheel by its number
    if (!path.empty()) ui.wheels.selectAt(size_t(path[0] - 1));
  }

 private:
  static bool skips() { return the<setController>().getValueByKey(SET_VIEW_SET_HFACT24_KEY) == 1; }
  void show(const Turntable&) override {
    if (turning) return;
    ui.wheels.show({0, 1, 2});
    if (!ui.wheels.selected()) ui.wheels.selectFirst([](size_t) { return true; });
    showWheel();
  }
  void showWheel() {
    const auto& wheel = shown().wheels.at(chosen);
    for (size_t i = 0; i < ui.cell.size() && i < wheel.conf->itemtypes.size(); ++i)
      addGloabItemToNode(ui.cell[i], itemOf({wheel.conf->itemtypes[i], valueAt(wheel.conf->itemnums, i, 1)}));
    const std::string what = wheel.conf->req_item_type ? getItemName(wheel.conf->req_item_type->item_type) : "我的积分";
    ui.lab_myscore->setText(
        text("<font align='center'>%s：%s</font>", what, setTextColorExp(text("%s/%s", wheel.have, wheel.need), wheel.isReady())));
    ui.wheelTitle->setPictureName(text("merge_server_act_word%s.png", chosen + 1));
    // Grey if tickets are lacking. If points are lacking, the button isn't grey, since a press then offers a payment.
    ui.btn_arrow->grey = wheel.conf->req_item_type && !wheel.isReady();
  }
  /// Asks whether to pay for more points. The player can silence the question until the next login; then a message says what is missing.
  void offerPoints(const Can& missing) {
    the<TipController>().showOnceAgainToday(this, {.des = "<font align=center>你的积分不足，是否前往充值?<br/>(2000钻石=10积分)</font>",
                                                   .key = "actType_24",
                                                   .confirmCall = [this] { leadTo(TransportUtil::toRecharge); },
                                                   .unShowCall = [missing] { refuse(missing); },
                                                   .hideLogin = true});
  }
  void spin() {
    if (turning) return;
    const auto& wheel = shown().wheels.at(chosen);
    const bool takesTickets = wheel.conf->req_item_type.has_value();
    if (const Can can = wheel.canSpin(); !can) return takesTickets ? refuse(can) : offerPoints(can);
    constexpr i64 unknown = 0;
    const Turntable before(getAct());
    noteSlot(unknown);
    request(ui.btn_arrow, i64(chosen) + 1, {}, [this, wheel = chosen, before] { onSpun(before, wheel); });
  }
  static void noteSlot(i64 slot) { the<MainPlayData>().setLocalModuleInfo(MODULE_TYPE_MERGE_SRV_PER_DAY, Turntable::slotToday, slot); }
  /// The server sends the slot only if it differs from that of the last spin. Without a new slot, the spin has either hit the same slot
  /// again, or was refused. Only a refused spin costs nothing.
  void onSpun(const Turntable& before, size_t wheel) {
    const Turntable now(getAct());
    if (now.slot) return turn(wheel, now.slot);
    noteSlot(before.slot);
    const bool hasPaid = now.wheels.at(wheel).have < before.wheels.at(wheel).have;
    if (hasPaid && before.slot) turn(wheel, before.slot);
  }
  void turn(size_t wheel, i64 slot) {
    constexpr double degrees = 36;                   // from one slot to the next
    if (wheel != chosen) ui.wheels.selectAt(wheel);  // the player has chosen another wheel meanwhile
    unmark();
    const double seconds = turnHand(ui.actArraw, degrees * double(slot - 1), skips() ? Turn::AtOnce : Turn::Steady);
    ui.btn_arrow->rest(seconds);
    turning = after(seconds, [this, wheel, slot] { celebrate(*shown().wheels.at(wheel).conf, size_t(slot - 1)); });
  }
  void celebrate(const Turntable::Conf& conf, size_t slot) {
    const Item won = itemOf({conf.itemtypes.at(slot), valueAt(conf.itemnums, slot, 1)});
    constexpr double glance = 0.4;  // seconds for the player to see where the hand has stopped
    turning.stop();                 // while the hand turns, show() does nothing
    show(shown());
    addSelect(ui.cell[slot]);
    const bool isGreatPrize = valueAt(conf.flag, slot) != 0;
    if (!isGreatPrize) return showWon(ui.cell[slot]);
    shine(ui.cell[slot]);  // without a sound, since the next window has one
    prizeTimer = after(glance, [won] { open(Open::ActSubType_20_bestTip{won.item_type, won.item_num}); });
  }
  void unmark() {
    for (W cell : ui.cell) removeSelect(cell);
  }
};
const ActView<ActSubType_24> page;
}  // namespace
