#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// ---- how the player gets a hero ----

void tellHero(Session& s) {
  s.send(s2c::s2c_hero_look{heroLookOf(s)});
  if (hasHero(s)) s.send(s2c::s2c_hero_id{s.character.heroId()});
}
const OnEnter hero{OnEnter::Hero, tellHero};

bool isLook(i64 look) { return !JOB_NAME(look / 10).empty() && (look % 10 == Male || look % 10 == Female); }
void follow(Session& s) {
  tellHeroGrowth(s);
  for (auto* step : OnHero::inOrder()) step->tell(s);
  tellFight(s);
  World(s).showHero();
}
const Answer<c2s::active_hero> activate{[](Session& s, const c2s::active_hero& m) {
  if (hasHero(s) || !isLook(m.look)) return s.refuse("英雄已激活");
  if (const Can open = TransportUtil::is_open_sys({SYS_HERO, 1}, ServerPlayer(s)); !open) return s.refuse(open);
  setHeroLook(s, m.look);
  s.send(s2c::active_hero_succ{});
  tellHero(s);
  follow(s);
}};
const Answer<c2s::resel_hero> reselect{[](Session& s, const c2s::resel_hero& m) {
  if (!hasHero(s) || !isLook(m.look)) return s.refuse("英雄未激活");
  setHeroLook(s, m.look);
  s.send(s2c::s2c_resel_hero_look{m.look});
  follow(s);
}};

}  // namespace
