/*
 * Leads each character through a chain of tasks, one at a time. Entering begins the first task if
 * there is none. Gathering and kills reach taskProgress, which counts while the task is under way
 * and marks it finished at the required number; handIn then pays the reward and begins the next.
 * The client is told after each of these steps.
 */
#include "core/data/config.h"
#include "localserver/tasks.h"

#include "core/data/value.h"
#include "localserver/belongings.h"
#include "localserver/world.h"
#include "qngame/Task/taskController.h"
#include "qngame/shared/world/WorldData.h"

namespace {
constexpr i64 firstTask = 100001;

/// The main tasks, one after the other.
struct Tasks {
  PlayerTask main;
};
i64 after(const TaskData& task) {
  const auto all = table<TaskData>().all();
  // Takes the first match, so the rows must stand in rising order of id for this to be the next
  // task. 0 means that none follows.
  const auto next = std::ranges::find_if(all, [&](auto& t) { return t.id > task.id && t.type == task.type; });
  return next == all.end() ? 0 : next->id;
}
PlayerTask begun(i64 task) {
  if (!getTask(task)) return {};
  // A task of talking starts out finished, so handIn accepts it without any progress.
  const bool onlyTalk = getTaskReqData(task).type == TASK_TALK;
  return {task, onlyTalk ? TASKSTATE_WANCHENG : TASKSTATE_ING, 0};
}
void tell(Session& s) {
  const auto& task = s.character.part<Tasks>().main;
  s.send(task.id ? s2c::task_info{{task.id}, {task.state}, {task.done}} : s2c::task_info{});
}
const OnEnter enter{120, [](Session& s) {
                      auto& main = s.character.part<Tasks>().main;
                      if (!main.id) main = begun(firstTask);
                      tell(s);
                    }};

void reward(Session& s, const TaskData& task) {
  Belongings own(s);
  for (const Value& prize : task.award->list()) own.give(prize["type"].number(0), prize["num"].number(1));
}
// A thing belongs to the map that its id starts with: 120345 / 10000 = 12. The description is
// expected to begin with the verb, which is cut off to leave the name.
std::vector<Gathering::Thing> wantedOn(i64 map) {
  constexpr std::string_view verb = "采集";
  std::vector<Gathering::Thing> things;
  for (auto& task : table<TaskData>().all())
    for (auto& wanted : task.req->list())
      if (const i64 id = wanted["id"].number(0); wanted["type"].number() == TASK_GATHER && id / 10000 == map)
        things.push_back({id, std::string(wanted["des"].text(verb).substr(verb.size()))});
  return things;
}
const Gathering gathering{wantedOn, [](Session& s, i64 thing) { taskProgress(s, TASK_GATHER, thing); }};
const OnKill kill{[](Session& s, i64 monster) { taskProgress(s, TASK_KILL, monster); }};
const Answer<c2s::task_event> handIn{[](Session& s, const c2s::task_event& m) {
  // Task 1 stands outside the chain: it runs the dialog actions, whose list is built at the first
  // such message.
  if (m.task == 1) {
    static const auto all = OnDialogAction::inOrder();
    for (auto* offer : all) offer->act(s);
    return;
  }
  auto& main = s.character.part<Tasks>().main;
  const auto task = getTask(m.task);
  // A message sent twice pays once, since main has moved on by then.
  if (m.task != main.id || !task || main.state != TASKSTATE_WANCHENG) return;
  reward(s, *task);
  main = begun(after(*task));
  tell(s);
}};
}  // namespace

void taskProgress(Session& session, i64 kind, i64 id, i64 num) {
  auto& main = session.character.part<Tasks>().main;
  const auto req = getTaskReqData(main.id);
  // A required id of 0 accepts whatever is of the right kind.
  if (main.state != TASKSTATE_ING || req.type != kind || (req.id && req.id != id)) return;
  // Capped, so that the comparison below can't miss: 9 of 10 and 3 more make 10.
  main.done = std::min(req.num, main.done + num);
  if (main.done == req.num) main.state = TASKSTATE_WANCHENG;
  tell(session);
}
