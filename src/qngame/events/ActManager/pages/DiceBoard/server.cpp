/*
 * Plays the dice board on the server. A throw costs points, moves the player on and gives the
 * prize of the cell reached; from the last cell, a separate request leads to the next layer. The
 * whole state is three numbers of the act, from which a DiceBoard is made anew for each move.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"

namespace {
Can roll(ActDesk desk, i64, const std::string&) {
  const DiceBoard now(desk.act);
  if (now.isAtEnd()) return "请前往下一层";
  if (const Can can = now.canGo(); !can) return can;
  constexpr i64 sides = 6;
  // A throw beyond the end stops at the last cell: from 30, a 5 leads to min(35, 32) = 32.
  const i64 cell = std::min(now.cell + upTo(sides), now.size);
  // The cost and the prize come from the board as read before these changes, so both belong to the
  // layer of the throw.
  desk.raise(desk.act.keys[DiceBoard::Points], -now.conf().cost_num);
  desk.set(desk.act.keys[DiceBoard::Cell], cell);
  desk.give({{nth(now.conf().items, cell)}});
  return {};
}
Can goOn(ActDesk desk, i64, const std::string&) {
  const DiceBoard now(desk.act);
  // The end of the last layer is refused too, as no layer follows it.
  if (!now.isAtEnd() || now.isDone()) return "本层尚未通关";
  desk.set(desk.act.keys[DiceBoard::Layer_], now.layer + 1);
  desk.set(desk.act.keys[DiceBoard::Cell], 0);
  return {};
}
/// Each diamond that is paid for also brings a point.
void earn(ActDesk desk, const Payment& payment) { desk.raise(desk.act.keys[DiceBoard::Points], payment.worth); }
Can move(ActDesk desk) { return DiceBoard(desk.act).isAtEnd() ? goOn(desk, 0, {}) : roll(desk, 0, {}); }
const ActServer steps{{"ActSubType_110"}, {.answers = {{nextLayer, goOn}, {RequestNumber{}, roll}}, .paid = earn, .play = move}};
}  // namespace
