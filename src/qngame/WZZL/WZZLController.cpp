/*
 * Works out both red dots at each change of facts and keeps them, so that asking for them costs
 * nothing, and has both task checks run then too.
 */
#include "qngame/WZZL/WZZLController.h"

#include "core/ui/reddot.h"
#include "qngame/BossSystem/BossMaps.h"
#include "qngame/shared/common/Ask.h"

static const Module<WZZLController> module{222};

WZZLController::WZZLController() {
  listen<&WZZLController::onFacts>();
  replies<&WZZLController::checkIsTargetMonster>(this);
  redDots<&WZZLController::checkRed, &WZZLController::checkWzslRed>(this);
}
void WZZLController::onFacts(const Event::FactsChange&) {
  red = LordRoad(myself()).checkRed();
  wzslRed = LordTrial(myself()).checkWzslRed(myself());
  ask(Ask::checkWZZLTask{});
  ask(Ask::checkWZSLTask{});
}
std::map<i64, List> WZZLController::getWZZLMonsterList(i64 map) const {
  std::map<i64, List> byTask;
  // Bosses that serve no task are left out, and a task without bosses here has no key.
  for (auto& place : table<BossPosition>().group(map))
    if (const auto task = LordRoad(myself()).checkIsTargetMonster(place.monsterId)) byTask[*task].push_back(place.monsterId);
  return byTask;
}
