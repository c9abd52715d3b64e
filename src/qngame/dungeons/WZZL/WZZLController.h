#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/world/Scene/orders.h"

/// Answers other features' questions about the lord road and the lord trial.
class WZZLController : public BaseController {
 public:
  WZZLController();
  bool checkRed() const { return red; }                   // whether the badge of the lord road is lit
  bool checkWzslRed() const { return wzslRed; }           // whether the badge of the trial is lit
  std::map<i64, List> getWZZLMonsterList(i64 map) const;  // by task: the bosses of the map that count for it
  std::string getTaskLine() const;                        // the task as text for the main screen; "" if the player doesn't want it there

 private:
  bool checkIsTargetMonster(const Ask::checkIsTargetMonster& q) { return isTarget(q.monster); }
  void onFacts(const Event::FactsChange&);
  bool red = false, wzslRed = false;
  JudgedEach<bool> isTarget{[](i64 monster) { return LordRoad(myself()).taskFor(monster).has_value(); }};
};
