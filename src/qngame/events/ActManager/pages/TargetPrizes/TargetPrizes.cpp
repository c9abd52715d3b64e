#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"

#include "qngame/shared/TargetTask/Targets.h"

TargetPrizes::TargetPrizes(const Act& act) : day(act.day()) {
  const auto& counts = act.player->shared(SystemType(act.keys[Counts]));
  for (auto& group : act.table<Group>("awardConf")) {
    if (group.open_day > day) continue;
    groups.push_back(&group);
    const i64 word = act.keys[Claims] ? act.keys[Claims] : group.index;  // if that key is 0, each group has a number of its own
    for (i64 place = 1; place <= std::ssize(group.target); ++place) {
      const Target& target = nth(group.target, place);
      const i64 counted = group.index * perGroup + place, left = target.limitNum - counts[counted];
      const i64 have = getTargetTaskPro(*act.player, target.req_type, {target.req_value1.value_or(0)});
      const Deal prize = act.prize(group.index * perGroup + target.index, left > 0 && have >= target.req_value,
                                   goodsIn(target.prize_types, target.prize_nums), word, target.index);
      rows.push_back({{prize, have, left}, &target, group.index, counted});
    }
  }
}
