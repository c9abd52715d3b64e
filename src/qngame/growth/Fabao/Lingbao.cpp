/*
 * Builds one step for the dharma and one for each artifact in the table, with its present and next
 * attributes and its price. The dharma comes first, and its level is passed to the artifacts
 * because their rows can demand it. The numbers of MODULE_TYPE_LINGBAO are the only progress read
 * here; items and the player's level come in through the demands.
 */
#include "qngame/growth/Fabao/Lingbao.h"

#include "core/data/config.h"
#include "core/data/levels.h"

namespace {
struct ActiveSwordData {
  i64 type, req_item_type, skin_id;
  std::string_view name;
};
struct ArtifactsLevelData {
  i64 type, level, req_fs_lv, req_item_type, req_num, attribute_id;
};
struct CommonDharmaData {
  i64 level, req_user_level, req_data, attribute_id, model_id;
};
Lingbao::Treasure dharma(const Grower& who, i64 level) {
  Lingbao::Treasure step{{.place = LINGBAO_DHARMA, .level = level}, "法身"};
  step.isAwake = level > 0;
  const auto levels = table<CommonDharmaData>();
  const auto now = rowOfLevel(levels, level);
  const auto next = levels.find(level + 1);
  // Without a row for the present level, the look is that of the next one. One of the two rows
  // must therefore exist.
  step.look = (now ? now : next)->model_id;
  if (now) step.attrId = now->attribute_id;
  if (!next) {
    step.ends("已满级");
    return step;
  }
  step.nextAttrId = next->attribute_id;
  step.asksLevel(who, next->req_user_level, "等级不足");
  step.takes(who, Lingbao::arenaPoints, next->req_data, "竞技积分不足，可在王者争霸中获得");
  return step;
}
Lingbao::Treasure artifact(const Grower& who, const ActiveSwordData& row, i64 state, i64 dharmaLevel) {
  // The stored number is one more than the level: 0 is asleep, 1 is awake at level 0, and 3 is
  // level 2.
  const i64 level = std::max<i64>(0, state - 1);
  Lingbao::Treasure step{{.place = row.type, .level = level}, row.name, row.skin_id, state > 0};
  constexpr i64 sharedLevels = 1;  // the type whose rows serve all types without rows of their own
  const auto levels = table<ArtifactsLevelData>();
  // A type for which isLeftOut holds keeps its own group even if that is empty, and the shared
  // rows don't stand in for it.
  const bool hasOwnRows = !levels.group(row.type).empty() || levels.isLeftOut(row.type);
  const auto rows = levels.group(hasOwnRows ? row.type : sharedLevels);
  const auto now = rowOfLevel(rows, level);
  const auto next = rowAfter(rows, level);
  if (now) step.attrId = now->attribute_id;
  if (next && step.isAwake) step.nextAttrId = next->attribute_id;  // waking brings level 0, which gives nothing yet
  if (!step.isAwake) {
    step.takes(who, row.req_item_type, 1, text("缺少%s，每日首个被击败的BOSS会留下一件灵宝", row.name));
  } else if (next) {
    // The material is demanded even if the dharma is too low, so the step carries both obstacles.
    if (dharmaLevel < next->req_fs_lv) step.refuses(text("法身达到%s级后可继续升级", next->req_fs_lv));
    step.takes(who, next->req_item_type, next->req_num, "法宝灵粹不足");
  } else {
    step.ends("已满级");
  }
  return step;
}
}  // namespace

Lingbao::Lingbao(const Grower& who, const Kind&) {
  const auto& numbers = who.player.numbers(MODULE_TYPE_LINGBAO);
  const i64 dharmaLevel = numbers[LINGBAO_DHARMA];
  steps.push_back(dharma(who, dharmaLevel));
  for (auto& row : table<ActiveSwordData>().all()) steps.push_back(artifact(who, row, numbers[row.type], dharmaLevel));
}
// An item that is owned but not yet used counts as found, so the search moves on to the next row
// instead of returning it twice.
i64 nextArtifactFor(const PlayerFacts& who) {
  for (auto& row : table<ActiveSwordData>().all())
    if (!who.numbers(MODULE_TYPE_LINGBAO)[row.type] && !who.owned(row.req_item_type)) return row.req_item_type;
  return 0;
}
