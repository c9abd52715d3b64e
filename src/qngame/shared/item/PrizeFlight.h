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
  struct Rules {
    size_t middle;            // the slot for a prize that comes alone
    bool centresFew = false;  // whether prizes that don't fill the first line of slots stand in its middle
    /// Whether a rare prize also holds back the others when all fly together. Then resume() sends the rest together.
    bool stopsAlways = false;
    bool landsFirst = false;  // whether onRare() is called once a rare prize has landed, as long as prizes fly one after another
  };
  PrizeFlight(W chest, W start, std::span<const W> slots, const Rules& rules);
  void hide();                                            // hides the prizes and the chest
  void start(std::vector<Prize> prizes, double opening);  // opening: how many seconds the chest takes to open
  void showAll(std::vector<Prize> prizes);                // shows them at once, for a player who draws again
  void resume();
  bool hasLanded() const { return landed || prizes.empty(); }  // whether the first prize has reached its slot, or there is none
  bool hasEnded() const { return next >= countFlights(); }

  std::function<void()> onEnd{};
  std::function<void(const Item&)> onRare{};

 private:
  size_t countFlights() const { return std::min(prizes.size(), slots.size()); }
  void openChest();
  MapPoint placeOf(size_t prize) const;
  enum Pace { OneByOne, AllAtOnce };
  void startNext(Pace pace);
  bool startAll();
  void startNextOrEnd();
  void waitForNext();
  W chest;
  std::vector<W> slots;
  std::vector<MapPoint> homes;
  MapPoint from;
  Rules rules;
  size_t next = 0;
  std::vector<Prize> prizes;
  bool landed = false;
  Timer timer;
};
