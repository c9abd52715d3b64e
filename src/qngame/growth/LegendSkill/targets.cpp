/*
 * Works out the progress of three goals: the summed levels of five skills, their summed advances,
 * and the number of god skills known. Each rule picks its skills by the player's job and lets
 * sumOf add up one value for each.
 */
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/world/Skill/trained.h"

/// Goals that count the skills of the player's job.
namespace {
using Who = const PlayerFacts&;
template <class F> i64 sumOf(const List& skills, F value) {
  i64 sum = 0;
  for (i64 skill : skills) sum += value(skill);
  return sum;
}
/// The five skills that count for goals. The skill pages list more.
List baseSkillsOf(i64 job) {
  if (job == Mage) return {20001, 20002, 20004, 20006, 20005};
  if (job == Taoist) return {30001, 30002, 30003, 30004, 30005};
  // Every job other than Mage and Taoist gets this list.
  return {10001, 10002, 10005, 10003, 10006};
}
i64 levels(Who who, i64, i64) {
  return sumOf(baseSkillsOf(who.character(OfPlayer).job), [&](i64 skill) { return who.told<Skills>().levelOf(skill); });
}
i64 advances(Who who, i64, i64) {
  return sumOf(baseSkillsOf(who.character(OfPlayer).job), [&](i64 skill) { return who.told<Advances>().levelOf(skill); });
}
i64 godSkills(Who who, i64, i64) {
  const auto& known = who.told<Skills>().known;
  // Each known skill counts 1 and each unknown one 0, so the sum is a count.
  return sumOf(LegendSkillConst::getGODSkillIDs(who.character(OfPlayer).job), [&](i64 skill) { return i64(known.contains(skill)); });
}
const TargetRule targets[] = {{TARGET_SKILL_LEVELS, levels}, {TARGET_SKILL_ADVANCES, advances}, {TARGET_GOD_SKILLS, godSkills}};
}  // namespace
