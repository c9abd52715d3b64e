#pragma once
#include <numbers>

#include "core/run/controller.h"
#include "qngame/shared/item/ItemCell.h"

/// Lets items circle on an ellipse as large as `plane`, the lower ones in front. Each item sits in a child of that widget.
class Orbit : Owner {
 public:
  Orbit(W plane, std::span<const W> seats) : plane(plane), seats(seats.begin(), seats.end()), clock(every(0.02, [this] { move(); })) {}
  void show(const std::vector<Item>& items) {
    count = std::min(items.size(), seats.size());
    for (size_t i = 0; i < seats.size(); ++i) {
      seats[i]->setVisible(i < count);
      if (i < count) addGloabItemToNode(seats[i], items[i], {.bgPath = "common_item_high_bg_8.png"});
    }
    move();
  }

 private:
  void move() {
    if (!plane->isShown()) return;
    constexpr double round = 12;  // seconds for a full circle
    const double turn = the<TimerManager>().getCurrentTime() / round;
    for (size_t i = 0; i < count; ++i) {
      Widget& seat = *seats[i];
      const double angle = 2 * std::numbers::pi * (turn + double(i) / double(count));
      seat.setPosition(float((1 + std::cos(angle)) / 2) * (plane->width - seat.width),
                       float((1 + std::sin(angle)) / 2) * (plane->height - seat.height));
      seat.setOrder(int(seat.y));
    }
  }
  W plane;
  std::vector<W> seats;
  size_t count = 0;
  Timer clock;
};
