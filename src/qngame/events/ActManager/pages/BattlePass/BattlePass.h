#pragma once
#include "qngame/events/ActManager/Act.h"

/// The ids of the page with the pass and of the page with its tasks, for tables that don't name another one as act_task_id.
constexpr i64 usualPassPage = 12, usualTasksPage = 13;        // in the activity hall
constexpr i64 festivalPassPage = 10, festivalTasksPage = 12;  // at festivals
i64 tasksPageOf(const Act& pass);                             // the id of the page with the tasks of this pass
i64 passPageOf(const Act& tasks);                             // the id of the page with the pass of these tasks

constexpr RequestNumber experienceOfPass{"new_index2", 4};  // buys experience

/// A battle pass has levels, which the player reaches by gaining experience. This is the player's progress.
struct PassProgress {
  struct Level {
    i64 req_exp;
    // prize_: prizes for everybody; cs_prize_: further ones for players who have paid
    List prize_types, prize_nums;
    std::optional<List> cs_prize_types, cs_prize_nums;
  };
  const std::vector<Level>* levels;
  i64 exp, level = 0, rate;  // rate: how much experience a diamond buys, at least 1

  PassProgress(const Act& act, const Value& conf, i64 expKey)
      : levels(&literal<std::vector<Level>>(conf["x_zl_cfg"])),
        exp(act.number(expKey)),
        rate(std::max<i64>(1, conf["x_exp_rate"].number(1))) {
    while (level < std::ssize(*levels) && nth(*levels, level + 1).req_exp <= exp) ++level;
  }
  bool isTop() const { return level == std::ssize(*levels); }
  i64 expOfLevel() const { return level ? nth(*levels, level).req_exp : 0; }  // the experience at which the current level begins
  i64 missing() const { return isTop() ? 0 : nth(*levels, level + 1).req_exp - exp; }
  i64 price() const { return (missing() + rate - 1) / rate; }  // the price of the next level in diamonds
  Can canBuy() const { return isTop() ? "战令已满级" : Can(); }
  bool operator==(const PassProgress&) const = default;
};

/// The prizes of the pass: each level has one for everybody, and one for players who have paid.
struct BattlePass {
  struct Prize : Deal {
    i64 level = 0;
    bool operator==(const Prize&) const = default;
  };
  enum Places { Exp, Unlocked, Free, Paid };
  static constexpr i64 takeAll = 0, paidFrom = 100;  // operations: n takes the free prize of level n, paidFrom + n the paid one
  static constexpr i64 usualPayment = 1001;          // the row of RechargeConfig that unlocks a pass, unless its table names another
  /// What unlocking the pass brings besides experience for the pass. The player gets just this much, whatever their level.
  static constexpr Goods comesAtOnce{TASK_PRIZE_TYPE_EXP, 20000};
  PassProgress pass;
  bool unlocked;
  std::vector<Prize> prizes;  // two for each level: first the free one, then the paid one

  explicit BattlePass(const Act& act);
  const auto& deals() const { return prizes; }
  bool operator==(const BattlePass&) const = default;
};

/// Tasks that bring experience for the pass. Some form chains, where each task is harder than the last; others start again each day.
struct PassTasks {
  struct Task {
    i64 req_value;
    std::optional<i64> req_value1;
    List prize_types, prize_nums;
    std::optional<std::string> sp_text;
  };
  struct Chain {
    i64 req_type, jump_id;
    std::string desc;  // contains %s for the amount that the current step needs
    std::vector<Task> list;
  };
  struct Daily {
    i64 index, req_type, req_value, jump_id;
    std::optional<i64> req_value1;
    std::string desc;
    List prize_types, prize_nums;
  };
  struct Row : Deal {
    i64 have = 0, need = 0, jump_id = 0;
    std::string desc{};
    bool daily = false;
    bool operator==(const Row&) const = default;
  };
  // The number at keys[Days] says which prizes of daily tasks were taken today, that at keys[Steps] + n which ones of chain n.
  enum Places { Exp, Steps, Days };
  static constexpr i64 perChain = 100;  // operation n * perChain + m takes the prize of step m in chain n, lower ones that of a daily task
  static i64 experienceOf(const Act& act, bool isDaily) {  // what a task brings
    if (!isDaily) return 1100;
    return act.festival ? 800 : 600;
  }
  static ModuleType todayOf(const Act& act);  // the module that counts today's progress; act.module counts since the pass began
  PassProgress pass;
  std::vector<Row> rows;

  explicit PassTasks(const Act& act);
  const auto& deals() const { return rows; }
  /// Whether a task's prize can be taken. Once the pass is full, this lights the badge only on the page that comes after a merge.
  bool isRed(const Act& act) const {
    const bool endsWithPass = act.festival || act.id == usualTasksPage;
    return std::ranges::any_of(rows, isReady) && !(endsWithPass && pass.isTop());
  }
  bool operator==(const PassTasks&) const = default;
};
