/*
 * Keeps the client's record of skill advances and works out which skills can be raised, for the
 * player and for the hero, to light four red dots. A magic_advance_info is merged into the kept
 * Advances record, and then the goal, the listeners and the dots are refreshed from it. A
 * magic_advance_result only shows the success and refreshes the shortcut; it leaves the record
 * alone. The checks behind the dots read levels, experience and bag counts and change nothing. The
 * rules at the top give target tasks their progress, summed over the skills of the player's job.
 */
#include "qngame/LegendSkill/LegendSkillController.h"

#include "core/data/config.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/Skill/trained.h"
#include "qngame/TargetTask/Targets.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/tips/changeTipController.h"

static const Module<LegendSkillController> module{122};

namespace {
template <class F> i64 sumOf(const List& skills, F value) {
  i64 sum = 0;
  for (i64 skill : skills) sum += value(skill);
  return sum;
}
// A skill missing from the map yields the fallback, and unlike operator[] the lookup adds no
// entry.
template <class T> T valueOf(const std::map<i64, T>& levels, i64 skill, T unknown = {}) {
  const auto known = levels.find(skill);
  return known == levels.end() ? unknown : known->second;
}
using Who = const PlayerFacts&;
const TargetRule targets[] = {
    {TARGET_TASK_31,
     [](Who who, i64, i64) {
       const auto& known = who.record<Skills>().known;
       return sumOf(LegendSkillConst::getSkillIDs(who.who(false).job), [&](i64 skill) { return valueOf(known, skill, {0}).level; });
     }},
    {TARGET_TASK_36,
     [](Who who, i64, i64) {
       const auto& levels = who.record<Advances>().levels;
       return sumOf(LegendSkillConst::getSkillIDs(who.who(false).job), [&](i64 skill) { return valueOf(levels, skill); });
     }},
    {TARGET_TASK_37,
     [](Who who, i64, i64) {
       const auto& known = who.record<Skills>().known;
       // Counts skills, not levels: each god skill found in the record adds 1, whatever its level.
       return sumOf(LegendSkillConst::getGODSkillIDs(who.who(false).job), [&](i64 skill) { return i64(known.contains(skill)); });
     }},
};
}  // namespace

LegendSkillController::LegendSkillController() {
  using C = LegendSkillController;
  receive<&C::magic_advance_info, &C::magic_advance_result>();
  listen<&C::onFacts, &C::onSkill>();
  redDots<&C::check_skill_red, &C::check_godskill_red, &C::check_skill_advence_red, &C::CheckHeroSkillRed>(this);
}

i64 LegendSkillController::getAdvenceLevel(i64 skill) const { return valueOf(myself().record<Advances>().levels, skill); }
std::span<const MagicAdvance> LegendSkillController::getMagicAdvenceConf(i64 skill) const { return table<MagicAdvance>().group(skill); }
// The index is capped at the last row: with 5 rows and level 4, one ahead would be index 5 and
// gives 4. A result therefore doesn't prove that a further level exists, which callers must check
// themselves. Null means that the skill has no rows.
const MagicAdvance* LegendSkillController::getAdvanceRow(i64 skill, i64 ahead) const {
  const auto rows = getMagicAdvenceConf(skill);
  return rows.empty() ? nullptr : &rows[size_t(std::min(std::ssize(rows) - 1, getAdvenceLevel(skill) + ahead))];
}

// Books are required of both sorts of skill, and for a god skill they are the last condition. The
// others must also be below their limit and have the experience.
bool LegendSkillController::checkSkillCanUp(i64 skill) const {
  const auto state = getSkillState(skill, false);
  if (state.isTop() || !state.need || the<BagController>().getItemCount(state.book) < state.books) return false;
  const List gods = LegendSkillConst::getGODSkillIDs(the<MainPlayData>().job);
  if (std::ranges::find(gods, skill) != gods.end()) return true;
  // At level 0 the books are enough; from level 1 on, 80 of 100 experience is refused.
  return state.level < state.limit && (!state.level || state.exp >= state.needExp);
}
bool LegendSkillController::IsCanAdcenceOne(i64 skill) const {
  // Levels count from 0 as row indexes, so with 5 rows level 4 is the top. A skill without rows
  // stops here too, which keeps the pointer below from being null.
  if (getAdvenceLevel(skill) + 1 >= std::ssize(getMagicAdvenceConf(skill))) return false;
  const auto* next = getAdvanceRow(skill, 1);
  return the<BagController>().getItemCount(next->req_item_type) >= next->req_num;
}
// Looks at experience alone, without books, and asks for it at level 0 as well.
bool LegendSkillController::checkIsCanUpHeroSkill(i64 skill) const {
  const auto state = getSkillState(skill, true);
  return skill && !state.isTop() && state.need && state.exp >= state.needExp;
}
void LegendSkillController::send_advance_magic(i64 skill) { send<c2s::advance_magic>(skill); }

void LegendSkillController::onSkill(const Event::SkillInfoChange&) {
  // TARGET_TASK_36 is left out because it sums advances, which magic_advance_info refreshes.
  for (i64 goal : {TARGET_TASK_31, TARGET_TASK_37}) ask(Ask::updateTargetTaskInfo{goal});
  judge();
}
void LegendSkillController::judgeAll() {
  const i64 job = the<MainPlayData>().job;
  const List base = LegendSkillConst::getSkillIDs(job), gods = LegendSkillConst::getGODSkillIDs(job);
  const auto canUp = [this](i64 skill) { return checkSkillCanUp(skill); };
  red.skill = std::ranges::any_of(base, canUp);
  red.god = std::ranges::any_of(gods, canUp);
  red.advance = std::ranges::any_of(base, [this](i64 skill) { return IsCanAdcenceOne(skill); });
  setHeroSkillRed();
}
void LegendSkillController::setHeroSkillRed() {
  const auto& hero = the<MainHeroData>();
  // Without a hero this clears the dot instead of leaving its last state.
  red.hero = hero.exists() &&
             std::ranges::any_of(LegendSkillConst::HeroskillIdTab(hero.job), [this](i64 skill) { return checkIsCanUpHeroSkill(skill); });
}

void LegendSkillController::magic_advance_info(const s2c::magic_advance_info& m) {
  auto advances = myself().record<Advances>();
  // Written into a copy of the record, so skills the message doesn't name keep their level.
  for (size_t i = 0; i < m.magic_types.size(); ++i) advances.levels[m.magic_types[i]] = valueAt(m.levels, i);
  // Has to come before the lines below: the goal's rule and the advance check read the kept
  // record, not this copy.
  the<FactsController>().keep(advances);
  ask(Ask::updateTargetTaskInfo{TARGET_TASK_36});
  dispatch(Event::AdvanceLevels{});
  judge();
}
void LegendSkillController::magic_advance_result(const s2c::magic_advance_result& m) {
  if (table<MagicTypeData>().group(m.magic_type).empty()) return;
  the<ViewManager>().close("LegendSkillBaseView");
  the<changeTipController>().showTipView({.kind = ChangeTip::Skill, .btnTxt = "设 置", .callFunc = [] {}, .skill_id = m.magic_type});
  dispatch(Event::TIP_NOVIECE{TIP_TYPE_SKILL_UPJIE});
  // Only a skill that already lies in a slot is announced again, for that same slot.
  if (const auto slot = the<SkillController>().getHaveSetSkill(m.magic_type))
    dispatch(Event::ShortCutsInfo{*slot, SKILL_BOX, m.magic_type});
}
