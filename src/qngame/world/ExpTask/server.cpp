#include "qngame/world/ExpTask/server.h"

#include "core/data/value.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/ExpTask/ExpTask.h"

namespace {
const Kept<PlayerTask> kept{"ExpTask"};
const KeptNumbers numbers{MODULE_TYPE_EXP_TASK};
PlayerTask& present(Session& s) { return s.character.part<PlayerTask>(); }

constexpr i64 eachType = 100000;  // a task's number is its type times this, plus the map of its field
/// The number of the task for the field where the player earns most; 0: none today, or none in that field.
i64 taskFor(Session& s) {
  if (!ExpTasks(ServerPlayer(s)).canHunt) return 0;
  const auto field = fieldForLevel(s.character.level, turnsOf(s, OfPlayer));
  const i64 task = TASK_TYPE_JINGY * eachType + field->mapid;
  return getTask(task) ? task : 0;
}
/// Chooses the task anew. Kills for another field's task count for the new one. But a task whose reward waits stays, and so does one whose
/// field the player is in: they may have outgrown it, and still hunt there. Events and dungeons lead back to it.
void choose(Session& s) {
  auto& now = present(s);
  if (now.state == TASKSTATE_CANGET) return;
  const i64 map = World(s).getMap();
  const bool huntsInItsField = now.id && (now.id % eachType == map || isActivityMap(map));
  if (huntsInItsField) return;
  now.id = taskFor(s);
  numbers.set(s, EXP_TASK_CURRENT, now.id);
  tellTasks(s);
}
/// Gives the reward of a finished task. Returns false if there is none.
bool reward(Session& s) {
  auto& now = present(s);
  if (now.state != TASKSTATE_CANGET) return false;
  const auto task = getTask(std::exchange(now, {}).id);
  countGoal(s, ExpTasksDone);
  if (!task) return true;  // its row has gone from the table
  for (const Value& prize : task->award->list()) {
    const i64 type = prize["type"].number(0);
    Belongings(s).give(type, awardNumFor(s, type, prize["num"].number(1)));
  }
  return true;
}

const OnKill kill{[](Session& s, i64 monster) {
  auto& now = present(s);
  if (!now.id || now.state != TASKSTATE_ING) return;
  const auto req = getTaskReqData(now.id);
  const auto row = getMonster(monster);
  if (!row || row->look != req.id) return;
  if (++now.done >= req.num) {
    now.state = TASKSTATE_CANGET;
    countToday(s, expTasksOfTheDay);
  }
  tellTasks(s);
}};
/// The levels and the player's map for which the task was chosen.
struct ChosenFor {
  i64 level = 0, turns = 0, map = 0;
  bool operator==(const ChosenFor&) const = default;
};
const OnTick rise{OnTick::Features, [](Session& s) {
                    const ChosenFor now{s.character.level, turnsOf(s, OfPlayer), World(s).getMap()};
                    const bool hasChanged = std::exchange(s.character.temporary<ChosenFor>(), now) != now;
                    if (hasChanged && taskFor(s) != present(s).id) choose(s);
                  }};
/// A reward that still waits at midnight is given then, as the next day begins with a new task.
const OnDay newDay{OnDay::Prizes, [](Session& s) {
                     reward(s);
                     choose(s);
                   }};
}  // namespace

const PlayerTask& expTaskOf(Session& s) { return present(s); }
void takeExpTaskReward(Session& s) {
  if (reward(s)) choose(s);
}
