#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"

#include "qngame/shared/TargetTask/Targets.h"

/// All groups. Those of 全民挑战 stand in the order in which they open, those of 助力目标 in the order of the table.
const std::vector<TargetPrizes::Group>& TargetPrizes::groupsOf(const Act& act) {
  struct Known : std::map<const Value*, std::vector<Group>> {};
  auto& groups = derived<Known>()[act.conf];
  if (!groups.empty()) return groups;
  auto read = act.table<Group>("awardConf");
  for (size_t i = 0; i < read.size(); ++i)
    if (!isChallenge(act) || !read[i].index) read[i].index = i64(i) + 1;
  if (isChallenge(act)) std::ranges::stable_sort(read, {}, [](auto& group) { return std::pair(group.open_day, *group.index); });
  return groups = std::move(read);
}

/// The numbers that stand for the prize of a goal.
struct Naming {
  i64 operation;  // in the request for the prize
  i64 bit;        // in the number that says which prizes the player has taken
};
/// place: the goal's place in the table's list, from 1
static Naming namingOf(const Act& act, const TargetPrizes::Group& group, i64 place) {
  const i64 index = nth(group.target, place).index;
  if (TargetPrizes::isChallenge(act)) return {.operation = *group.index * TargetPrizes::perGroup + index, .bit = place};
  return {.operation = index, .bit = index};  // all groups of 助力目标 share one number for these bits, so each goal has another index
}
/// Today, as the group counts its days.
static i64 dayOf(const Act& act, const TargetPrizes::Group& group) { return act.dayOfServer(group.hfCnt.value_or(0) > 0); }
TargetPrizes::TargetPrizes(const Act& act) {
  const auto& all = groupsOf(act);
  for (auto& group : all)
    if (group.open_day <= dayOf(act, group)) add(act, group);
  if (!groups.empty() || all.empty()) return;
  add(act, all.front());  // before the first group begins, players see its goals, but can't take its prizes
  for (auto& row : rows)
    if (isReady(row)) row.claim = Claim::Locked;
}
void TargetPrizes::add(const Act& act, const Group& group) {
  groups.push_back(&group);
  for (i64 place = 1; place <= std::ssize(group.target); ++place) rows.push_back(rowOf(act, group, place));
}
TargetPrizes::Row TargetPrizes::rowOf(const Act& act, const Group& group, i64 place) {
  const Target& target = nth(group.target, place);
  const i64 have = getTargetTaskPro(*act.player, target.req_type, {target.req_value1.value_or(0)});
  const i64 counted = *group.index * perGroup + place;
  const i64 takenByAll = act.player->shared(SystemType(act.keys[Counts]))[counted];
  const i64 left = std::max<i64>(0, target.limitNum - takenByAll);
  const bool canBeTaken = left > 0 && have >= target.req_value;
  // The key of the number whose bits say which prizes this player has taken. If the act names none, each group has a number of its own.
  const i64 claimsKey = act.keys[Claims] ? act.keys[Claims] : *group.index;
  const Naming names = namingOf(act, group, place);
  Deal prize = act.prize(names.operation, canBeTaken, goodsIn(target.prize_types, target.prize_nums), claimsKey, names.bit);
  return {{std::move(prize), have, left}, &target, *group.index, counted, dayOf(act, group)};
}
