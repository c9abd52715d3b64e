#pragma once
#include "core/ui/motion.h"
#include "qngame/events/ActManager/DrawPrize.h"

/// Lines of text about prizes that players have won. They cross the page one after the other, at different heights.
class Barrage : Owner {
 public:
  explicit Barrage(std::span<const W> lines) : lines(lines.begin(), lines.end()), clock(every(2, [this] { next(); })) {}
  void show(DrawLog newestFirst) {  // the lines cross the page in the order in which the prizes were won
    log = std::move(newestFirst);
    std::ranges::reverse(log);
  }

 private:
  void next() {
    constexpr i64 lanes = 4;
    constexpr float apart = 114;  // the height of a row of prizes, so that the lines pass between the rows
    constexpr double crosses = 10, fades = 0.6;
    constexpr bool withNumber = false;
    const W line = lines[turn % lines.size()];
    ++turn;
    if (log.empty() || !line->parent->isShown()) return;
    showWinner(line, log[turn % log.size()], "开到了", withNumber, "#ff0000");
    lane = (lane + 1 + i64(turn) % (lanes - 1)) % lanes;  // always another lane than the last one
    line->stopAllActions();
    line->setPosition(line->parent->width - line->width, apart * float(lane));
    line->setVisible(true);
    line->opacity = 0;
    line->runAction(Action::moveTo(crosses, 0, line->y));
    line->runAction(
        Action::sequence({Action::fadeIn(fades), Action::delay(crosses - 2 * fades), Action::fadeOut(fades), Action::show(false)}));
  }
  std::vector<W> lines;
  DrawLog log;
  size_t turn = 0;
  i64 lane = 0;
  Timer clock;
};
