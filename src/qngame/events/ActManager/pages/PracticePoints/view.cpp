/*
 * Draws the balance of practice points, the experience they should bring and two buttons: one
 * takes or buys a batch, the other starts the drill. show() fills the widgets from a
 * PracticePoints state. The click handlers read the same state through shown(), refuse at once
 * what it already rules out, and otherwise send a request that the server checks again.
 */
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/PracticePoints/PracticePoints.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/Arrival.h"

namespace {
/// The page 练功豪礼.
class ActSubType_49 : public ActPage<PracticePoints> {
  struct {
    W lab_have, lab_exp, lab_price, btnBuy, btnGo;
  } ui = bound();

 public:
  ActSubType_49() {
    onClick<&ActSubType_49::buy>(ui.btnBuy);
    onClick<&ActSubType_49::go>(ui.btnGo);
  }

 private:
  void show(const PracticePoints& now) override {
    const auto ahead = the<PracticeRoomController>().getPreExpAndLevel(now.conf->map_id, now.held);
    ui.lab_have->setText(
        text("<font align=center>拥有练功点：<font color=%s>%s</font></font>", now.held ? "#00ff00" : "#ff0000", now.held));
    ui.lab_exp->setText(
        text("<font align=center valign = center>预计主角获得经验：<font color='#00ff00'>%s</font>"
             "<img src ='common_fightArraw.png'  valign = center align = center color='#ffffff'></img>"
             "<font color='#00ff00'>%s级</font></font>",
             ahead.exp, ahead.levels));
    showOffer(now);
    const i64 level = PracticeRoomController::getLgfConfByMap(now.conf->map_id).req_min_level;
    // Depends on admission alone: a player of sufficient level but without points still reads
    // 前往练功, on a grey button.
    ui.btnGo->setText(now.admitted ? "前往练功" : text("%s可练功", getReqLevelStr(level)));
    ui.btnGo->flash(bool(now.canDrill()));
    // Grey doesn't block clicks: go() then tells the player the reason.
    ui.btnGo->grey = !now.canDrill();
  }
  /// The button first gives the free points of the day, and then sells more.
  void showOffer(const PracticePoints& now) {
    // Being sold out takes precedence over the free batch, as on the server, so exactly one of the
    // three captions applies.
    const bool isFree = !now.isSoldOut() && !now.freeTaken;
    const bool isForMoney = !now.isSoldOut() && now.freeTaken;
    if (isFree) ui.btnBuy->setText("领取练功点");
    if (isForMoney) ui.btnBuy->setText(text("购买%s练功点", now.conf->count));
    if (now.isSoldOut()) ui.btnBuy->setText("已告罄");
    ui.btnBuy->setEnabled(!now.isSoldOut());
    ui.btnBuy->flash(isFree);
    ui.lab_price->setVisible(isForMoney);
    ui.lab_price->setText(
        text("<font align=center ><img src ='common_diamond.png'  valign = center align = center color='#ffffff'></img>"
             "<font color=%s>%s</font></font>",
             now.diamonds >= now.price ? "#4fb417" : "#ff0000", now.price));
  }
  void buy() {
    const PracticePoints& now = shown();
    // The price matters only once the free batch is taken; before that, a player without diamonds
    // must get through.
    if (now.freeTaken && now.diamonds < now.price) return refuse(Diamond);
    // The index leads to the server's handler for points. Without it, the request would carry the
    // page's own number and start the drill.
    request(ui.btnBuy, now.freeTaken ? PracticePoints::Buy : PracticePoints::TakeFree, {.index = PracticePoints::pointsWanted});
  }
  void go() {
    if (const Can can = shown().canDrill(); !can) return refuse(can);
    constexpr i64 noOperation = 0;  // the server only needs the number
    request(ui.btnGo, noOperation);
    closeOnArrival();
  }
};
const ActView<ActSubType_49> page;
}  // namespace
