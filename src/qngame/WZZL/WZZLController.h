#pragma once
#include "core/run/controller.h"
#include "qngame/AI/messages.h"
#include "qngame/WZZL/LordRoad.h"

/// Tells other features of the lord road and the lord trial.
class WZZLController : public BaseController {
 public:
  WZZLController();
  bool checkRed() const { return red; }
  bool checkWzslRed() const { return wzslRed; }
  std::map<i64, List> getWZZLMonsterList(i64 map) const;  // the bosses of a map that count, by task
  std::string getTaskLine() const;                        // for the main screen, when the player wants it there

 private:
  bool checkIsTargetMonster(const Ask::checkIsTargetMonster& q);
  void onFacts(const Event::FactsChange&);
  bool red = false, wzslRed = false;
  std::map<i64, bool> targets;  // monsters that have been asked for
};
