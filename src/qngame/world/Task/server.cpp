#include "localserver/additions.h"
#include "localserver/tasks.h"

#include "core/data/config.h"
#include "core/data/value.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "qngame/dungeons/YCTG/messages.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/ExpTask/server.h"
#include "qngame/world/Task/taskController.h"

namespace {
/// The player's main tasks, which come one after the other.
struct Tasks {
  PlayerTask main;            // id 0 if the player has handed in all tasks
  i64 last = 0;               // the last task that the player has handed in
  bool over = false;          // set by earlier servers: the player had done all tasks of that time
  std::map<i64, i64> used{};  // how often the player has used each system; uses before a task begins count for it
};
const Kept<Tasks> tasks{"Tasks"};
i64 keyOf(i64 kind, i64 id) { return kind * 100000 + id; }
bool isUseOfSystem(i64 kind) { return kind >= TASK_ENHANCE; }
bool isMain(const TaskData& task) { return task.type == 1; }
i64 mainTaskAfter(i64 id) {  // 0: none
  const auto all = table<TaskData>().all();
  const auto next = std::ranges::find_if(all, [&](auto& t) { return t.id > id && isMain(t); });
  return next == all.end() ? 0 : next->id;
}
/// The last task that a character who begins at a higher level may skip.
i64 lastToSkip(Session& s) {
  i64 last = 0;
  for (auto& task : table<TaskData>().all()) {
    if (!isMain(task)) continue;
    const auto req = getTaskReqData(task.id);
    const auto prey = req.type == TASK_KILL ? getMonster(req.id) : nullptr;
    const bool isEasyPrey = prey && prey->level < s.character.level;
    const bool hasTurns = req.type == TASK_TURN && req.num <= turnsOf(s, OfPlayer);
    if (isEasyPrey || hasTurns) last = task.id;
  }
  return last;
}
/// Some goals ask for a level of the player, such as a realm. Returns the player's present one; nothing for goals that count something.
std::optional<i64> levelReached(Session& s, i64 kind) {
  const ServerPlayer player(s);
  switch (kind) {
    case TASK_REALM: return player.character(OfPlayer).jingJieLevel;
    case TASK_TURN: return turnsOf(s, OfPlayer);
    case TASK_CLASS: return player.numbers(MODULE_TYPE_TURNPOST)[TURNPOST_STAGE];
    case TASK_PASS: return player.numbers(MODULE_TYPE_HEAVEN_PASS)[HEAVEN_PASS_LEVELS];
    default: return {};
  }
}
/// How much of a task's goal the player has reached before the task begins.
i64 doneBefore(Session& s, const TaskReq& req) {
  if (const auto level = levelReached(s, req.type)) return *level;
  return isUseOfSystem(req.type) ? s.character.part<Tasks>().used[keyOf(req.type, req.id)] : 0;
}
void beginNextTask(Session& s) {
  auto& tasks = s.character.part<Tasks>();
  tasks.main = {};
  const i64 id = mainTaskAfter(tasks.last);
  if (!id) return;
  const auto req = getTaskReqData(id);
  const i64 done = std::min(req.num, doneBefore(s, req));
  const bool isReached = req.type == TASK_TALK || done == req.num;
  tasks.main = {id, isReached ? TASKSTATE_WANCHENG : TASKSTATE_ING, done};
}
/// On earlier servers, the last task came right behind the first class change. Now there are others between the two. Players who had come
/// as far as the last task, or had done all, go on behind the class change, so that they miss none.
void adaptOldAccount(Tasks& tasks) {
  constexpr i64 firstClassChange = 103320, formerEnd = 103330;
  const bool isOfThisServer = tasks.last != 0;  // earlier ones didn't note which task the player had handed in last
  if (isOfThisServer) return;
  const bool hadDoneAll = std::exchange(tasks.over, false);
  if (!hadDoneAll && tasks.main.id != formerEnd) return;
  tasks.main = {};
  tasks.last = firstClassChange;
}
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      auto& tasks = s.character.part<Tasks>();
                      adaptOldAccount(tasks);
                      if (!tasks.main.id) {
                        if (!tasks.last) tasks.last = lastToSkip(s);  // a new character may begin at a higher level
                        beginNextTask(s);
                      }
                      tellTasks(s);
                    }};

void reward(Session& s, const TaskData& task) {
  Belongings own(s);
  for (const Value& prize : task.award->list()) own.give(prize["type"].number(0), prize["num"].number(1));
}
/// What the player's present and later tasks ask to gather on that map.
std::vector<Gathering::Thing> thingsToGather(Session& s, i64 map) {
  constexpr std::string_view verb = "采集";  // stands before the thing's name in the task's text
  std::vector<Gathering::Thing> things;
  const i64 present = mainTaskOf(s);
  if (!present) return things;
  for (auto& task : table<TaskData>().all()) {
    if (task.id < present) continue;
    for (auto& wanted : task.req->list()) {
      const i64 id = wanted["id"].number(0);
      const i64 mapOfThing = id / 10000;  // the last four digits count the things of a map
      if (wanted["type"].number() == TASK_GATHER && mapOfThing == map)
        things.push_back({id, std::string(wanted["des"].text(verb).substr(verb.size()))});
    }
  }
  return things;
}
const Gathering gathering{thingsToGather, [](Session& s, i64 thing) { countForTask(s, TASK_GATHER, thing); }};
const OnKill kill{[](Session& s, i64 monster) { countForTask(s, TASK_KILL, monster); }};
const Answer<c2s::task_event> handIn{[](Session& s, const c2s::task_event& m) {
  constexpr i64 dialogAction = 1;  // no task: the player has chosen what an NPC's dialog offers first
  if (m.task == dialogAction) {
    for (auto* offer : OnDialogAction::inOrder()) offer->act(s);
    return;
  }
  if (m.task == expTaskOf(s).id) return takeExpTaskReward(s);
  auto& tasks = s.character.part<Tasks>();
  const auto task = getTask(m.task);
  if (m.task != tasks.main.id || !task || tasks.main.state != TASKSTATE_WANCHENG) return;
  tasks.last = task->id;
  beginNextTask(s);
  reward(s, *task);
  tellTasks(s);
}};
}  // namespace

void tellTasks(Session& session) {
  s2c::task_info all{};
  for (const auto& task : {session.character.part<Tasks>().main, expTaskOf(session)}) {
    if (!task.id) continue;
    all.ids.push_back(task.id);
    all.states.push_back(task.state);
    all.done.push_back(task.done);
  }
  session.send(all);
}
i64 mainTaskOf(Session& session) { return session.character.part<Tasks>().main.id; }
i64 lastMainTaskOf(Session& session) { return session.character.part<Tasks>().last; }
void countForTask(Session& session, i64 kind, i64 id, i64 num) {
  auto& tasks = session.character.part<Tasks>();
  auto& main = tasks.main;
  if (isUseOfSystem(kind)) tasks.used[keyOf(kind, id)] += num;
  const auto req = getTaskReqData(main.id);
  if (main.state != TASKSTATE_ING || req.type != kind) return;
  const bool isWanted = !req.id || req.id == id || (kind == TASK_KILL && isAlike(req.id, id));
  if (!isWanted) return;
  const auto level = levelReached(session, kind);  // nothing if the goal is to do something so many times
  main.done = std::min(req.num, level ? *level : main.done + num);
  if (main.done == req.num) main.state = TASKSTATE_WANCHENG;
  tellTasks(session);
}
