/*
 * Counts a player's hunting tasks for the day, decides whether another may begin, and carries the
 * player on: first the reward that waits, then the rules, then the hunt.
 */
#include "qngame/world/ExpTask/ExpTask.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/world/AI/AllMapHunter.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

ExpTasks::ExpTasks(const PlayerFacts& who) : done(who.timesToday(expTasksOfTheDay)) {
  if (const auto level = check_level(fromLevel, who.character(OfPlayer)); !level)
    canHunt = level.opensAt();
  else if (done >= perDay)
    canHunt = "今日除魔任务已全部完成";
}

void goOnWithExpTask() {
  const i64 task = myself().numbers(MODULE_TYPE_EXP_TASK)[EXP_TASK_CURRENT];
  // Comes before canHunt: the tenth task counts as done while its reward still waits.
  if (the<taskController>().getTaskIsFinish(task)) return the<taskController>().send_task_event(task);
  if (const Can can = ExpTasks(myself()).canHunt; !can) return refuse(can);
  dispatch(Event::PlayerLeads{});
  goHunting();
}
