#include "qngame/events/ShaChengZhaoLing/Edicts.h"

#include "qngame/growth/Achievement/messages.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/common/Item.h"

namespace {
/// Goals that no TargetType measures. TARGET_HOT_BLOOD_TRINKETS also counts the pieces beside the hat, and TARGET_MEDAL_GRADE a medal that
/// isn't worn.
enum : i64 { HatWorn = -1, MedalWorn = -2 };
struct Measure {
  i64 task, type;  // type: a TargetType, HatWorn or MedalWorn
  i64 link = 0;    // replaces the goal's own link, which leads nowhere; 0: it needn't be replaced
};
constexpr Measure measures[] = {
    {1, TARGET_LEVEL},        {4, TARGET_BASE_EQUIP},        {5, TARGET_HOT_BLOOD_WORN, 18000005},
    {6, TARGET_GUILD_MEMBER}, {8, TARGET_SECOND_DAY_OR_VIP}, {23, TARGET_TURNS},
    {27, HatWorn, 18000013},  {29, MedalWorn, 13000001},     {101, TARGET_PERSONAL_BOSSES},
    {201, TARGET_PURCHASES},  {212, TARGET_TREASURE_HUNTS},
};
/// How the goal is measured. The server counts some tasks by their own number. The type is 0 if the game doesn't have what the goal asks
/// for.
Measure measureOf(const EdictData& goal) {
  if (const auto known = std::ranges::find(measures, goal.task_type, &Measure::task); known != std::end(measures)) return *known;
  constexpr i64 firstCounted = 103;
  return {goal.task_type, goal.task_type >= firstCounted ? goal.task_type : 0};
}
/// Whether the player wears a piece of at least that grade in that place.
bool wears(const PlayerFacts& who, PackageType package, i64 place, i64 grade) {
  const auto& worn = who.package(package);
  const auto piece = worn.find(place);
  return piece != worn.end() && getEquipLevelByItemType(piece->second.item_type) >= grade;
}
i64 doneOf(const PlayerFacts& who, const EdictData& goal, i64 type) {
  constexpr i64 hat = 11, medal = 1;  // places
  if (type == HatWorn) return wears(who, PACKAGE_TYPE_RXSZ, hat, goal.data);
  if (type == MedalWorn) return wears(who, PACKAGE_TYPE_MEDAL, medal, goal.data);
  return within(getTargetTaskPro(who, type, {goal.data}), 0, goal.condition);
}
}  // namespace

Edicts::Edicts(const PlayerFacts& who) {
  const auto& taken = who.numbers(MODULE_TYPE_EDICTS);
  bool isOpen = true;
  for (i64 stage = 1; stage <= stages; ++stage) {
    if (isOpen) open = stage;
    for (auto& row : table<EdictData>().group(stage)) {
      const Measure measure = measureOf(row);
      if (!measure.type) continue;
      const i64 done = doneOf(who, row, measure.type);
      const Claim claim = claimOf(open == stage && done >= row.condition, taken.claimed(stage, row.target));
      nth(goals, stage).push_back({&row, done, claim, measure.link ? measure.link : row.jumplink});
    }
    isOpen = isOpen && std::ranges::all_of(nth(goals, stage), [](auto& goal) { return goal.claim == Claim::Taken; });
  }
}
