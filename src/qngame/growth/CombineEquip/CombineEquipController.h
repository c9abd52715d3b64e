#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/Judged.h"

/// What can be done with the combo set, for its badges. They go by the player's level, money and bag.
class CombineEquipController : public BaseController {
 public:
  CombineEquipController();
  bool checkCombineActiveRed() { return activation(); }
  bool checkCombineDHRed() { return exchange(); }
  bool checkCombineFJRed() { return false; }  // no badge calls for taking pieces apart
  bool checkCombineSJRed() { return upgrade(); }
  bool checkHeji() { return anyPlace(); }

 private:
  Judged activation, exchange, upgrade, anyPlace;
};
