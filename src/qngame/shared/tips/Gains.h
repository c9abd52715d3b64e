#pragma once
#include "qngame/shared/tips/TipController.h"

/// What has come into the bag is told after a moment. Who shows first how it was won says how long that takes:
///   runRotation(ui.arrow, seconds, degrees);
///   the<Gains>().waitFor(seconds);
class Gains : public Owner {
 public:
  void add(ItemGain gain);
  void waitFor(double seconds);

 private:
  void tellIn(double seconds);
  std::vector<ItemGain> waiting;
  double shownUntil = 0;
  Timer telling;
};
