#pragma once
#include "base/geometry.h"
#include "core/run/controller.h"
#include "qngame/shared/item/ItemCell.h"

/// What a draw has brought flies out of a chest, one thing after another, each to its slot. A rare one stops the flight until it has been
/// seen.
class PrizeFlight : Owner {
 public:
  struct Prize {
    Item item;
    bool isRare = false;
  };
  PrizeFlight(W chest, W start, std::span<const W> slots, size_t middle);  // middle: the slot of a single thing
  void hide();                                                             // and the chest
  void start(std::vector<Prize> prizes, double opens);                     // the chest takes so long to open
  void showAll(std::vector<Prize> prizes);                                 // at once, for whoever draws again
  void resume();
  bool hasLanded() const { return landed; }  // the first of them

  bool hasEnded() const { return next >= countFlights(); }

  std::function<void()> onEnd{};
  std::function<void(const Item&)> onRare{};

 private:
  size_t countFlights() const { return std::min(prizes.size(), slots.size()); }
  void open();
  void fly();
  void flyNext();
  W chest;
  std::vector<W> slots;
  std::vector<MapPoint> homes;
  MapPoint from;
  size_t middle, next = 0;
  std::vector<Prize> prizes;
  bool landed = false;
  Timer timer;
};
