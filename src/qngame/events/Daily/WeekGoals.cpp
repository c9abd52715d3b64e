/*
 * Works out how far a player has come this week, from counts that run since the first day and a
 * few kept numbers. The constructor builds a fresh snapshot, from which the page draws and the
 * server decides whether a prize may be taken, so both follow the same rules. Goals come before
 * chests, since the stages taken add up to the points that open these.
 */
#include "qngame/events/Daily/WeekGoals.h"

#include "core/data/time.h"
#include "qngame/shared/TargetTask/Targets.h"

namespace {
struct Count {
  i64 goal, type;  // type: a TargetType
};
/// What counts for which goal. Goals of other ids ask for what the game doesn't have, such as robbing carts.
constexpr Count counts[] = {{1, TARGET_LOGIN_DAYS},       {2, TARGET_HIGH_DROPS},     {5, TARGET_TREASURE_HUNTS},
                            {10, TARGET_EXPERIENCE_RUNS}, {12, TARGET_TEMPLE_BOSSES}, {13, TARGET_PAYMENT_DAYS},
                            {24, TARGET_TRAINING_SPENT},  {32, TARGET_SIEGES},        {34, TARGET_SIEGES_WON}};
}  // namespace

// Skips goals without rows in the table, so the constructor can rely on a first and a last stage.
List WeekGoals::counted() {
  List ids;
  for (auto& count : counts)
    if (!table<LivenessWeekData>().group(count.goal).empty()) ids.push_back(count.goal);
  return ids;
}
i64 WeekGoals::countOf(const PlayerFacts& who, i64 goal) {
  return getTargetTaskPro(who, std::ranges::find(counts, goal, &Count::goal)->type);
}
// A Wednesday is weekday 3, so two days are taken off; a Sunday is 7 and still belongs to the
// Monday before.
i64 WeekGoals::mondayOf(double moment) { return Time::yyyymmdd(moment - double(Time::day * (Time::getweekday(moment) - 1))); }

WeekGoals::WeekGoals(const PlayerFacts& who) {
  const auto& numbers = who.numbers(MODULE_TYPE_WEEK_GOALS);
  const bool hasBegun = numbers[WEEK_MONDAY] == mondayOf(who.now());  // the server begins each week a moment after midnight
  for (i64 id : counted()) {
    const auto stages = table<LivenessWeekData>().group(id);
    const i64 taken = within(hasBegun ? numbers[WEEK_STAGES + id] : 0, 0, std::ssize(stages));
    for (auto& stage : stages.first(size_t(taken))) points += stage.prize_active;
    const bool isOver = taken == std::ssize(stages);
    Goal goal{.first = &stages.front(), .stage = isOver ? &stages.back() : &stages[size_t(taken)]};
    // Each stage counts from the week's start, not from the stage before: six runs fill a stage of
    // 3 and then one of 5. The upper limit lets the next line compare for equality.
    goal.done = hasBegun ? within(countOf(who, id) - numbers[WEEK_COUNTS + id], 0, goal.stage->condition) : 0;
    goal.claim = claimOf(goal.done == goal.stage->condition, isOver);
    goals.push_back(goal);
  }
  for (auto& row : table<LivenessPrizeData>().all())
    chests.push_back({&row, claimOf(points >= row.req_active, hasBegun && numbers.claimed(WEEK_CHESTS, row.id))});
}
bool WeekGoals::hasPrize() const {
  return std::ranges::count(goals, Claim::Ready, &Goal::claim) || std::ranges::count(chests, Claim::Ready, &Chest::claim);
}
