#include "qngame/world/Skill/SkillController.h"

#include "base/log.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"

static const Controller<SkillController> controller{9};

i64 getTheLegendSkillId() { return comboSkillOf(the<MainHeroData>().job, the<MainPlayData>().job); }
bool KnownSkill::getIsCd() const { return readyAt > gameTime(); }

SkillController::SkillController() {
  receive<&SkillController::skill_info, &SkillController::skill_update, &SkillController::short_cuts>();
}
void SkillController::userInfoReset() {
  skills.clear();
  heroSkills.clear();
  off.clear();
  bar.clear();
  publicReady = 0;
}

/// Whether the client's tables have this skill: a newer server may send others.
static bool isInTables(i64 magic_type) {
  const bool isKnown = !table<MagicTypeData>().group(magic_type).empty();
  if (!isKnown) log_error(text("MagicTypeData has no skill %s", magic_type));
  return isKnown;
}

void SkillController::announce(bool hero, i64 magic_type) {
  if (!hero) {
    ::Skills levels;
    for (auto& [type, skill] : skills) levels.known[type] = {skill.level, skill.exp};
    the<FactsController>().keep(levels);
  }
  dispatch(Event::SkillInfoChange{magic_type});
  if (!hero) dispatch(Event::MainPlayerSkillUpdate{magic_type});
}
void SkillController::skill_info(const s2c::skill_info& m) {
  const Skills& before = of(m.hero);
  Skills fresh;
  for (size_t i = 0; i < std::min(m.magic_types.size(), m.levels.size()); ++i) {
    const i64 type = m.magic_types[i];
    if (!isInTables(type)) continue;
    const auto same = before.find(type);
    const double readyAt = same == before.end() ? 0 : same->second.readyAt;  // a skill that was cast goes on resting
    fresh[type] = {type, m.levels[i], valueAt(m.exps, i), readyAt};
  }
  of(m.hero) = std::move(fresh);
  if (!m.hero) off = m.off;  // the skills that auto-battle may not cast
  constexpr i64 anySkill = 0;
  announce(m.hero, anySkill);
}
void SkillController::skill_update(const s2c::skill_update& m) {
  if (m.level <= 0) {
    of(m.hero).erase(m.magic_type);
  } else if (isInTables(m.magic_type)) {
    auto& skill = of(m.hero)[m.magic_type];
    skill = {m.magic_type, m.level, m.exp, skill.readyAt};
  }
  announce(m.hero, m.magic_type);
}
void SkillController::short_cuts(const s2c::short_cuts& m) {
  const auto old = std::exchange(bar, {});
  for (size_t i = 0; i < std::min({m.slots.size(), m.types.size(), m.ids.size()}); ++i) {
    const bool isSkill = m.types[i] == SKILL_BOX;                           // otherwise the slot holds an item, or nothing
    const bool canBeUsed = isSkill ? isInTables(m.ids[i]) : m.ids[i] != 0;  // a newer server may have skills that this client doesn't know
    if (canBeUsed) bar[m.slots[i]] = {m.types[i], m.ids[i]};
  }
  for (auto& [slot, thing] : old)
    if (!bar.contains(slot)) dispatch(Event::ShortCutsInfo{slot, thing.type, 0});
  const auto all = bar;  // a copy, since listeners may change the bar
  for (auto& [slot, thing] : all) dispatch(Event::ShortCutsInfo{slot, thing.type, thing.id});
}

static Found<KnownSkill> find(const std::map<i64, KnownSkill>& skills, i64 magic_type) {
  const auto s = skills.find(magic_type);
  return s == skills.end() ? nullptr : &s->second;
}
Found<KnownSkill> SkillController::getSkillInfo(i64 magic_type) const { return find(skills, magic_type); }
Found<KnownSkill> SkillController::getHeroSkillInfo(i64 magic_type) const { return find(heroSkills, magic_type); }
void SkillController::setCd(i64 magic_type, double seconds, double secondsForAll) {
  if (const auto s = skills.find(magic_type); s != skills.end()) s->second.readyAt = gameTime() + seconds;
  publicReady = std::max(publicReady, gameTime() + secondsForAll);
}
bool SkillController::isPublicCd() const { return publicReady > gameTime(); }

bool SkillController::isStatus(i64 magic_type) const { return std::ranges::find(off, magic_type) == off.end(); }
void SkillController::setStatus(i64 magic_type, bool on) {
  std::erase(off, magic_type);
  if (!on) off.push_back(magic_type);
  send<c2s::set_skill_status>(magic_type, on);
}
/// The skills that can stand on the bar: all except the combined one, which is cast when the anger is full.
List SkillController::getSetSkillList() const {
  List active;
  for (auto& [type, skill] : skills)
    if (type != getTheLegendSkillId()) active.push_back(type);
  return active;
}
/// The slot of the bar that holds the skill; nothing if none does.
std::optional<i64> SkillController::getHaveSetSkill(i64 magic_type) const {
  for (auto& [slot, set] : bar)
    if (set.type == SKILL_BOX && set.id == magic_type) return slot;
  return {};
}
void SkillController::setOneShortCustSkill(i64 slot, SlotKind type, i64 id) { send<c2s::set_short_cut>(slot, i64(type), id); }
void SkillController::resetShortCustSkill() { send<c2s::reset_short_cuts>(); }
