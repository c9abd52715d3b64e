#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for paying enough on several days. Each of a few amounts has its own row of prizes.
struct ConsecutiveRecharge {
  struct Row {
    i64 index, req_total_days;
    std::vector<Goods> award;
  };
  struct GreatPrize {
    static constexpr Also also[] = {{"item_type", "itemtype"}, {"num", "item_num"}};
    std::optional<i64> item_type, num;
  };
  struct Conf {
    std::optional<GreatPrize> sp_award_show;  // the prize that stands out; without an item_type, the last one of the last row
    std::vector<Row> list;
    std::string title_show_s, title_show_n, price_num_pic;
    std::optional<std::string> sp_txt_show;
    std::optional<i64> req_recharge;  // yuan that the player must pay on a day; without it, the server alone knows that
    Goods greatPrize() const {
      if (sp_award_show && sp_award_show->item_type) return {*sp_award_show->item_type, sp_award_show->num.value_or(1)};
      const auto& lastRow = nth(list, std::ssize(list)).award;
      return nth(lastRow, std::ssize(lastRow));
    }
  };
  struct Stage : Deal {
    size_t type = 0;
    i64 days = 0;
    bool operator==(const Stage&) const = default;
  };
  enum Places { Days, Taken };  // the n-th amount has the numbers at keys[Days] + n and keys[Taken] + n
  const std::vector<Conf>* types;
  List daysOf;  // for each amount, the number of days on which it was paid
  i64 paid;     // yuan that the player has paid today
  std::vector<Stage> stages;

  explicit ConsecutiveRecharge(const Act& act) : types(&literal<std::vector<Conf>>(*act.conf)), paid(act.player->paid(DEPOSIT_YUAN_TODAY)) {
    for (size_t type = 0; type < types->size(); ++type) {
      const i64 number = i64(type) + 1;
      const i64 days = act.number(act.keys[Days] + number);
      daysOf.push_back(days);
      for (auto& [index, needs, award] : (*types)[type].list) {
        const i64 operation = index * 10 + number;  // each type and stage has an operation of its own
        stages.push_back({act.prize(operation, days >= needs, award, act.keys[Taken] + number, index), type, needs});
      }
    }
  }
  const auto& deals() const { return stages; }
  bool operator==(const ConsecutiveRecharge&) const = default;
};
