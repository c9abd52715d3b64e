#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"

#include "qngame/shared/TargetTask/Targets.h"

/// All groups, in the order in which they open.
const std::vector<TargetPrizes::Group>& TargetPrizes::groupsOf(const Act& act) {
  struct Known : std::map<const Value*, std::vector<Group>> {};
  auto& groups = derived<Known>()[act.conf];
  if (!groups.empty()) return groups;
  auto read = act.table<Group>("awardConf");
  for (size_t i = 0; i < read.size(); ++i) read[i].index = read[i].index.value_or(i64(i) + 1);
  std::ranges::stable_sort(read, {}, [](auto& group) { return std::pair(group.open_day, *group.index); });
  return groups = std::move(read);
}
TargetPrizes::TargetPrizes(const Act& act) : day(act.day()) {
  const auto& takenByAll = act.player->shared(SystemType(act.keys[Counts]));  // how often all players together have taken each prize
  for (auto& group : groupsOf(act)) {
    if (group.open_day > day) continue;
    groups.push_back(&group);
    // The key of the number whose bits say which prizes this player has taken. If the act names none, each group has a number of its own.
    const i64 claimsKey = act.keys[Claims] ? act.keys[Claims] : *group.index;
    for (i64 place = 1; place <= std::ssize(group.target); ++place) {
      const Target& target = nth(group.target, place);
      // takenByAll has a prize under the goal's place in the table, but the client asks for the prize by the goal's index.
      const i64 countKey = *group.index * perGroup + place;
      const i64 operation = *group.index * perGroup + target.index;
      const i64 left = target.limitNum - takenByAll[countKey];
      const i64 have = getTargetTaskPro(*act.player, target.req_type, {target.req_value1.value_or(0)});
      const bool reached = left > 0 && have >= target.req_value;
      const Deal prize = act.prize(operation, reached, goodsIn(target.prize_types, target.prize_nums), claimsKey, target.index);
      rows.push_back({{prize, have, left}, &target, *group.index, countKey});
    }
  }
}
