/*
 * Gives target tasks 31, 36 and 37 their progress from the player's kept records. Each rule takes
 * the skill list of the player's job and adds up one number per skill, so entries in the records
 * for skills outside that list don't count.
 */
#include "qngame/TargetTask/Targets.h"
#include "qngame/LegendSkill/LegendSkillConst.h"
#include "qngame/Skill/trained.h"

/// What goals ask of the skills of the player's job.
namespace {
using Who = const PlayerFacts&;
template <class F> i64 sumOf(const List& skills, F value) {
  i64 sum = 0;
  for (i64 skill : skills) sum += value(skill);
  return sum;
}
template <class T> T valueOf(const std::map<i64, T>& levels, i64 skill, T unknown) {
  const auto known = levels.find(skill);
  return known == levels.end() ? unknown : known->second;
}
i64 levels(Who who, i64, i64) {
  const auto& known = who.record<Skills>().known;
  // An unknown skill adds 0: levels 3, unknown and 2 make 5.
  return sumOf(LegendSkillConst::getSkillIDs(who.who(false).job), [&](i64 skill) { return valueOf(known, skill, {0}).level; });
}
i64 advances(Who who, i64, i64) {
  const auto& known = who.record<Advances>().levels;
  return sumOf(LegendSkillConst::getSkillIDs(who.who(false).job), [&](i64 skill) { return valueOf<i64>(known, skill, 0); });
}
i64 godSkills(Who who, i64, i64) {
  const auto& known = who.record<Skills>().known;
  // Adds 1 for each god skill present, so the result can't exceed the length of the job's list.
  return sumOf(LegendSkillConst::getGODSkillIDs(who.who(false).job), [&](i64 skill) { return i64(known.contains(skill)); });
}
const TargetRule targets[] = {{TARGET_TASK_31, levels}, {TARGET_TASK_36, advances}, {TARGET_TASK_37, godSkills}};
}  // namespace
