/*
 * Derives the skill ids of a job, builds the names and marks of advanced skills, and works out
 * what a skill needs to rise. getSkillState() starts from the known level and practice, then lets
 * one of two helpers add the needs from the row of the next level. The hero's helper looks at
 * practice and meridians, the player's at practice, books and the limit set by the advance.
 */
#include "qngame/growth/LegendSkill/LegendSkillConst.h"

#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/growth/Meridian/messages.h"
#include "qngame/world/Skill/trained.h"

namespace LegendSkillConst {
// For a warrior, whose job index is 1, these are 10001 to 10008.
List getSkillIDs(i64 job) {
  constexpr i64 ofEachJob = 8;
  List skills;
  for (i64 n = 1; n <= ofEachJob; ++n) skills.push_back(jobIndex(job) * 10000 + n);
  return skills;
}
// 60001 is common to all jobs. Any job other than Mage and Taoist gets the last list.
List getGODSkillIDs(i64 job) {
  switch (job) {
    case Mage: return {60001, 21001, 21003};
    case Taoist: return {60001, 31001, 31002};
    default: return {60001, 11002, 11003};
  }
}
List HeroskillIdTab(i64 job) {
  constexpr i64 ofHeroes = 2000;  // 12001 is the first skill of a hero who is a warrior
  List skills;
  for (i64 n = 1; n <= HeroSettings::skills; ++n) skills.push_back(jobIndex(job) * 10000 + ofHeroes + n);
  return skills;
}
std::string_view SKIll_FRONT_ATTR(i64 advance) {
  constexpr std::string_view names[] = {"", "精妙", "绝顶", "通神"};
  // Numbers outside the table are held to its ends, so an advance of 5 gives the name of 3.
  return names[within(advance, 0, std::ssize(names) - 1)];
}
std::string withPrefix(i64 advance, std::string_view name) {
  return advance > 0 ? text("%s之%s", SKIll_FRONT_ATTR(advance), name) : std::string(name);
}
// The skill must have a row in the skill table; magic_advance_result() checks that before it calls
// this.
std::string nameAt(i64 skill, i64 advance) { return withPrefix(advance, getMagicByLv(skill)->name); }
std::string_view nameInLists(i64 skill, i64 level) {
  const auto row = getShownSkill(skill, level);
  const auto triggered = row->trigger_magic_type ? the<SkillController>().getSkillInfo(row->trigger_magic_type) : nullptr;
  return triggered ? getMagicByLv(triggered->magic_type)->name : row->name;
}
// Advance 2 gives skill_jie_2.png. Unlike the prefix, the number isn't held to a highest one.
std::string SKILL_ADVENCE_TAG(i64 advance) { return advance > 0 ? text("skill_jie_%s.png", advance) : ""; }
SkillMark markOfAdvance(i64 advance) { return {SKILL_ADVENCE_TAG(advance), std::string(SKIll_FRONT_ATTR(advance))}; }
ComboWords LEGNED_HJ_DES(i64 job, i64 heroJob) {
  return {text("%s·%s合击", JOB_NAME(job), JOB_NAME(heroJob)), "怒气满时施放，合主角与英雄两人之力"};
}
}  // namespace LegendSkillConst

// The prefix follows the present advance of the skill, whatever level is asked for.
std::string SkillState::name(i64 atLevel) const {
  return LegendSkillConst::withPrefix(the<LegendSkillController>().getAdvenceLevel(id), getShownSkill(id, atLevel)->name);
}
/// Adds what the next level of the hero's skill needs. At the last level, the row of that level counts.
static void addNeedsOfHero(SkillState& state) {
  const auto rows = getHeroSkillData(state.id);
  // Heroes' skills have no advances here, so the limit is simply the last level. Without rows both
  // are 0, and isTop() already holds at level 0.
  state.highest = state.limit = i64(rows.size());
  // With ten rows, level 9 reads row 10, and level 10 reads row 10 again instead of going past the
  // end.
  const auto next = rows[std::min(state.level + 1, state.highest)];
  if (!next) return;
  state.needExp = next->req_exp;
  state.levelCheck = check_level(next->req_level, characterOf(OfHero));
  // A row that names no meridian level asks for 0, which a suit of level 0 meets.
  state.reqMeridians = next->req_meridians_suit_level.value_or(0);
  state.hasMeridians = myself().told<s2c::meridians_suit_info>().level >= state.reqMeridians;
}
static void addNeedsOfPlayer(SkillState& state) {
  const auto rows = getUserSkillData(state.id);
  state.highest = i64(rows.size());
  const auto advance = the<LegendSkillController>().getAdvanceRow(state.id);
  // Stays 0 for a skill without advances. Hence checkSkillCanUp() must deal with the god skills
  // before it compares level and limit.
  state.limit = advance ? advance->level_limit : 0;
  const auto next = rows[std::min(state.level + 1, state.highest)];  // at the last level, the row of that level
  if (!next) return;
  state.needExp = next->exp;
  state.levelCheck = check_level(next->level, characterOf(OfPlayer));
  state.book = next->req_itemtype;
  state.needBooks = next->req_item_num;
}
SkillState getSkillState(i64 skill, bool hero) {
  const auto& service = the<SkillController>();
  const auto known = hero ? service.getHeroSkillInfo(skill) : service.getSkillInfo(skill);
  SkillState state{.id = skill};
  // A skill that isn't known keeps level 0, so the needs added below are those of level 1, for
  // learning it.
  if (known) {
    state.level = known->level;
    state.exp = known->exp;
  }
  if (hero)
    addNeedsOfHero(state);
  else
    addNeedsOfPlayer(state);
  return state;
}
