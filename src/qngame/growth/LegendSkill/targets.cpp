#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/world/Skill/trained.h"

/// What goals ask of the skills of the player's job.
namespace {
using Who = const PlayerFacts&;
template <class F> i64 sumOf(const List& skills, F value) {
  i64 sum = 0;
  for (i64 skill : skills) sum += value(skill);
  return sum;
}
i64 levels(Who who, i64, i64) {
  return sumOf(LegendSkillConst::getSkillIDs(who.who(false).job), [&](i64 skill) { return who.kept<Skills>().levelOf(skill); });
}
i64 advances(Who who, i64, i64) {
  return sumOf(LegendSkillConst::getSkillIDs(who.who(false).job), [&](i64 skill) { return who.kept<Advances>().levelOf(skill); });
}
i64 godSkills(Who who, i64, i64) {
  const auto& known = who.kept<Skills>().known;
  return sumOf(LegendSkillConst::getGODSkillIDs(who.who(false).job), [&](i64 skill) { return i64(known.contains(skill)); });
}
const TargetRule targets[] = {{TARGET_TASK_31, levels}, {TARGET_TASK_36, advances}, {TARGET_TASK_37, godSkills}};
}  // namespace
