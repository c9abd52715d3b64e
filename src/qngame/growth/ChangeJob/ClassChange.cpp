#include "qngame/growth/ChangeJob/ClassChange.h"

#include "base/texts.h"
#include "core/data/levels.h"
#include "core/ui/format.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"

/// How much of the task is done. parameter: what the table states beside the number to reach, such as the slot of an artifact.
static i64 progressOf(const ClassChange::Task& task, i64 parameter, const Grower& who, const ClassChange::Kind& kind) {
  // Rules for artifacts, and all rules for the hero's tasks, get the number to reach before the parameter.
  const bool isForArtifact = task.type == TARGET_HERO_ARTIFACT_IN_SLOT || task.type == TARGET_ARTIFACT_IN_SLOT;
  const List parameters = isForArtifact || kind.hero ? List{task.need, parameter} : List{parameter};
  return getTargetTaskPro(who.player, task.type, parameters, kind.module);
}
void ClassChange::readTasks(const Grower& who, const Kind& kind, const ClassStage& row) {
  const auto words = split2(row.task_des, ",");
  for (size_t i = 0; i < std::min(row.req_types.size(), row.req_values.size()); ++i) {
    Task task{.index = i64(i) + 1, .type = row.req_types[i], .need = row.req_values[i], .jump = valueAt(row.jump_id, i)};
    task.words = valueAt(words, i);
    task.have = progressOf(task, valueAt(row.req_values1, i), who, kind);
    if (kind.hero) {
      task.noticeKey = row.level * 100 + task.index;
      task.committed = task.isReached();  // the hero's tasks needn't be committed
    } else {
      task.noticeKey = task.index;  // each stage uses these keys again: ChangeJobController clears them when a stage is reached
      task.committed = who.player.numbers(kind.module).claimed(TURNPOST_TASKS, task.index);
    }
    tasks.push_back(std::move(task));
  }
}
void ClassChange::findReward(const Numbers& numbers) {
  const auto rows = table<ClassStage>("HeroTurnPostData");
  const i64 taken = numbers[TURNPOST_AWARDED];
  reward.stage = taken + 1;
  while (reward.stage <= top && !rows.find(reward.stage)->award_item) ++reward.stage;
  const i64 shownStage = reward.stage <= top ? reward.stage : taken;  // once all rewards are claimed, the last one stays in sight
  if (const auto row = rows.find(shownStage)) reward.item = row->award_item;
  if (taken >= top)
    reward.can = "已满级";
  else if (reward.stage > stage)
    reward.can = text("转职%s阶可领取", reward.stage);
}

std::string nameOfClassStage(i64 stage) {
  const std::string roman = changeNumShow(stage);
  return roman.empty() ? numberOfStage(stage) + "阶" : roman;
}
/// Why the player can't reach this stage yet; empty if their level is high enough.
static std::string whyClosed(const TurnPostData& row, const CharacterData& player) {
  if (check_level(row.open_level, player)) return "";
  constexpr i64 turn = 10000;  // from here on, a required level counts turns of reincarnation
  const auto need = row.open_level < turn ? text("%s级", row.open_level) : text("%s转", row.open_level / turn);
  return text("主角%s开启转职%s", need, nameOfClassStage(row.level));
}
ClassChange::ClassChange(const Grower& who, const Kind& kind) {
  const auto& numbers = who.player.numbers(kind.module);
  const auto rows = table<ClassStage>(kind.stages);
  stage = numbers[TURNPOST_STAGE];
  top = std::ssize(rows.all());
  const auto now = rowOfLevel(rows, stage);
  const auto next = rows.find(stage + 1);
  Step step{.place = 1, .level = stage, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
  if (kind.hero) findReward(numbers);
  if (!next) {
    step.ends("已满级");
    steps.push_back(std::move(step));
    return;
  }
  readTasks(who, kind, *next);
  // The player only reads the first refusal. So a closed stage comes first, then the price, then the tasks.
  if (kind.hero) {
    const auto price = table<HeroTurnPostData>().find(stage + 1);
    step.takes(who, price->req_item_type, price->req_item_num);
  } else {
    const auto price = table<TurnPostData>().find(stage + 1);
    locked = whyClosed(*price, who.data());
    if (!locked.empty()) step.refuses(locked);
    step.takes(who, YuanBao, price->req_gold);
  }
  if (std::ranges::any_of(tasks, [](auto& t) { return !t.committed && !t.isReached(); }))
    step.refuses("不满足转职条件");
  else if (std::ranges::any_of(tasks, &Task::isReadyToCommit))
    step.refuses("需要手动点击完成");
  steps.push_back(std::move(step));
}

ComboSkill::ComboSkill(const Grower& who, const Kind&) {
  skill = comboSkillOf(who.player.character(OfHero).job, who.player.character(OfPlayer).job);
  stage = who.player.numbers(MODULE_TYPE_TURNPOST)[TURNPOST_STAGE];
  Step step{.place = 1, .level = who.player.told<Skills>().levelOf(skill)};
  const i64 next = step.level + 1;
  if (next <= ChangeJobConst::comboLevels) {
    neededStage = ChangeJobConst::x_hj_magic_req_zzlv(next);
    if (!who.player.character(OfHero).look) step.refuses("尚未拥有英雄");
    if (stage < neededStage) step.refuses("转职等级不足");
    step.takes(who, YuanBao, ChangeJobConst::x_hj_magic_req_gold(next));
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
}
