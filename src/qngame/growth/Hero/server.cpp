/*
 * Answers the requests to activate a hero or to change its look, and tells the client about the
 * hero on entering. Both requests store the look before they send anything, since the messages
 * that follow are built from the session.
 */
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// ---- how the player gets a hero ----

void sendHero(Session& s) {
  // Goes out before the id, because this message replaces all earlier data of the hero.
  s.send(s2c::s2c_hero_look{heroLookOf(s)});
  if (hasHero(s)) s.send(s2c::s2c_hero_id{s.character.heroId()});
}
const OnEnter hero{OnEnter::Hero, sendHero};

// The look comes from the client, so it is checked before setHeroLook stores it.
bool isLook(i64 look) {
  const auto [job, sex] = personOf(look);
  return !JOB_NAME(job).empty() && (sex == Male || sex == Female);
}
/// Sends everything else that depends on who the hero is.
void sendHeroDetails(Session& s) {
  tellHeroGrowth(s);
  OnHero::callEach("a new hero", [&](auto& step) { step.tell(s); });
  updateAttributes(s);
  World(s).showHero();
}
const Answer<c2s::active_hero> activate{[](Session& s, const c2s::active_hero& m) {
  if (hasHero(s) || !isLook(m.look)) return s.refuse("英雄已激活");
  if (const Can open = TransportUtil::is_open_sys({SYS_HERO, 1}, ServerPlayer(s)); !open) return s.refuse(open);
  setHeroLook(s, m.look);
  s.send(s2c::active_hero_succ{});
  sendHero(s);
  sendHeroDetails(s);
}};
const Answer<c2s::resel_hero> reselect{[](Session& s, const c2s::resel_hero& m) {
  if (!hasHero(s) || !isLook(m.look)) return s.refuse("英雄未激活");
  setHeroLook(s, m.look);
  // Unlike s2c_hero_look, this message doesn't make the client drop the hero's other data.
  s.send(s2c::s2c_resel_hero_look{m.look});
  sendHeroDetails(s);
}};

}  // namespace
