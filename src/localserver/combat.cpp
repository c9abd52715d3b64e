#include "localserver/combat.h"

#include <cmath>

#include "base/chance.h"
#include "localserver/additions.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/spoils.h"
#include "localserver/worldstate.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/growth/HeroEnlivener/MartialSoul.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Skill/trained.h"

static constexpr double corpseStays = 1.5, leaderStays = 4, bossStays = 30, startled = 0.3;

Might Combat::mightOfBeing(const Being& b) const {
  if (b.isMonster()) return mightOfMonster(b.strength, b.rank);
  if (b.follower) return b.follower->might(session);
  Might person = mightOf(session, b.info.kind == ACTOR_HERO);
  person.strength = b.strength;
  if (hasStatus(b.info.role_id, STATUS_ROUSED))
    for (const Attr more : {Attr::atk_addition, Attr::def_addition, Attr::mdef_addition})
      person.has[more] += 2000 * double(levelOfBook(session, HeroEnlivenerConst::rousing));
  return person;
}
void Combat::strike(Being& b, Being& victim, double harm, i64 skill) {
  tell(s2c::actor_attack{b.info.role_id, victim.info.role_id, skill, victim.info.pos_x, victim.info.pos_y});
  if (worksNow(victim, wardingSkill)) return hurt(victim, b.info.role_id, 0, DAMAGE_MISS);
  const i64 frenzy = frenzyOf(b, victim);
  Blow blow = mightOfBeing(b).strike(mightOfBeing(victim), harm * double(1 + frenzy));
  if (frenzy && blow.damage) blow.type = DAMAGE_CRIT;
  const bool numbs = b.rank == 2 && &victim == &state.me && blow.damage && below(100) < 3;
  const i64 struck = victim.info.role_id;
  const bool stuns = worksNow(b, stunningSkill);
  hurt(victim, b.info.role_id, blow.damage, blow.type);
  if (stuns) stun(struck);
  if (numbs && below(10000) >= i64(mightOfBeing(victim).has[Attr::palsy_dk])) stun(victim.info.role_id);
}
void Combat::hurt(Being& victim, i64 by, i64 damage, DamageType type) {
  if (victim.isDead() || (damage > 0 && state.halted)) return;
  if (damage > 0) {
    const double ease = victim.isMonster() ? 1 : state.ease;
    damage = i64(std::ceil(ease * double(withstand(victim, damage))));
    if (!damage) return;
  }
  if (damage >= 0) outlaw(by, victim);  // before the client hears of the blow, so that the player may strike back
  const i64 blood = std::min(damage, victim.info.hp);
  victim.info.hp = std::clamp<i64>(victim.info.hp - damage, 0, victim.info.max_hp);
  tell(s2c::actor_hurt{victim.info.role_id, by, damage, type, victim.info.hp});
  if (damage <= 0) return;
  const auto* who = find(by);
  if (who && who->isPerson() && victim.isPerson()) tell(s2c::update_fighting{});
  if (&victim == &state.me) state.foughtAt = state.now;
  if ((&victim == &state.me || victim.goesAlong()) && !state.enemy && who && who->isFoe())
    setEnemy(by);  // the player's companions defend the player and each other
  drink(by, victim, blood);
  rouse(victim);
  const bool isStartled = victim.rank && !victim.angry && !hasStatus(victim.info.role_id, STATUS_STUN);
  if (isStartled) victim.actsAt = std::min(victim.actsAt, state.now + startled);  // the monster stops strolling
  victim.angry = true;
  victim.struckAt = state.now;
  victim.hitByPlayer |= who && (who == &state.me || who->goesAlong());
  if (!victim.isDead()) return;
  if (victim.isPerson()) scoreFall(victim, by);
  takeBubble(victim.info.role_id, by);
  if (victim.goesAlong()) {
    victim.actsAt = state.now + corpseStays;
    if (victim.follower && victim.follower->fell) victim.follower->fell(session);
    if (victim.info.kind == ACTOR_HERO) setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {0});
  } else if (victim.isFlag && who && who->fighter) {
    War::on(state.map)->takeFlag(session, who->fighter, victim.info.config_id);
  } else if (victim.fights() && &victim != &state.me) {
    fall(victim);
  }
}
/// A player who attacks others outside of events may be struck by everybody for a while. Striking back is no crime.
void Combat::outlaw(i64 attacker, const Being& victim) {
  constexpr double lasts = 60;
  const auto* who = find(attacker);
  const bool isCrime = who && who->isPerson() && victim.isPerson() && !hasStatus(victim.info.role_id, STATUS_YELLOWNAME);
  if (isCrime && !isActivityMap(state.map)) setStatus(attacker, STATUS_YELLOWNAME, lasts);
}
/// Takes the wanted amount from a pool, or all that is left. First adds what has come back since the last time.
double Combat::draw(Pool& pool, double most, double recovery, double wanted) {
  const double left = std::min(most, pool.left + recovery * (state.now - std::exchange(pool.at, state.now))),
               taken = std::min(wanted, left);
  pool.left = left - taken;
  return taken;
}
/// The part of a blow that life has to bear. The hero's skills keep off a little, and a shield half; the player's shield works only as long
/// as there is mana. Then inner force absorbs its share, and the hero's soul all that it can.
i64 Combat::withstand(const Being& victim, i64 blow) {
  const bool isHero = victim.info.kind == ACTOR_HERO, isMe = &victim == &state.me;
  double damage = double(blow) * (isHero ? harmToHero(session) : 1);
  const bool hasShield = hasStatus(victim.info.role_id, STATUS_DAMAGE_DEC);
  if (hasShield) damage -= isMe ? drawMana(damage / 2) : damage / 2;
  if (!isHero && !isMe) return i64(std::ceil(damage));
  const Force force = forceOf(mightOfBeing(victim));
  damage -= draw(state.force[isHero], force.most, force.recovery, force.share * damage);
  if (isHero) {
    const auto soul =
        soulShieldOf(ServerPlayer(session), levelOfBook(session, HeroEnlivenerConst::HEROENLIVENER_GOD_SKILL_INDEX.front().skill));
    damage -= draw(state.soul, soul.most, soul.recovery, damage);
  }
  return i64(std::ceil(damage));
}
/// Full mana absorbs at least a fifth of the harm that full life does, however far life has outgrown it. If it absorbed as much, mages and
/// taoists would beat everybody who loses to warriors.
double Combat::drawMana(double wanted) {
  constexpr double besideLife = 0.2;
  const auto& mage = mightOf(session, OfPlayer);
  const double most = mage.has[Attr::max_mp], worth = std::max(1., besideLife * mage.life() / std::max(1., most));
  const double taken = worth * draw(state.mana, most, most / 20 + mage.has[Attr::mp_recover], wanted / worth);
  if (const i64 left = i64(state.mana.left); std::exchange(state.manaTold, left) != left)
    setAttributes(session, OfPlayer, {ROLEATTRIB_MP, ROLEATTRIB_MAX_MP}, {left, i64(most)});
  return taken;
}
/// Those who suck blood are healed by a share of the harm that they do.
void Combat::drink(i64 by, const Being& victim, i64 blood) {
  auto* who = find(by);
  if (!who || who->isDead() || (who != &state.me && who->info.kind != ACTOR_HERO)) return;
  const double share = mightOfBeing(*who).share(Attr::suck_rate) * (1 - mightOfBeing(victim).share(Attr::suck_res));
  const i64 gained = std::min(i64(share * double(blood)), who->info.max_hp - who->info.hp);
  if (gained > 0) hurt(*who, 0, -gained, DAMAGE_HEAL);
}
/// The hero's book of frenzy: now and then it multiplies a blow against a monster. Returns how many times more harm the blow does.
i64 Combat::frenzyOf(const Being& b, const Being& victim) const {
  constexpr i64 pause = 8;  // about one blow in 8
  const bool isDue = b.info.kind == ACTOR_HERO && victim.isMonster() && below(pause) == 0;
  return isDue ? 2 * levelOfBook(session, HeroEnlivenerConst::frenzy) : 0;
}
/// The hero's book of rousing: a hero who is struck fights and holds out better for a while.
void Combat::rouse(const Being& hero) {
  constexpr double lasts = 8;
  const i64 id = hero.info.role_id;
  const bool may = hero.info.kind == ACTOR_HERO && !hero.isDead() && !hasStatus(id, STATUS_ROUSED);
  if (may && levelOfBook(session, HeroEnlivenerConst::rousing)) setStatus(id, STATUS_ROUSED, lasts);
}
/// In a war, a fall counts for whoever struck the last blow. Blows of companions count for the player.
void Combat::scoreFall(Being& fighter, i64 by) {
  ++fighter.falls;
  const auto* war = War::on(state.map);
  const auto* winner = find(by);
  const i64 rival = winner ? winner->fighter : 0;
  const bool playerHelped = std::exchange(fighter.hitByPlayer, false) && rival;
  if (!war) return;
  const i64 me = session.character.id;
  if (&fighter == &state.me)
    war->beat(session, rival, me, false);
  else
    war->beat(session, rival ? rival : me, fighter.fighter, playerHelped);
}
void Combat::fall(Being& monster) {
  const i64 config = monster.info.config_id;
  if (monster.info.role_id == state.enemy) setEnemy(0);
  monster.actsAt = state.now + (monster.rank == 2 ? bossStays : monster.rank ? leaderStays : corpseStays);
  if (!monster.isMonster()) return;
  const bool isHallBoss = monster.rank == 2 && getMapIdByBossId(config) == state.map;  // not a boss that an event has called to another map
  const bool hasSpoils = !isHallBoss || payForSpoils(session, config);
  if (hasSpoils) Spoils(session).leaveAll(monster);
  if (monster.rank == 2) {
    tell(s2c::corpse_info{monster.info.role_id, i64(session.server.calendar.now() + bossStays), !leavesTreasure(session, config)});
    if (isHallBoss) bossKilled(session, config);
  }
  const auto* war = monster.isFlag ? War::on(state.map) : nullptr;
  for (auto* step : OnKill::inOrder()) step->tell(session, config);
  if (war) war->takeFlag(session, session.character.id, config);
}
void Combat::keepLife(Being& b) {
  const i64 life = i64(mightOfBeing(b).life());
  if (life == b.info.max_hp || b.isDead() || b.gone) return;
  b.info.hp = std::max<i64>(1, i64(double(b.info.hp) / double(b.info.max_hp) * double(life)));
  b.info.max_hp = life;
  tell(b.info);
}
void Combat::setEnemy(i64 id) {
  if (id) state.leaves = false;
  const bool isNews = std::exchange(state.enemy, id) != id;
  if (isNews && hasHero(session)) tell(s2c::s2c_hero_lock_state{id});
}
/// In the arenas a rival is stunned for a shorter time. Otherwise warriors, who charge again and again, and stunning rings would hold
/// rivals still for most of the fight.
void Combat::stun(i64 id) {
  auto* victim = find(id);  // found again, since the fall of somebody may have added others and moved the whole list in memory
  if (!victim || victim->isDead()) return;
  const double lasts = victim->isMirror() && stay.fights ? 0.7 : 1.5;
  setStatus(id, STATUS_STUN, lasts);
  victim->actsAt = std::max(victim->actsAt, state.now + lasts);
}
/// Whether a ring's skill works this time: the higher the skill, the more often it does. Only the player and the hero wear rings.
bool Combat::worksNow(const Being& bearer, i64 ringSkill) {
  const bool isHero = bearer.info.kind == ACTOR_HERO;
  if (!isHero && &bearer != &state.me) return false;
  const i64 level = getBorneSkill(ServerPlayer(session).package(isHero ? PACKAGE_TYPE_HERO_RING : PACKAGE_TYPE_RING), ringSkill);
  return level && below(100) < 4 + level;
}
/// Never shortens a state that would last longer, as when one shield follows another.
void Combat::setStatus(i64 role_id, i64 status, double seconds) {
  double until = state.now + seconds;
  std::erase_if(state.lasting, [&](auto& l) {
    const bool isSame = l.role_id == role_id && l.status == status;
    if (isSame) until = std::max(until, l.until);
    return isSame;
  });
  state.lasting.push_back({role_id, status, until});
  if (auto* b = find(role_id); b && !std::ranges::count(b->info.statuses, status)) b->info.statuses.push_back(status);
  tell(s2c::actor_status{role_id, status, true});
}
void Combat::endStatus(i64 role_id, i64 status) {
  if (std::erase_if(state.lasting, [&](auto& l) { return l.role_id == role_id && l.status == status; }))
    tell(s2c::actor_status{role_id, status, false});
  const auto end = [&](Being& b) {
    if (b.info.role_id == role_id) std::erase(b.info.statuses, status);
  };
  end(state.me);
  std::ranges::for_each(state.beings, end);  // the fallen lose the state, too, since they come back
}
/// A bubble multiplies passion points, and goes to whoever beats its holder. Companions win it for the player.
void Combat::takeBubble(i64 from, i64 by) {
  const auto held = std::ranges::find_if(state.lasting, [&](auto& l) { return l.role_id == from && bubbleTimes(l.status); });
  const auto* winner = find(by);
  if (held == state.lasting.end() || !winner) return;
  const auto [role_id, status, until] = *held;
  const i64 taker = winner->goesAlong() ? state.me.info.role_id : by;
  endStatus(from, status);
  setStatus(taker, status, until - state.now);
}
