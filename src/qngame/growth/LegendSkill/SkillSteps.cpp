/*
 * Turns the player's facts and the skill tables into steps, one for each god skill or base skill
 * of the job. A step starts from the present level and gets either the demands of the next one or,
 * at the end of its table, a closing text.
 */
#include "qngame/growth/LegendSkill/SkillSteps.h"

#include "core/data/config.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"

GodSkills::GodSkills(const Grower& who, const Kind&) {
  for (i64 skill : LegendSkillConst::getGODSkillIDs(who.data().job)) {
    Step step{.place = skill, .level = who.player.told<Skills>().levelOf(skill)};
    // Past the last level the lookup gives null, which ends the step.
    if (const auto next = getUserSkillData(skill)[step.level + 1]) {
      step.asksLevel(who, next->level, "角色等级不足");
      step.takes(who, next->req_itemtype, next->req_item_num);
    } else {
      step.ends("该技能已满级");
    }
    steps.push_back(std::move(step));
  }
  const bool hasHero = who.player.character(OfHero).look != 0;
  // `combo` stays 0, and the list has no combined skill.
  if (!hasHero) return;
  combo = comboSkillOf(who.player.character(OfHero).job, who.data().job);
  steps.push_back({.place = combo, .level = who.player.told<Skills>().levelOf(combo)});
  // Ended at every level, so this step never carries a price.
  steps.back().ends("请在转职中提升合击技能");
}
SkillAdvances::SkillAdvances(const Grower& who, const Kind&) {
  for (i64 skill : LegendSkillConst::getSkillIDs(who.data().job)) {
    Advance step{{.place = skill, .level = who.player.told<Advances>().levelOf(skill)}};
    const auto rows = table<MagicAdvance>().group(skill);
    constexpr i64 rowsBefore = 1;  // the first row stands for the time before any advance
    // Four rows mean three advances: at advance 2, nextLevel is 3 and the fourth row is read.
    // Without rows this is -1, so the step ends at once.
    const i64 highest = std::ssize(rows) - rowsBefore;
    const i64 nextLevel = step.level + 1;
    if (nextLevel <= highest) {
      const auto& next = nth(rows, rowsBefore + nextLevel);  // nth() counts from 1
      step.takes(who, next.req_item_type, next.req_num);
      if (!who.player.told<Skills>().levelOf(skill)) { step.refuses("请先学习基础技能"); }
    } else {
      step.ends("已达最大进阶等级");
    }
    steps.push_back(std::move(step));
  }
}
