/*
 * Builds the single step from the character's realm level to the next: its attributes before and
 * after, its item and the power it needs, or its end when the table has no next level.
 */
#include "qngame/growth/JingJie/Breakthrough.h"

#include "core/data/levels.h"

Breakthrough::Breakthrough(const Grower& who, const Kind& kind) {
  const auto& character = who.data();
  const i64 ofJob = 10000 * character.job;  // each job has attributes of its own
  // An attribute_id of 5 becomes 20005 for job 2. A missing row or an id of 0 gives 0, without the
  // job's part.
  const auto attrIdOf = [&](Found<JingjieData> row) { return row && row->attribute_id ? row->attribute_id + ofJob : 0; };
  const i64 level = character.jingJieLevel;
  const auto next = table<JingjieData>().find(level + 1);
  Step step{.place = 1, .level = level, .attrId = attrIdOf(rowOfLevel(table<JingjieData>(), level)), .nextAttrId = attrIdOf(next)};
  if (next) {
    step.takes(who, next->req_item_type, next->req_item_num);
    step.asksPower(who, (*next).*kind.required, "不满足破境条件");
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
}
