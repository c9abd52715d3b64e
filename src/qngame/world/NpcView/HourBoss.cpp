#include "qngame/world/NpcView/HourBoss.h"

#include "core/data/config.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The bosses of the first week after a merge.
struct BossTips {
  i64 boss_id, merge_time, merge_day;  // merge_time: the number of the merge
};
i64 bossOfMergedServers(i64 merges, i64 day) {
  constexpr i64 first = 5090001;  // stands in for those that the tables of monsters don't have
  for (auto& row : table<BossTips>().all())
    if (row.merge_time == merges && row.merge_day == day && table<MonsterTypeData>().find(row.boss_id)) return row.boss_id;
  return first;
}
}  // namespace

i64 HourBoss::monster(const PlayerFacts& who) const {
  const i64 merges = who.calendar().mergeCount;
  if (kind == OfMergedServers) return bossOfMergedServers(merges, who.mergeDay());
  // There are three pairs of a lower and a higher boss: one until the first merge, the next until the second one, the last from then on.
  constexpr i64 firstPair = 5080000, eachPair = 10, lastPair = 2;
  const i64 place = kind == OfPurgatory ? 1 : 2;
  return firstPair + eachPair * std::min(merges, lastPair) + place;
}
