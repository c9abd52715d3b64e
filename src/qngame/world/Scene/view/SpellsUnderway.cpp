/*
 * Keeps a short list of spells in flight or still glowing, and draws them until their time is up.
 * A cast event adds one or more entries, each scene frame ages and drops them, and draw() paints
 * those left. The same list tells how long a blow takes to land, from which onKilled() works out
 * when a killed monster has fallen.
 */
#include "qngame/world/Scene/view/SpellsUnderway.h"

#include "qngame/shared/character/FactsController.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"

static const Service<SpellsUnderway> service{Life::Game, 149};

SpellsUnderway::SpellsUnderway() {
  using Me = SpellsUnderway;
  listen<&Me::onMap, &Me::onFrame, &Me::onCast, &Me::onKilled>();
}
void SpellsUnderway::add(Cast cast) {
  constexpr size_t most = 80;
  // New casts go to the back, so the front one is the oldest and makes room.
  if (casts.size() >= most) casts.erase(casts.begin());
  casts.push_back(cast);
}
void SpellsUnderway::onFrame(const Event::SceneFrame& e) {
  for (auto& c : casts) c.age += e.delta;
  std::erase_if(casts, [](auto& c) { return c.age > endsAfter(c.spell); });
  // When the wearer is no longer found, the spell stays at its last place.
  for (auto& c : casts)  // spells that surround their wearer move along with them
    if (const auto wearer = the<SceneController>().getActorVo(c.wearer)) c.spell.from = c.spell.to = footOf(*wearer);
}
void SpellsUnderway::onCast(const Event::SkillCast& e) {
  auto& scene = the<SceneController>();
  const auto caster = scene.getActorVo(e.role_id);
  const auto target = scene.getActorVo(e.target);
  if (!caster || (scene.areEffectsHidden() && !caster->isMainPlayerType())) return;
  const auto from = footOf(*caster);
  // The main player's skill grows with its advances, such as 1.3 at level 3; everyone else's keeps
  // size 1.
  const float size = caster->isMainPlayerType() ? sizeOfAdvanced(myself().told<Advances>().levelOf(e.magic_type)) : 1;
  const bool lightsOwnSword = e.magic_type == MAGICWARRIOR_FIRE;
  if (isCastOnSelf(e.magic_type) || lightsOwnSword) {
    add({.caster = e.role_id, .spell = {e.magic_type, from, from, size}, .wearer = e.role_id});
  } else {
    // Without a target nothing is added, not even for companions below.
    if (!target) return;
    const auto to = footOf(*target);
    const Spell blow{e.magic_type, from, to, size};
    add({.caster = e.role_id, .spell = blow});
    const bool hasBurningSword = caster->HavaStatuBit(STATUS_FIRESWORD);
    // The negative age is a delay: if the blow hits after 0.3 seconds, the flames start at -0.3
    // and reach 0 as it lands. No caster is set, so secondsToStrike() finds the blow itself.
    if (hasBurningSword) add({.spell = {MAGICWARRIOR_FIRE, to, to}, .age = -strikesAfter(blow)});  // begins when the blow hits
  }
  if (!helpsAllies(e.magic_type)) return;
  for (auto& a : scene.getActors())  // the spell also surrounds the caster's companions
    if (a->getOwner() == e.role_id && !a->isDie())
      add({.spell = {.skill = e.magic_type, .from = footOf(*a), .to = footOf(*a), .helps = true}, .wearer = a->getId()});
}
void SpellsUnderway::onKilled(const Event::Killed& e) {
  constexpr double falling = 0.5;
  const auto who = the<SceneController>().getActorVo(e.role_id);
  if (!who || !who->isMonster()) return;  // nothing waits for the falls of people: in a war, there are too many
  // The maximum keeps an earlier, later-ending fall from being cut short. A blow that lands in 0.3
  // seconds at game time 10 gives 10.8.
  fallEnds = std::max(fallEnds, gameTime() + secondsToStrike(e.killer, e.role_id) + falling);
}
void SpellsUnderway::draw(Brush& brush, SpellSide side, const std::function<bool(Brush::Place)>& isWanted) const {
  for (auto& c : casts)
    if (!isWanted || isWanted(c.spell.to)) drawSpell(brush, c.spell, c.age, side);
}
double SpellsUnderway::secondsToStrike(i64 attacker, i64 victim) const {
  constexpr double justNow = 0.05;
  const auto who = the<SceneController>().getActorVo(victim);
  const auto cast = std::ranges::find_if(casts, [&](auto& c) { return c.caster == attacker && c.age < justNow; });
  if (!who || cast == casts.end()) return 0;
  // The time is reckoned to the victim's own place, which may differ from the place the cast was
  // aimed at.
  return strikesAfter({cast->spell.skill, cast->spell.from, footOf(*who)});
}
