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

static constexpr double corpseStays = 1.5, eliteStays = 4, bossStays = 30;  // seconds until a corpse vanishes

Might Combat::mightOfBeing(const Being& b) const {
  if (b.isMonster()) {
    const double stature = b.strength;
    return mightOfMonster(stature, b.rank);
  }
  if (b.follower) return b.follower->might(session);
  Might person = mightOf(session, b.info.kind == ACTOR_HERO);
  person.scale = b.strength;         // for everybody but monsters, this is a share of the player's might
  constexpr double perLevel = 2000;  // in hundredths of a percent
  if (hasStatus(b.info.role_id, STATUS_ROUSED))
    for (const Attr more : {Attr::atk_addition, Attr::def_addition, Attr::mdef_addition})
      person.has[more] += perLevel * double(levelOfBook(session, HeroEnlivenerConst::rousing));
  return person;
}
void Combat::strike(Being& attacker, Being& victim, double times, i64 skill) {
  tell(s2c::actor_attack{attacker.info.role_id, victim.info.role_id, skill, victim.info.pos_x, victim.info.pos_y});
  if (worksNow(victim, wardingSkill)) return hurt(victim, attacker.info.role_id, 0, DAMAGE_MISS);
  const i64 timesMore = addedByFrenzy(attacker, victim);
  Blow blow = mightOfBeing(attacker).strike(mightOfBeing(victim), times * double(1 + timesMore));
  if (timesMore && blow.damage) blow.type = DAMAGE_CRIT;  // so much damage is shown like that of a critical blow

  // What else the blow does is decided before it hurts: by a fall, others may come, which moves attacker and victim in memory.
  constexpr i64 numbingPercent = 3;
  const bool numbsPlayer = attacker.isBoss() && &victim == &state.me && blow.damage && below(100) < numbingPercent;
  const bool stuns = worksNow(attacker, stunningSkill);
  const i64 struck = victim.info.role_id;
  hurt(victim, attacker.info.role_id, blow.damage, blow.type);
  if (stuns) stun(struck);
  if (!numbsPlayer) return;
  const i64 resistance = i64(mightOfBeing(state.me).has[Attr::palsy_dk]);  // in ten-thousandths
  if (below(10000) >= resistance) stun(struck);
}
void Combat::hurt(Being& victim, i64 by, i64 damage, DamageType type) {
  if (victim.isDead()) return;
  const bool isHealing = damage < 0;
  const bool hits = damage > 0;  // 0 is a miss
  if (hits) {
    if (state.halted) return;
    // In duels and wars, only a part of the harm counts. Otherwise the first to strike would always win.
    const double share = victim.isMonster() ? 1 : state.shareOfHarm;
    damage = i64(std::ceil(share * double(absorb(victim, damage))));
    if (!damage) return;
  }
  if (!isHealing) outlaw(by, victim);  // before the client hears of the blow, so that the player may strike back
  const i64 blood = std::min(damage, victim.info.hp);
  victim.info.hp = within(victim.info.hp - damage, 0, victim.info.max_hp);
  tell(s2c::actor_hurt{victim.info.role_id, by, damage, type, victim.info.hp});
  if (!hits) return;
  const auto* attacker = find(by);
  beginQuarrel(victim, attacker);
  suckBlood(by, victim, blood);
  rouse(victim);  // only a hero with the book of rousing
  provoke(victim, attacker);
  if (victim.isDead()) fall(victim, by, attacker);
}
void Combat::heal(Being& who, i64 life) { hurt(who, nobody, -life, DAMAGE_HEAL); }
/// Lets the client know of a fight between people, and the player's companions defend the player and each other.
void Combat::beginQuarrel(const Being& victim, const Being* attacker) {
  if (attacker && attacker->isPerson() && victim.isPerson()) tell(s2c::update_fighting{});
  if (&victim == &state.me) state.foughtAt = state.now;
  const bool isOurs = &victim == &state.me || victim.goesAlong();
  if (isOurs && !state.enemy && attacker && attacker->isFoe()) setEnemy(attacker->info.role_id);
}
void Combat::provoke(Being& victim, const Being* attacker) {
  constexpr double startled = 0.3;  // an elite or a boss that strolls about stops after this many seconds
  const bool strollsAbout = victim.rank && !victim.angry && !hasStatus(victim.info.role_id, STATUS_STUN);
  if (strollsAbout) victim.actsAt = std::min(victim.actsAt, state.now + startled);
  victim.angry = true;
  victim.struckAt = state.now;
  if (attacker && (attacker == &state.me || attacker->goesAlong())) victim.hitByPlayer = true;
}
/// What follows when the life of somebody is used up.
void Combat::fall(Being& victim, i64 by, const Being* attacker) {
  if (victim.isPerson()) scoreFall(victim, by);
  takeBubble(victim.info.role_id, by);  // only if the victim holds one
  const bool isPlayer = &victim == &state.me;
  if (isPlayer) return;
  if (victim.goesAlong()) return companionFell(victim);
  const bool isTakenByRival = victim.isFlag && attacker && attacker->fighter;
  if (isTakenByRival) return War::on(state.map)->takeFlag(session, attacker->fighter, victim.info.config_id);
  if (victim.fights()) foeFell(victim);
}
void Combat::companionFell(Being& companion) {
  companion.actsAt = state.now + corpseStays;  // when the corpse disappears
  if (companion.follower && companion.follower->fell) companion.follower->fell(session);
  if (companion.info.kind == ACTOR_HERO) setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {0});
}
/// A player who attacks others outside of events may be struck by everybody for a while. Striking back is no crime.
void Combat::outlaw(i64 attacker, const Being& victim) {
  constexpr double lasts = 60;
  const auto* who = find(attacker);
  const bool isCrime = who && who->isPerson() && victim.isPerson() && !hasStatus(victim.info.role_id, STATUS_YELLOWNAME);
  if (isCrime && !isActivityMap(state.map)) setStatus(attacker, STATUS_YELLOWNAME, lasts);
}
/// Adds what has come back to a pool since the last time.
void Combat::refill(Pool& pool, double most, double recovery) {
  const double seconds = state.now - std::exchange(pool.at, state.now);
  pool.left = std::min(most, pool.left + recovery * seconds);
}
/// Takes the wanted amount from a pool, or all that is left. Returns how much it has taken.
static double drain(Pool& pool, double wanted) {
  const double taken = std::min(wanted, pool.left);
  pool.left -= taken;
  return taken;
}
/// Lets whatever protects the victim absorb its part of a blow, and returns the rest, which life has to bear. The hero's skills keep off a
/// little, and a shield half; the player's shield works only as long as there is mana. Then inner force absorbs its share, and the hero's
/// soul all that it can.
i64 Combat::absorb(const Being& victim, i64 blow) {
  const bool isHero = victim.info.kind == ACTOR_HERO;
  const bool isMe = &victim == &state.me;
  double damage = double(blow) * (isHero ? harmToHero(session) : 1);
  const bool hasShield = hasStatus(victim.info.role_id, STATUS_DAMAGE_DEC);
  if (hasShield) damage -= isMe ? absorbByMana(damage / 2) : damage / 2;
  if (!isHero && !isMe) return i64(std::ceil(damage));
  damage -= absorbByForce(isHero, damage);
  if (isHero) {
    const auto soul = soulShieldOf(ServerPlayer(session), levelOfBook(session, HeroEnlivenerConst::shielding));
    refill(state.soul, soul.most, soul.recovery);
    damage -= drain(state.soul, damage);
  }
  return i64(std::ceil(damage));
}
/// Lets mana absorb that much harm, and returns how much it could absorb. Full mana absorbs at least a fifth of the harm that full life
/// does, however far life has outgrown it. If mana absorbed as much as life, mages and taoists would beat everybody who loses to warriors.
double Combat::absorbByMana(double wanted) {
  constexpr double besideLife = 0.2;
  const Might player = mightOf(session, OfPlayer);
  const double harmPerMana = std::max(1., besideLife * player.life() / std::max(1., player.has[Attr::max_mp]));
  refillMana(player);
  const double absorbed = harmPerMana * drain(state.mana, wanted / harmPerMana);
  sendMana(player);
  return absorbed;
}
void Combat::refillMana(const Might& player) {
  constexpr double secondsToFill = 20;
  const double most = player.has[Attr::max_mp];
  refill(state.mana, most, most / secondsToFill + player.has[Attr::mp_recover]);
}
/// Sends the client how much mana is left, if that has changed.
void Combat::sendMana(const Might& player) {
  const i64 left = i64(state.mana.left);
  if (std::exchange(state.manaTold, left) == left) return;
  setAttributes(session, OfPlayer, {ROLEATTRIB_MP, ROLEATTRIB_MAX_MP}, {left, i64(player.has[Attr::max_mp])});
}
/// Lets the inner force of the player or the hero absorb its share of that harm, and returns how much it has absorbed.
double Combat::absorbByForce(bool hero, double harm) {
  const Might who = mightOf(session, hero);
  refillForce(hero, who);
  const double absorbed = drain(state.force[hero], forceOf(who).share * harm);
  sendForce(hero, who);
  return absorbed;
}
void Combat::refillForce(bool hero, const Might& who) {
  const Force force = forceOf(who);
  refill(state.force[hero], force.most, force.recovery);
}
/// Sends the client how much inner force is left, if that has changed. The server counts the harm that inner force can still absorb; the
/// client shows points from 0 to max_sp. So the client gets the share of max_sp that is left.
void Combat::sendForce(bool hero, const Might& who) {
  const double most = who.has[Attr::max_sp];
  const Force force = forceOf(who);
  const i64 left = force.most > 0 ? i64(most * state.force[hero].left / force.most) : 0;
  if (std::exchange(state.forceTold[hero], left) == left) return;
  setAttributes(session, hero, {ROLEATTRIB_SP, ROLEATTRIB_MAX_SP}, {left, i64(most)});
}
void Combat::renewPools() {
  const Might player = mightOf(session, OfPlayer);
  refillMana(player);
  sendMana(player);
  for (const bool hero : {OfPlayer, OfHero}) {
    if (hero && !hasHero(session)) continue;
    const Might who = mightOf(session, hero);
    refillForce(hero, who);
    sendForce(hero, who);
  }
}
/// Heals the player or the hero by a share of the harm that they have just done, if they have the attribute suck_rate.
void Combat::suckBlood(i64 by, const Being& victim, i64 blood) {
  auto* who = find(by);
  if (!who || who->isDead() || (who != &state.me && who->info.kind != ACTOR_HERO)) return;
  const double share = mightOfBeing(*who).share(Attr::suck_rate) * (1 - mightOfBeing(victim).share(Attr::suck_res));
  const i64 gained = std::min(i64(share * double(blood)), who->info.max_hp - who->info.hp);
  if (gained > 0) heal(*who, gained);
}
/// The hero's book of frenzy: now and then it multiplies a blow against a monster. Returns what it adds, as a multiple of the blow's
/// harm: 0 for most blows.
i64 Combat::addedByFrenzy(const Being& b, const Being& victim) const {
  const bool isDue = b.info.kind == ACTOR_HERO && victim.isMonster() && below(8) == 0;  // one blow in eight, on average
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
void Combat::scoreFall(Being& fallen, i64 by) {
  ++fallen.falls;
  const bool wasHitByPlayer = std::exchange(fallen.hitByPlayer, false);
  const auto* war = War::on(state.map);
  if (!war) return;
  const auto* striker = find(by);
  const i64 player = session.character.id;
  const i64 rival = striker ? striker->fighter : 0;  // 0 if no other fighter struck the blow
  constexpr bool withoutHelp = false;
  if (&fallen == &state.me) return war->countVictory(session, rival, player, withoutHelp);
  if (!rival) return war->countVictory(session, player, fallen.fighter, withoutHelp);
  war->countVictory(session, rival, fallen.fighter, wasHitByPlayer);
}
/// A monster, a flag or another player has fallen. Monsters drop loot, and count for the player.
void Combat::foeFell(Being& foe) {
  const i64 config = foe.info.config_id;
  const bool isBoss = foe.isBoss();
  if (foe.info.role_id == state.enemy) setEnemy(nobody);
  const double eliteOrOther = foe.rank ? eliteStays : corpseStays;
  foe.actsAt = state.now + (isBoss ? bossStays : eliteOrOther);
  if (!foe.isMonster()) return;
  const bool isHallBoss = isBoss && getMapIdByBossId(config) == state.map;  // not a boss that an event has brought to another map
  const bool hasSpoils = !isHallBoss || payForSpoils(session, config);
  if (hasSpoils) Spoils(session).dropAll(foe);
  if (isBoss) {
    const bool isNothingToDig = !leavesTreasure(session, config);
    tell(s2c::corpse_info{foe.info.role_id, i64(session.server.calendar.now() + bossStays), isNothingToDig});
    if (isHallBoss) bossKilled(session, config);
  }
  const auto* war = foe.isFlag ? War::on(state.map) : nullptr;  // read now, since an OnKill may lead the player to another map
  OnKill::callEach("a kill", [&](auto& onKill) { onKill.tell(session, config); });
  if (war) war->takeFlag(session, session.character.id, config);
}
void Combat::adaptLife(Being& b) {
  const i64 life = i64(mightOfBeing(b).life());
  if (life == b.info.max_hp || !b.stands()) return;
  b.info.hp = std::max<i64>(1, i64(double(b.info.hp) / double(b.info.max_hp) * double(life)));
  b.info.max_hp = life;
  tell(b.info);
}
void Combat::setEnemy(i64 id) {
  if (id) state.walksAway = false;
  const bool isNews = std::exchange(state.enemy, id) != id;
  if (isNews && hasHero(session)) tell(s2c::s2c_hero_lock_state{id});
}
/// In the arenas a rival is stunned for a shorter time. Otherwise warriors, who charge again and again, and stunning rings would hold
/// rivals still for most of the fight.
void Combat::stun(i64 id) {
  auto* victim = find(id);  // found again, since the fall of somebody may have added others and moved the whole list in memory
  if (!victim || victim->isDead()) return;
  const bool isRivalInArena = victim->isMirror() && whereabouts.fights;
  const double lasts = isRivalInArena ? 0.7 : 1.5;
  setStatus(id, STATUS_STUN, lasts);
  victim->actsAt = std::max(victim->actsAt, state.now + lasts);
}
/// Whether a ring's skill works this time: the higher the skill, the more often it does. Only the player and the hero wear rings.
bool Combat::worksNow(const Being& bearer, i64 ringSkill) {
  const bool isHero = bearer.info.kind == ACTOR_HERO;
  if (!isHero && &bearer != &state.me) return false;
  const i64 level = levelOfWornSkill(ServerPlayer(session).package(isHero ? PACKAGE_TYPE_HERO_RING : PACKAGE_TYPE_RING), ringSkill);
  const i64 percent = 4 + level;
  return level && below(100) < percent;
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
  tell(s2c::actor_status{.role_id = role_id, .status = status, .on = true});
}
void Combat::endStatus(i64 role_id, i64 status) {
  if (std::erase_if(state.lasting, [&](auto& l) { return l.role_id == role_id && l.status == status; }))
    tell(s2c::actor_status{.role_id = role_id, .status = status, .on = false});
  const auto end = [&](Being& b) {
    if (b.info.role_id == role_id) std::erase(b.info.statuses, status);
  };
  end(state.me);
  std::ranges::for_each(state.beings, end);  // the fallen lose the state, too, since they come back
}
/// A bubble multiplies passion points, and goes to whoever beats its holder. Companions win it for the player.
void Combat::takeBubble(i64 from, i64 by) {
  const auto held = std::ranges::find_if(state.lasting, [&](auto& l) { return l.role_id == from && passionFactorOf(l.status); });
  const auto* winner = find(by);
  if (held == state.lasting.end() || !winner) return;
  const auto [role_id, status, until] = *held;
  const i64 taker = winner->goesAlong() ? state.me.info.role_id : by;
  endStatus(from, status);
  setStatus(taker, status, until - state.now);
}
