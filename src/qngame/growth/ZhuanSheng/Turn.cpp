/*
 * Builds the one step towards the next turn from the table's row for turns + 1; if that row
 * doesn't exist, the step is marked as the top.
 */
#include "qngame/growth/ZhuanSheng/Turn.h"

#include "core/data/config.h"

namespace {
struct MetempsychosisData {
  i64 req_level, req_user_combat, req_hero_combat, spend_money;
};
}  // namespace

Turn::Turn(const Grower& who, const Kind&) {
  constexpr i64 perTurn = 10000;  // a required level is one number: turns * 10000 + level
  const i64 turns = who.data().metemLevel;
  const auto next = table<MetempsychosisData>().find(turns + 1);
  Step step{.place = 1, .level = turns};
  if (next) {
    // After 2 turns, a row with level 80 asks for 2 * 10000 + 80 = 20080.
    step.asksLevel(who, turns * perTurn + next->req_level, "等级不足");
    step.asksPower(who, who.hero ? next->req_hero_combat : next->req_user_combat, "战力不足");
    step.takes(who, GoldCoin, next->spend_money);
  } else {
    step.ends("已达最高转生");
  }
  steps.push_back(std::move(step));
}
