/*
 * Keeps a character's skill levels, shortcut bar and switched-off skills, all in one part of the
 * character. Entering fills a record without levels from the job's skills, then sends skills and
 * bar. A change to the bar is answered with the whole bar, while a switched-off skill is just
 * stored and told at the next entry.
 */
#include "core/data/config.h"
#include "localserver/gameserver.h"
#include "qngame/Skill/SkillController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/GameConsts.h"

namespace {
struct Skills {
  std::map<i64, i64> levels;
  std::map<i64, std::pair<i64, i64>> bar;  // type and id by slot
  List off;
};
void tellBar(Session& s) {
  s2c::short_cuts m;
  for (auto& [slot, entry] : s.character.part<Skills>().bar)
    m.slots.push_back(slot), m.types.push_back(entry.first), m.ids.push_back(entry.second);
  s.send(m);
}
/// The first skills of the character's job, on the bar in their order.
Skills learned(i64 job) {
  // Index 2 and n = 3 make skill 20003. A number without rows in the table is passed over, and its
  // slot stays empty.
  Skills skills;
  for (i64 n = 1; n <= 6; ++n)
    if (const i64 skill = jobIndex(job) * 10000 + n; !table<MagicTypeData>().group(skill).empty())
      skills.levels[skill] = 1, skills.bar[n] = {SKILL_BOX, skill};
  return skills;
}
const OnEnter enter{110, [](Session& s) {
                      auto& skills = s.character.part<Skills>();
                      if (skills.levels.empty()) skills = learned(s.character.job);
                      s2c::skill_info m{false, {}, {}, {}, skills.off};
                      for (auto& [skill, level] : skills.levels)
                        m.magic_types.push_back(skill), m.levels.push_back(level), m.exps.push_back(0);
                      s.send(m);
                      tellBar(s);
                    }};
const Answer<c2s::set_short_cut> set{[](Session& s, const c2s::set_short_cut& m) {
  s.character.part<Skills>().bar[m.slot] = {m.type, m.what};
  tellBar(s);
}};
const Answer<c2s::reset_short_cuts> reset{[](Session& s, const c2s::reset_short_cuts&) {
  s.character.part<Skills>().bar = learned(s.character.job).bar;
  tellBar(s);
}};
const Answer<c2s::set_skill_status> status{[](Session& s, const c2s::set_skill_status& m) {
  auto& off = s.character.part<Skills>().off;
  // Erased in both cases, so that switching off twice doesn't list the skill twice.
  std::erase(off, m.magic_type);
  if (!m.on) off.push_back(m.magic_type);
}};
}  // namespace
