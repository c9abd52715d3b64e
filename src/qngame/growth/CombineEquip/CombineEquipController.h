#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/Judged.h"

/// Lights the badges of the combo set.
class CombineEquipController : public BaseController {
 public:
  CombineEquipController();
  bool checkCombineActiveRed() { return activation(); }
  bool checkCombineDHRed() { return exchange(); }
  bool checkCombineFJRed() { return false; }  // there is no badge for taking pieces apart
  bool checkCombineSJRed() { return upgrade(); }
  bool checkHeji() { return anyPlace(); }

 private:
  Judged activation, exchange, upgrade, anyPlace;
};
