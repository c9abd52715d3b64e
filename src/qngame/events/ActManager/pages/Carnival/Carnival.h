#pragma once
#include "qngame/events/ActManager/Act.h"

/// Chains of goals. Each step of a chain brings a prize and carnival points, and enough points bring further prizes.
struct Carnival {
  struct Step {
    i64 req_value;
    std::string prize_icon;
    List prize_types, prize_nums;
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
  enum Places { Points, Claims, Progress, Steps };  // chain n has the numbers at keys[Progress] + n and keys[Steps] + n
  static constexpr i64 chainsFrom = 100;            // operation chainsFrom + req_type takes a chain's next prize; lower ones take a Reward
  i64 points;
  std::vector<Deal> prizes;
  std::vector<Row> rows;

  explicit Carnival(const Act& act) : points(act.number(act.keys[Points])) {
    for (auto& reward : act.table<Reward>("extra_cfg")) {
      const i64 n = std::ssize(prizes) + 1;
      prizes.push_back(act.prize(n, points >= reward.req_times, reward.award, act.keys[Claims], n));
    }
    for (auto& chain : act.table<Chain>("x_final_task")) {
      const i64 n = std::ssize(rows) + 1, taken = act.number(act.keys[Steps] + n), have = act.number(act.keys[Progress] + n);
      const bool isFinished = taken >= std::ssize(chain.list);
      const Step& step = isFinished ? chain.list.back() : chain.list[size_t(taken)];
      Row row{{.operation = chainsFrom + chain.req_type,
               .claim = claimOf(have >= step.req_value, isFinished),
               .goods = {{step.prize_types.front(), step.prize_nums.front()}},
               .earned = true,
               .key = act.keys[Steps] + n,
               .value = taken + 1},
              &chain,
              &step,
              have};
      rows.push_back(std::move(row));
    }
  }
  std::vector<Deal> deals() const {
    std::vector<Deal> all(prizes);
    all.insert(all.end(), rows.begin(), rows.end());
    return all;
  }
  bool operator==(const Carnival&) const = default;
};
