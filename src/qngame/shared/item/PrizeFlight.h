#pragma once
#include "base/geometry.h"
#include "core/run/controller.h"
#include "qngame/shared/item/ItemCell.h"

/// The prizes of a draw fly out of a chest one after another, each to its slot. A rare one stops the flight until resume() is called.
class PrizeFlight : Owner {
 public:
  struct Prize {
    Item item;
    bool isRare = false;
  };
  PrizeFlight(W chest, W start, std::span<const W> slots, size_t middle);  // middle: the slot for a prize that comes alone
  void hide();                                                             // hides the prizes and the chest
  void start(std::vector<Prize> prizes, double opening);                   // opening: how many seconds the chest takes to open
  void showAll(std::vector<Prize> prizes);                                 // shows them at once, for a player who draws again
  void resume();
  bool hasLanded() const { return landed; }  // whether the first prize has reached its slot
  bool hasEnded() const { return next >= countFlights(); }

  std::function<void()> onEnd{};
  std::function<void(const Item&)> onRare{};

 private:
  size_t countFlights() const { return std::min(prizes.size(), slots.size()); }
  void openChest();
  void startNext();
  void startNextOrEnd();
  W chest;
  std::vector<W> slots;
  std::vector<MapPoint> homes;
  MapPoint from;
  size_t middle, next = 0;
  std::vector<Prize> prizes;
  bool landed = false;
  Timer timer;
};
