#include "base/geometry.h"
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "platform/widget/brush.h"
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
  struct {
    W board, start;  // start: the place before the first cell
    std::array<W, DiceBoard::size> cell_;
    W role_head, dice, cur_layer, lab_newprice, btnBuy, btn_flash;
  } ui = bound();
  std::optional<DiceBoard> seen;  // the board as the page shows it: while the figure walks, the server is ahead of it
  Timer walk;

 public:
  ActSubType_110() {
    ui.board->paint = [this](Brush& brush) {
      for (size_t i = 1; i < ui.cell_.size(); ++i) drawArrow(brush, *ui.cell_[i - 1], *ui.cell_[i]);
    };
    onClick<&ActSubType_110::go>(ui.btnBuy);
    ui.btn_flash->clicked = [] { TransportUtil::goToRecharge(); };
  }

 private:
  /// Draws an arrow into the gap between two cells that follow each other.
  static void drawArrow(Brush& brush, const Widget& from, const Widget& to) {
    constexpr float side = 14;
    const auto betweenSpans = [](float a, float length, float b, float otherLength) {
      return b > a ? (a + length + b) / 2 : (b + otherLength + a) / 2;
    };
    const bool isAcross = std::abs(to.x - from.x) > std::abs(to.y - from.y);
    const float x = isAcross ? betweenSpans(from.x, from.width, to.x, to.width) : from.x + from.width / 2;
    const float y = isAcross ? from.y + from.height / 2 : betweenSpans(from.y, from.height, to.y, to.height);
    const float turnAcross = to.x > from.x ? 90 : 270;
    const float turnAlong = to.y > from.y ? 180 : 0;
    brush.sign(Skin::Sign::Up, Skin::gold, {x - side / 2, y - side / 2, side, side}, {.rotation = isAcross ? turnAcross : turnAlong});
  }
  void show(const DiceBoard& now) override {
    if (walk) return;  // its end shows what has changed meanwhile
    const i64 before = seen ? seen->cell : now.cell;
    const bool isOtherLayer = seen && seen->layer != now.layer;
    i64 steps = now.cell - before;
    if (steps < 0) steps += DiceBoard::size;  // the server may count on from the last cell: the figure first walks to that one
    seen = now;
    if (isOtherLayer && !steps) seen->cell = 0;
    if (steps) seen->cell = before % DiceBoard::size;  // from the last cell, the figure returns to the start
    draw();
    if (steps) roll(steps);
  }
  /// Shows the board as `seen` says.
  void draw() {
    for (i64 place = 1; place <= DiceBoard::size; ++place) {
      const bool isAhead = place > seen->cell;
      addGloabItemToNode(nth(ui.cell_, place), isAhead ? itemOf(nth(seen->conf().items, place)) : Item());
    }
    ui.role_head->setPictureName(getRoleIconPath(the<MainPlayData>().look));
    ui.role_head->setVisible(seen->cell > 0);
    const MapPoint at = placeOf(seen->cell);
    ui.role_head->setPosition(float(at.x), float(at.y));
    ui.cur_layer->setText(text("<font align=center>当前层数:%s/%s</font>", seen->layer, std::ssize(*seen->layers)));
    ui.lab_newprice->setText(text("<font align=center>消耗积分:%s</font>",
                                  setTextColorExp(text("%s/%s", seen->points, seen->conf().cost_num), seen->isAtEnd() || seen->canGo())));
    ui.btnBuy->setText(nextMove(*seen));
    ui.btnBuy->setEnabled(!seen->isDone());
    ui.btnBuy->grey = !seen->canGo();
    ui.btnBuy->flash(bool(seen->canGo()));
  }
  static const char* nextMove(const DiceBoard& now) {
    if (now.isDone()) return "已通关";
    return now.isAtEnd() ? "下一层" : "摇一摇";
  }
  MapPoint placeOf(i64 cell) const {  // where the figure stands on the cell
    const Widget& under = cell ? *nth(ui.cell_, cell) : *ui.start;
    return {under.x + (under.width - ui.role_head->width) / 2, under.y + (under.height - ui.role_head->height) / 2};
  }
  /// The dice fall, then the figure walks on cell by cell.
  void roll(i64 steps) {
    constexpr double secondsOfFall = 1.5, secondsPerCell = 0.2, rest = 0.3;
    const i64 to = std::min(seen->cell + steps, DiceBoard::size);
    const double seconds = secondsOfFall + secondsPerCell * double(to - seen->cell) + rest;
    the<Gains>().waitFor(seconds);
    ui.btnBuy->flash(false);
    ui.btnBuy->setEnabled(false);
    throwDice(secondsOfFall, steps);
    std::vector<Action> way{Action::delay(secondsOfFall)};
    for (i64 cell = seen->cell + 1; cell <= to; ++cell) {
      const MapPoint at = placeOf(cell);
      way.push_back(Action::moveTo(secondsPerCell, at.x, at.y));
    }
    ui.role_head->setVisible(true);
    ui.role_head->runAction(Action::sequence(std::move(way)));
    walk = after(seconds, [this, to, goal = shown()] { arrive(to, goal); });
  }
  /// goal: what the server had sent when the figure set out.
  void arrive(i64 cell, DiceBoard goal) {
    walk.stop();
    seen->cell = cell;
    if (seen->isAtEnd()) {
      const Item last = itemOf(nth(seen->conf().items, DiceBoard::size));
      open(Open::ActSubType_20_bestTip{last.item_type, last.item_num});
    }
    const DiceBoard& now = shown();
    if (now.layer != goal.layer || now.cell != goal.cell) return show(now);
    seen->points = now.points;
    draw();
  }
  void showSide(i64 dots) {
    constexpr int otherPictures = 5;  // the sides of the dice begin with picture 6
    ui.dice->setPictureName(text("msa_pic_%s.png", otherPictures + dots));
  }
  /// Plays the effect of falling dice. Until the owner brings its pictures, the dice tumble and show all their sides instead.
  void throwDice(double seconds, i64 dots) {
    constexpr int diceEffect = 78794;
    ui.dice->effect(diceEffect);
    std::vector<Action> fall;
    if (hasPictures(diceEffect)) {
      ui.dice->setPictureName("");
      fall.push_back(Action::delay(seconds));
    } else {
      fall.push_back(tumble(seconds));
    }
    fall.push_back(Action::call([this, dots] { showSide(dots); }));
    ui.dice->runAction(Action::sequence(std::move(fall)));
  }
  Action tumble(double seconds) {
    constexpr int sides = 6, rounds = 3;
    std::vector<Action> shown;
    for (int dots = 1; dots <= sides; ++dots) {
      shown.push_back(Action::call([this, dots] { showSide(dots); }));
      shown.push_back(Action::delay(seconds / (sides * rounds)));
    }
    spinToStop(ui.dice, seconds, 360 * rounds);
    return Action::repeat(Action::sequence(std::move(shown)), rounds);
  }
  void go() {
    const DiceBoard& board = seen.value();  // throws if the page's table was too faulty to show a board
    constexpr i64 noOperation = 0;          // the request's number alone says what the player wants
    request(ui.btnBuy, board.canGo(), noOperation, {.index = board.isAtEnd() ? nextLayer : RequestNumber{}});
  }
};
const ActView<ActSubType_110> page;
}  // namespace
