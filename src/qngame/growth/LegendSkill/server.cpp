/*
 * Answers the client's requests to advance a skill, to learn or raise a god skill and to switch a
 * hero's skill on or off, and lets books teach god skills. Advancing and learning rebuild the
 * steps from the server's own state, so a request merely names its wish, and the skill changes
 * only after payStep has succeeded. Advances are sent as a whole list, on entering and after each
 * advance.
 */
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "localserver/useitem.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/growth/LegendSkill/SkillSteps.h"
#include "qngame/growth/LegendSkill/messages.h"
#include "qngame/world/Skill/trained.h"

namespace {
const Kept<Advances> advances{"Advances"};
const Kept<HeroSettings> heroSettings{"HeroSettings"};
// The two lists run in parallel: the level at an index belongs to the skill at the same index.
void sendAdvances(Session& s) {
  s2c::magic_advance_info m;
  for (auto& [skill, level] : s.character.part<Advances>().levels) {
    m.magic_types.push_back(skill);
    m.levels.push_back(level);
  }
  s.send(m);
}
const OnEnter enter{OnEnter::Features, sendAdvances};
const Answer<c2s::advance_magic> advance{[](Session& s, const c2s::advance_magic& m) {
  const SkillAdvances now({ServerPlayer(s)});
  if (!payStep(s, now.steps, m.magic_type)) return;
  // Raised before sendAdvances, so that the list and the result below both carry the new level.
  const i64 level = ++s.character.part<Advances>().levels[m.magic_type];
  sendAdvances(s);
  s.send(s2c::magic_advance_result{m.magic_type, level});
  raisePractised(s);
  countForTask(s, TASK_SKILL);
}};
const Answer<c2s::learn_magic> learn{[](Session& s, const c2s::learn_magic& m) {
  const auto steps = GodSkills({ServerPlayer(s)}).steps;
  const auto step = std::ranges::find(steps, m.magic_type, &Step::place);
  // The level asked for must be the next one. If a request for level 2 arrives twice, the second
  // is refused, as 2 + 1 is not 2.
  if (step == steps.end() || step->level + 1 != m.level) return s.refuse("无法学习该技能");
  if (payStep(s, *step)) teach(s, m.magic_type, m.level);
}};
/// The books that teach god skills, one for each skill.
const UseUnspentItem books{60090021, 60090027, [](Session& s, const Item& book, i64) {
                             const GodSkills skills({ServerPlayer(s)});
                             const auto isTaughtByBook = [&](const Step& step) {
                               constexpr i64 firstLevel = 1;
                               const bool isCombined = step.place == skills.combo;  // no book teaches the combined skill
                               return !isCombined && getUserSkillData(step.place)[firstLevel]->req_itemtype == book.item_type;
                             };
                             const auto step = std::ranges::find_if(skills.steps, isTaughtByBook);
                             if (step == skills.steps.end()) return s.refuse("职业不符");
                             if (step->level) return s.refuse("已学习该技能");
                             if (payStep(s, *step)) teach(s, step->place, 1);
                           }};
const Answer<c2s::C2S_HERO_SETTING> heroSetting{[](Session& s, const c2s::C2S_HERO_SETTING& m) {
  const i64 skill = m.flag;  // its place in the list
  if (skill < 1 || skill > HeroSettings::skills) return s.refuse("没有这个技能");
  // The set holds the skills that are switched off, hence the negation.
  s.character.part<HeroSettings>().off.set(skill, !m.enable);
  tellHeroGrowth(s);
}};
}  // namespace
