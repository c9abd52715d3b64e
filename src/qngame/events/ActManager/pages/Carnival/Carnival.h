#pragma once
#include "qngame/events/ActManager/Act.h"

/// Chains of goals. Each step of a chain brings a prize and carnival points, and enough points bring further prizes.
struct Carnival {
  struct Step {
    i64 req_value;
    std::string prize_icon;
    List prize_nums;  // its first number says how many stepPrizes the step brings
  };
  struct Chain {
    i64 req_type, jump_id;
    std::string desc;
    std::vector<Step> list;
  };
  struct Reward {
    i64 req_times;
    std::string prize_icon;
    std::vector<Goods> award;
  };
  struct Row : Deal {
    const Chain* chain = nullptr;
    const Step* step = nullptr;
    i64 have = 0;
    bool operator==(const Row&) const = default;
  };
  static constexpr i64 stepPrize = 60035001;        // the item that all steps bring
  enum Places { Points, Claims, Progress, Steps };  // chain n has the numbers at keys[Progress] + n and keys[Steps] + n
  static constexpr i64 operationsOfChains = 100;    // operation 100 + req_type takes a chain's next prize; lower ones take a Reward
  i64 points;
  std::vector<Deal> prizes;
  std::vector<Row> rows;

  explicit Carnival(const Act& act) : points(act.number(act.keys[Points])) {
    for (auto& reward : act.table<Reward>("extra_cfg")) {
      const i64 n = std::ssize(prizes) + 1;
      prizes.push_back(act.prize(n, points >= reward.req_times, reward.award, act.keys[Claims], n));
    }
    for (auto& chain : act.table<Chain>("x_final_task")) rows.push_back(rowOf(act, chain, std::ssize(rows) + 1));
  }
  /// Chain n at its present step; at its last one if all its prizes are taken.
  static Row rowOf(const Act& act, const Chain& chain, i64 n) {
    const i64 taken = act.number(act.keys[Steps] + n);
    const bool isFinished = taken >= std::ssize(chain.list);
    const Step& step = nth(chain.list, isFinished ? std::ssize(chain.list) : taken + 1);
    Row row;
    row.chain = &chain;
    row.step = &step;
    row.have = act.number(act.keys[Progress] + n);
    row.operation = operationsOfChains + chain.req_type;
    row.claim = claimOf(row.have >= step.req_value, isFinished);
    row.goods = {{stepPrize, nth(step.prize_nums, 1)}};
    row.isPrize = true;
    row.key = act.keys[Steps] + n;
    row.value = taken + 1;
    return row;
  }
  std::vector<Deal> deals() const {
    std::vector<Deal> all(prizes);
    all.insert(all.end(), rows.begin(), rows.end());
    return all;
  }
  bool operator==(const Carnival&) const = default;
};
