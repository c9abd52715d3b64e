/*
 * Works out the enhancement step of each equipment place from its level and worn item, picks the
 * best place to raise next, and computes the attributes of a level. Costs, rates and attributes
 * come from one table, whose rows are found by band of levels.
 */
#include "qngame/growth/ForgingSystem/Enhancement.h"

#include "core/data/levels.h"

namespace {
struct ItemAdditionData {  // each row is valid for twenty levels
  i64 req_num, rate, base_attr_id, inc_attr_id;
};
struct CfgEtc {
  std::span<const i64> addition_pos_types;
};
constexpr i64 levelsInBand = 20;
// Rounds up: levels 1 to 20 give band 1, level 21 gives band 2, and level 0 gives band 0.
i64 bandOf(i64 level) { return (level + levelsInBand - 1) / levelsInBand; }
}  // namespace

Enhancement::Enhancement(const Grower& who, const Kind& kind) : suit(who, *kind.suit) {
  const auto levels = enhancementOf(who);
  for (i64 place : NORMAL_INDEX_TO_POSITION) {
    const auto worn = who.worn(kind.worn, place);
    const i64 level = levels.at(place);
    Step step{.place = place, .level = level};
    // The next level decides the row, so a place at level 20 already pays by band 2. No row means
    // that the place is at its top.
    const auto next = table<ItemAdditionData>().find(bandOf(level + 1));
    if (!worn) step.refuses("请先穿戴装备");
    if (next)
      step.takes(who, enhancementStone, next->req_num);
    else
      step.ends("已满级");
    steps.push_back({std::move(step), worn ? *worn : Item(), next ? next->rate : 0});
  }
}
// False sorts before true, so the order is: ready, worn, below the top, then the lowest level.
// Among equals the first place wins.
const Enhancement::Part& Enhancement::bestToRaise() const {
  return *std::ranges::min_element(
      steps, {}, [](const Part& part) { return std::tuple(!part.isReady(), !part.item.item_type, part.top, part.level); });
}
Attributes Enhancement::attributesOf(i64 place, i64 level, i64 job) {
  const auto row = rowOfLevel(table<ItemAdditionData>(), bandOf(level));
  if (!row) return {};
  const i64 variant = 10000 * job + 1000 * nth(constants<CfgEtc>().addition_pos_types, place);  // ids differ by job and by kind of place
  const auto ofFirstLevel = getAttributeData(row->base_attr_id + variant, int(job));
  const auto ofEachFurther = getAttributeData(row->inc_attr_id + variant, int(job));
  // Level 45 is in band 3, which starts at (3 - 1) * 20 + 1 = 41, so it gives the base attributes
  // plus 4 times the increment.
  const i64 firstLevel = (bandOf(level) - 1) * levelsInBand + 1;
  const i64 furtherLevels = level - firstLevel;
  return *ofFirstLevel + *ofEachFurther * double(furtherLevels);
}
