/*
 * Shows the wheel, the spins left and the latest winners, and turns the hand to the cell that the
 * server has drawn. A spin passes through two phases: awaitsAnswer is set from the click to the
 * answer, then the timer turning runs until the hand stops. During both, show() updates only the
 * texts, the prizes and the button, and showAtRest() brings the rest up to date at the end.
 */
#include "core/ui/motion.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/LuckySpin/LuckySpin.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/WheelHand.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Record/RecordController.h"

namespace {
/// The page 幸运转盘.
class ActSubType_118 : public ActPage<LuckySpin> {
  struct Winner {
    W txt;
  };
  struct {
    std::array<W, 8> cell, isGet;
    W actArraw, btn_arrow, btnJump, lab_release_time, lab_have_times;
    RowList<Winner, s2c::record_info> record_list;
  } ui = bound();
  static constexpr double degrees = 360. / 8;  // from one cell to the next
  bool awaitsAnswer = false;
  Timer turning;

 public:
  ActSubType_118() {
    listen<&ActSubType_118::onLog>();
    the<RecordController>().clearRecordByType(RECORD_TYPE_LUCKY_SPIN);
    the<RecordController>().queryRecordInfo(RECORD_TYPE_LUCKY_SPIN);
    onClick<&ActSubType_118::spin>(ui.btn_arrow);
    drawHand(ui.actArraw);
    ui.btnJump->clicked = [this] {
      constexpr i64 treasureDraw = 35000027, drawOnMergedServers = 96000002;
      leadTo(the<GameData>().getServerMergetCnt() ? drawOnMergedServers : treasureDraw);
    };
    ui.record_list.onDraw([](Winner& row, const s2c::record_info& entry) { showWinner(row.txt, entry, "在转盘获得"); });
  }

 private:
  void onLog(const Event::Record_Data_Change& e) {
    // The new entry would give away the prize while the hand is still moving. It isn't lost, since
    // showAtRest() shows the winners again.
    if (e.type == RECORD_TYPE_LUCKY_SPIN && !turning && !awaitsAnswer) showWinners();
  }
  void showWinners() { ui.record_list.show(newestOf(the<RecordController>().getRecordInfo(RECORD_TYPE_LUCKY_SPIN))); }
  void show(const LuckySpin& now) override {
    // The pool comes from the configuration, so its length may differ from the eight cells of the
    // page.
    for (size_t i = 0; i < ui.cell.size() && i < now.conf->pool.size(); ++i)
      addGloabItemToNode(ui.cell[i], itemOf(now.conf->pool[i]), {.bgPath = "ops_118_kuang.png"});
    ui.lab_release_time->setText(
        now.missing ? text("<font align='center'>再寻宝<font color='#ff0000'>%s次</font>获得1次转盘次数</font>", now.missing) : "");
    ui.lab_have_times->setText(text("可抽奖次数:%s", std::max<i64>(0, now.spins)));
    ui.btn_arrow->grey = !now.canSpin();
    ui.btn_arrow->flash(now.isRed(getAct()));
    if (!turning && !awaitsAnswer) showAtRest(now);
  }
  void turn(const LuckySpin& now) {
    for (W cell : ui.cell) removeSelect(cell);
    // Cells count from 1 and the first is at 0 degrees. For cell 3 the hand stops at 45 * 2 = 90
    // degrees.
    const double seconds = turnHand(ui.actArraw, degrees * double(now.last - 1));
    ui.btn_arrow->rest(seconds);
    turning = after(seconds, [this, won = now.last] {
      showAtRest(shown());
      showWon(nth(ui.cell, won));
    });
  }
  void showAtRest(const LuckySpin& now) {
    showWinners();
    if (now.last) {
      ui.actArraw->rotation = float(degrees * double(now.last - 1));
      addSelect(nth(ui.cell, now.last));
    }
    for (size_t i = 0; i < ui.isGet.size(); ++i) ui.isGet[i]->setVisible(i < now.taken.size() && now.taken[i]);
  }
  void spin() {
    if (turning) return;
    if (const Can can = shown().canSpin(); !can) return refuse(can);
    // Set before sending, so that a show() caused by the new numbers doesn't move the hand to the
    // prize ahead of the turn.
    awaitsAnswer = true;
    send<c2s::lucky_spin_draw>();
    restUntilAnswer({ui.btn_arrow}, [this, before = shown().taken] {
      awaitsAnswer = false;
      const LuckySpin now(getAct());
      // Each successful spin takes one more cell. If none was added, the server has drawn nothing,
      // and the hand mustn't turn to the old cell as if it had won again.
      if (now.taken == before) return showAtRest(now);
      turn(now);
    });
  }
};
const ActView<ActSubType_118> page;
}  // namespace
