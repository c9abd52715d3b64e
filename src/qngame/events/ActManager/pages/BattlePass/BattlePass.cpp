#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"

#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/TargetTask/Targets.h"

BattlePass::BattlePass(const Act& act) : pass(act, *act.conf, act.keys[Exp]), unlocked(act.number(act.keys[Unlocked])) {
  for (i64 level = 1; level <= std::ssize(*pass.levels); ++level) {
    const auto& conf = nth(*pass.levels, level);
    const bool reached = level <= pass.level;
    const auto free = goodsIn(conf.prize_types, conf.prize_nums), paid = goodsIn(conf.cs_prize_types, conf.cs_prize_nums);
    prizes.push_back({act.prize(level, reached, free, act.keys[Free], level), level});
    prizes.push_back({act.prize(paidFrom + level, reached && unlocked, paid, act.keys[Paid], level), level});
  }
}

ModuleType PassTasks::todayOf(const Act& act) { return act.festival ? festivalModule(act.index) : MODULE_TYPE_CSZL_DAILY; }
PassTasks::PassTasks(const Act& act) : pass(act, confOfPage(act["act_task_id"].number(usualPassPage), act.festival), act.keys[Exp]) {
  // word, bit: where the player's numbers note that the prize was taken
  const auto rowOf = [&](const auto& task, ModuleType counted, i64 operation, i64 word, i64 bit) {
    const i64 have = getTargetTaskPro(*act.player, task.req_type, {task.req_value1.value_or(0)}, counted);
    return Row{act.prize(operation, have >= task.req_value, goodsIn(task.prize_types, task.prize_nums), word, bit, counted), have,
               task.req_value};
  };
  i64 place = 0;
  for (auto& chain : act.table<Chain>("x_final_task")) {
    ++place;
    const i64 word = act.keys[Steps] + place;
    i64 step = 1;  // the first one whose prize wasn't taken yet, or else the last one
    while (step < std::ssize(chain.list) && act.player->numbers(act.module).claimed(word, step)) ++step;
    const Task& task = nth(chain.list, step);
    Row next = rowOf(task, act.module, place * perChain + step, word, step);
    next.desc = textOf(chain.desc, task.sp_text.value_or(text("%s", task.req_value)));
    next.jump_id = chain.jump_id;
    rows.push_back(std::move(next));
  }
  for (auto& conf : act.table<Daily>("x_daily_task")) {
    Row daily = rowOf(conf, todayOf(act), conf.index, act.keys[Days], conf.index);
    daily.desc = conf.desc;
    daily.jump_id = conf.jump_id;
    daily.daily = true;
    rows.push_back(std::move(daily));
  }
}
