#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"

#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/TargetTask/Targets.h"

i64 tasksPageOf(const Act& pass) { return pass["act_task_id"].number(pass.festival ? festivalTasksPage : usualTasksPage); }
i64 passPageOf(const Act& tasks) { return tasks["act_task_id"].number(tasks.festival ? festivalPassPage : usualPassPage); }

BattlePass::BattlePass(const Act& act) : pass(act, *act.conf, act.keys[Exp]), unlocked(act.number(act.keys[Unlocked])) {
  for (i64 level = 1; level <= std::ssize(*pass.levels); ++level) {
    const auto& conf = nth(*pass.levels, level);
    const bool reached = level <= pass.level;
    const auto free = goodsIn(conf.prize_types, conf.prize_nums);
    const auto paid = goodsIn(conf.cs_prize_types.value_or(List()), conf.cs_prize_nums.value_or(List()));
    const i64 takeFree = level;
    const i64 takePaid = paidFrom + level;
    const i64 flag = level;
    prizes.push_back({act.prize(takeFree, reached, free, act.keys[Free], flag), level});
    prizes.push_back({act.prize(takePaid, reached && unlocked, paid, act.keys[Paid], flag), level});
  }
  for (auto& prize : prizes)
    if (prize.goods.empty()) prize.claim = Claim::Taken;  // some levels have no paid prize
}

ModuleType PassTasks::todayOf(const Act& act) {
  if (!act.festival) return MODULE_TYPE_CSZL_DAILY;
  const Value& named = act["module_keys"][2];  // the first one is act.module
  return named ? ModuleType(named.number()) : festivalModule(act.index);
}
/// The first step whose prize the player hasn't taken yet, or else the last one.
/// takenKey: the key of the number whose bits say which prizes of the chain have been taken.
static i64 currentStep(const Act& act, const PassTasks::Chain& chain, i64 takenKey) {
  i64 step = 1;
  while (step < std::ssize(chain.list) && act.player->numbers(act.module).claimed(takenKey, step)) ++step;
  return step;
}
/// The table with the levels of the pass and the price of its experience: that of the pass itself or, if it lists no levels, that of the
/// tasks.
static const Value& confOfPass(const Act& tasks) {
  const Value& ofPass = confOfPage(passPageOf(tasks), tasks.festival);
  return ofPass["x_zl_cfg"] ? ofPass : *tasks.conf;
}
PassTasks::PassTasks(const Act& act) : pass(act, confOfPass(act), act.keys[Exp]) {
  struct Taking {
    i64 operation;  // takes the prize
    i64 takenKey;   // the key of the number whose bits say which prizes were taken
    i64 bit;        // the prize's own bit in that number
  };
  const auto rowOf = [&](const auto& task, i64 type, ModuleType counted, const Taking& taking) {
    const i64 have = getTargetTaskPro(*act.player, type, {task.req_value1.value_or(0)}, counted);
    const bool isDone = have >= task.req_value;
    const auto prize = goodsIn(task.prize_types, task.prize_nums);
    return Row{act.prize(taking.operation, isDone, prize, taking.takenKey, taking.bit, counted), have, task.req_value};
  };
  i64 place = 0;
  for (auto& chain : literal<std::vector<Chain>>(act["x_final_task"])) {
    ++place;
    const i64 takenKey = act.keys[Steps] + place;
    const i64 step = currentStep(act, chain, takenKey);
    const Task& task = nth(chain.list, step);
    Row next = rowOf(task, chain.req_type, act.module, {.operation = place * perChain + step, .takenKey = takenKey, .bit = step});
    next.desc = textOf(chain.desc, task.sp_text.value_or(text("%s", task.req_value)));
    next.jump_id = chain.jump_id;
    rows.push_back(std::move(next));
  }
  i64 dailyPlace = 0;
  for (auto& conf : literal<std::vector<Daily>>(act["x_daily_task"])) {
    Row daily = rowOf(conf, conf.req_type, todayOf(act), {.operation = conf.index, .takenKey = act.keys[Days], .bit = ++dailyPlace});
    daily.desc = conf.desc;
    daily.jump_id = conf.jump_id;
    daily.daily = true;
    rows.push_back(std::move(daily));
  }
}
