#include "qngame/dungeons/WZZL/WZZLController.h"

#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"

static const Controller<WZZLController> controller{222};

WZZLController::WZZLController() {
  listen<&WZZLController::onFacts>();
  replies<&WZZLController::checkIsTargetMonster>(this);
  redDots<&WZZLController::checkRed, &WZZLController::checkWzslRed>(this);
}
void WZZLController::onFacts(const Event::FactsChange&) {
  red = LordRoad(myself()).checkRed();
  wzslRed = LordTrial(myself()).checkWzslRed(myself());
  ask(Ask::checkWZZLTask{});  // the main screen shows the task as it is now
}
std::string WZZLController::getTaskLine() const {
  const LordRoad road(myself());
  const auto* chapter = road.current();
  if (!chapter || the<setController>().getValueByKey(SET_TYPE_WZZL_TASK) != 1) return "";
  if (road.stateOf(*chapter) == Claim::Ready) return Color::getGreenTxt("章节奖励可领取");
  const auto& next = *road.tasksOf(*chapter).front();
  const i64 done = road.getTaskPro(next);
  return text("%s%s", next.des, setTextColorExp(text("(%s/%s)", done, next.req_value), done >= next.req_value));
}
std::map<i64, List> WZZLController::getWZZLMonsterList(i64 map) const {
  std::map<i64, List> byTask;
  for (auto& place : table<BossPosition>().group(map))
    if (const auto task = LordRoad(myself()).taskFor(place.monsterId)) byTask[*task].push_back(place.monsterId);
  return byTask;
}
