#pragma once
#include "qngame/events/ActManager/Act.h"

constexpr RequestNumber nextLayer{"new_index2", 11};

/// A board where dice lead the player from prize to prize. Its last cell leads to the next layer, which is a new board.
struct DiceBoard {
  struct Layer {
    i64 cost_num;
    std::vector<Goods> items;
  };
  enum Places { Points, Layer_, Cell };
  static constexpr i64 size = 32;
  const std::vector<Layer>* layers;
  i64 points, layer, cell;  // cell 0 lies before the first

  explicit DiceBoard(const Act& act)
      : layers(&act.table<Layer>("item_cfg")),
        points(act.number(act.keys[Points])),
        layer(std::max<i64>(1, std::min<i64>(act.number(act.keys[Layer_]), std::ssize(*layers)))),
        cell(within(act.number(act.keys[Cell]), 0, size)) {}
  const Layer& conf() const { return nth(*layers, layer); }
  bool isAtEnd() const { return cell == size; }
  bool isDone() const { return isAtEnd() && layer == std::ssize(*layers); }
  Can canGo() const { return !isDone() && (isAtEnd() || points >= conf().cost_num) ? Can() : "积分不足"; }
  bool isRed(const Act& act) const { return !isDone() && (canGo() || !act.seen); }
  bool operator==(const DiceBoard&) const = default;
};
