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
bool isMain(const TaskData& task) { return task.type == 1; }
i64 after(i64 id) {
  const auto all = table<TaskData>().all();
  const auto next = std::ranges::find_if(all, [&](auto& t) { return t.id > id && isMain(t); });
  return next == all.end() ? 0 : next->id;
}
/// The last task that a character who begins at a higher level may skip.
i64 lastBehind(Session& s) {
  i64 last = 0;
  for (auto& task : table<TaskData>().all()) {
    if (!isMain(task)) continue;
    const auto req = getTaskReqData(task.id);
    const auto prey = req.type == TASK_KILL ? getMonster(req.id) : nullptr;
    if (prey ? prey->level < s.character.level : req.type == TASK_TURN && req.num <= turnsOf(s, OfPlayer)) last = task.id;
  }
  return last;
}
/// The player's progress for goals that only ask for a state, such as a realm; nothing for other goals.
std::optional<i64> reached(Session& s, i64 kind) {
  const ServerPlayer player(s);
  switch (kind) {
    case TASK_REALM: return player.character(OfPlayer).jingJieLevel;
    case TASK_TURN: return turnsOf(s, OfPlayer);
    case TASK_CLASS: return player.numbers(MODULE_TYPE_TURNPOST)[TURNPOST_STAGE];
    case TASK_PASS: return player.numbers(MODULE_TYPE_HEAVEN_PASS)[HEAVEN_PASS_LEVELS];
    default: return {};
  }
}
i64 doneBefore(Session& s, const TaskReq& req) {
  if (const auto height = reached(s, req.type)) return *height;
  return req.type < TASK_ENHANCE ? 0 : s.character.part<Tasks>().used[keyOf(req.type, req.id)];
}
void goOn(Session& s) {
  auto& tasks = s.character.part<Tasks>();
  const i64 id = after(tasks.last);
  const auto req = getTaskReqData(id);
  const i64 done = std::min(req.num, doneBefore(s, req));
  tasks.main = id ? PlayerTask{id, req.type == TASK_TALK || done == req.num ? TASKSTATE_WANCHENG : TASKSTATE_ING, done} : PlayerTask{};
}
void tell(Session& s) {
  const auto& task = s.character.part<Tasks>().main;
  s.send(task.id ? s2c::task_info{{task.id}, {task.state}, {task.done}} : s2c::task_info{});
}
/// Adapts the task of an old account. The list of earlier servers ended with the heaven pass, right behind the first class change. The
/// tasks that now stand between them are new to every player.
void takeOver(Tasks& tasks) {
  constexpr i64 firstClassChange = 103320, formerEnd = 103330;
  if (tasks.last || !(std::exchange(tasks.over, false) || tasks.main.id == formerEnd)) return;
  tasks.main = {};
  tasks.last = firstClassChange;
}
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      auto& tasks = s.character.part<Tasks>();
                      takeOver(tasks);
                      if (!tasks.main.id) {
                        if (!tasks.last) tasks.last = lastBehind(s);
                        goOn(s);
                      }
                      tell(s);
                    }};

void reward(Session& s, const TaskData& task) {
  Belongings own(s);
  for (const Value& prize : task.award->list()) own.give(prize["type"].number(0), prize["num"].number(1));
}
std::vector<Gathering::Thing> wantedOn(Session& s, i64 map) {
  constexpr std::string_view verb = "采集";
  std::vector<Gathering::Thing> things;
  const i64 now = mainTaskOf(s);
  for (auto& task : table<TaskData>().all())
    for (auto& wanted : task.req->list())
      if (const i64 id = wanted["id"].number(0); wanted["type"].number() == TASK_GATHER && id / 10000 == map && now && now <= task.id)
        things.push_back({id, std::string(wanted["des"].text(verb).substr(verb.size()))});
  return things;
}
const Gathering gathering{wantedOn, [](Session& s, i64 thing) { taskProgress(s, TASK_GATHER, thing); }};
const OnKill kill{[](Session& s, i64 monster) { taskProgress(s, TASK_KILL, monster); }};
const Answer<c2s::task_event> handIn{[](Session& s, const c2s::task_event& m) {
  if (m.task == 1) {
    for (auto* offer : OnDialogAction::inOrder()) offer->act(s);
    return;
  }
  auto& tasks = s.character.part<Tasks>();
  const auto task = getTask(m.task);
  if (m.task != tasks.main.id || !task || tasks.main.state != TASKSTATE_WANCHENG) return;
  tasks.last = task->id;
  goOn(s);
  reward(s, *task);
  tell(s);
}};
}  // namespace

i64 mainTaskOf(Session& session) { return session.character.part<Tasks>().main.id; }
void taskProgress(Session& session, i64 kind, i64 id, i64 num) {
  auto& tasks = session.character.part<Tasks>();
  auto& main = tasks.main;
  if (kind >= TASK_ENHANCE) tasks.used[keyOf(kind, id)] += num;
  const auto req = getTaskReqData(main.id);
  if (main.state != TASKSTATE_ING || req.type != kind) return;
  if (req.id && !(kind == TASK_KILL ? isAlike(req.id, id) : req.id == id)) return;
  main.done = std::min(req.num, reached(session, kind).value_or(main.done + num));
  if (main.done == req.num) main.state = TASKSTATE_WANCHENG;
  tell(session);
}
