#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 欢乐骰子.
class ActSubType_110 : public ActPage<DiceBoard> {
  struct Cell {
    W icon, here, number;
  };
  struct {
    RowList<Cell, i64> board;  // the cells of the board, row by row
    W dice, cur_layer, lab_newprice, btnBuy, btn_flash;
  } ui = bound();
  i64 shownLayer = 0, shownCell = 0;  // where the figure stands now on the screen
  Timer walk;

 public:
  ActSubType_110() {
    ui.board.onDraw([this](Cell& row, i64 place) {
      const bool ahead = place > shownCell;
      row.number->setText(text("%s", place));
      row.icon->setVisible(ahead);
      if (ahead) addGloabItemToNode(row.icon, itemOf(nth(shown().conf().items, place)));
      row.here->setVisible(place == shownCell);
      row.here->setPictureName(getRoleIconPath(the<MainPlayData>().look));
    });
    onClick<&ActSubType_110::go>(ui.btnBuy);
    ui.btn_flash->clicked = [] { TransportUtil::split_event_by_str(TransportUtil::toRecharge); };
  }

 private:
  void show(const DiceBoard& now) override {
    if (walk) return;
    if (shownLayer == now.layer && now.cell > shownCell) return roll(now.cell - shownCell);
    shownLayer = now.layer;
    shownCell = now.cell;
    List places;
    for (i64 place = 1; place <= now.size; ++place) places.push_back(place);
    ui.board.show(std::move(places));
    ui.cur_layer->setText(text("<font align=center>当前层数:%s/%s</font>", now.layer, std::ssize(*now.layers)));
    ui.lab_newprice->setText(text("<font align=center>消耗积分:%s</font>",
                                  setTextColorExp(text("%s/%s", now.points, now.conf().cost_num), now.isAtEnd() || now.canGo())));
    ui.btnBuy->setText(nextMove(now));
    ui.btnBuy->setEnabled(!now.isDone());
    ui.btnBuy->flash(now.canGo());
  }
  static const char* nextMove(const DiceBoard& now) {
    if (now.isDone()) return "已通关";
    return now.isAtEnd() ? "下一层" : "摇一摇";
  }
  /// The dice fall, then the figure goes on cell by cell.
  void roll(i64 steps) {
    constexpr int diceEffect = 78794;
    constexpr double secondsOfFall = 1.5, secondsPerCell = 0.2;
    the<Gains>().waitFor(secondsOfFall + secondsPerCell * double(steps));
    ui.btnBuy->flash(false);
    ui.btnBuy->setEnabled(false);
    tumble(secondsOfFall);
    ui.dice->effect(diceEffect);
    walk = after(secondsOfFall, [this, steps] {
      showSide(steps);
      walk = every(secondsPerCell, [this] { stepOn(); });
    });
  }
  void showSide(i64 dots) {
    constexpr int otherPictures = 5;  // the sides of the dice begin with picture 6
    ui.dice->setPictureName(text("msa_pic_%s.png", otherPictures + dots));
  }
  void tumble(double seconds) {
    constexpr int sides = 6, rounds = 3;
    std::vector<Action> shown;
    for (int dots = 1; dots <= sides; ++dots) {
      shown.push_back(Action::call([this, dots] { showSide(dots); }));
      shown.push_back(Action::delay(seconds / (sides * rounds)));
    }
    ui.dice->runAction(Action::repeat(Action::sequence(std::move(shown)), rounds));
    spinToStop(ui.dice, seconds, 360 * rounds);
  }
  void stepOn() {
    const DiceBoard& now = shown();
    ++shownCell;
    if (shownCell < now.cell) return ui.board.redraw();
    walk.stop();
    if (now.isAtEnd()) {
      const Goods& last = now.conf().items.back();
      open(Open::ActSubType_20_bestTip{last.itemtype, last.num});
    }
    show(now);
  }
  void go() {
    if (!shown().canGo()) return refuse("积分不足");
    constexpr i64 noOperation = 0;  // the server only needs the number
    request(ui.btnBuy, noOperation, {.index = shown().isAtEnd() ? nextLayer : RequestNumber{}});
  }
};
const ActView<ActSubType_110> page;
}  // namespace
