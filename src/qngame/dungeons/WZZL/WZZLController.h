#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/world/Scene/orders.h"

/// Tells other features of the lord road and the lord trial.
class WZZLController : public BaseController {
 public:
  WZZLController();
  bool checkRed() const { return red; }
  bool checkWzslRed() const { return wzslRed; }
  std::map<i64, List> getWZZLMonsterList(i64 map) const;  // the bosses of a map that count for a task, by task
  std::string getTaskLine() const;                        // for the main screen; "" if the player doesn't want it there

 private:
  bool checkIsTargetMonster(const Ask::checkIsTargetMonster& q) { return isTarget(q.monster); }
  void onFacts(const Event::FactsChange&);
  bool red = false, wzslRed = false;
  JudgedEach<bool> isTarget{[](i64 monster) { return LordRoad(myself()).checkIsTargetMonster(monster).has_value(); }};
};
