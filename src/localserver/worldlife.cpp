/*
 * Gives each being on the player's map its turn: live sends the fallen to returnToLife, fighters
 * and foes to prowl, and those who go along with the player to accompany. These end in step or
 * strike, and a turn writes into acts the moment, in seconds of state.now, when the next is due.
 * Damage and healing both pass through hurt, healing as negative damage; from there a fall leads
 * on to the war's score, the drops and whoever waits for kills. heal does the work of each second,
 * and the rest handles drops, gathering, corpses, the car and the player's steps. All of it shares
 * state, which holds the player, the other beings and the drops, so ids are looked up anew with
 * find.
 */
#include <cmath>

#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/growth/HeroEnlivener/MartialSoul.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Skill/trained.h"

/// How those in the world live: they stroll, fight, fall, come back, and leave something to pick up.
namespace {
/// What crafts take: how much lies in a heap, and from which level on all monsters leave it.
struct MaterialDropData {
  // A row with level 0 is left out by leaveMaterials; num is the heap's size before that method
  // multiplies it.
  i64 item_type, level, num;
};
// equipmentOf counts the rows whose level a monster reaches, which gives the turns that its pieces
// may ask for.
struct MetempsychosisData {
  i64 req_level;
};
// In this order: where a monster notices the player, how far rivals look for somebody to fight,
// how far from home anger lasts, and where a companion is put back beside the player.
constexpr i64 alarmed = 4, envious = 10, leash = 14, lost = 8;  // cells
// Seconds, all of them: how long a step or a blow keeps somebody busy, and how long corpses, drops
// and absences last.
constexpr double monsterStep = 0.5, heroStep = 0.3, carStep = 0.4, blowPause = 1.6, backAfter = 20, soonBack = 2, corpseStays = 1.5,
                 bossStays = 30, dropStays = 90, gatherTakes = 3, rest = 5;
}  // namespace

// The fallen are sorted out first, since a dead foe would otherwise go on to prowl and strike.
void World::live(Being& b) {
  if (b.isDead() || b.gone) return returnToLife(b);
  if (b.fights()) return prowl(b);
  if (b.info.kind == ACTOR_HERO || b.info.kind == ACTOR_SUMMON || b.companion) accompany(b);  // all others stand where they stand
}
/// First the corpse goes, then the monster is there again: bosses when their time has come.
void World::returnToLife(Being& b) {
  // Each fall passes here at least twice: the first time only takes the corpse away and sets the
  // wait, a later one brings the being back. A monster waits 20 seconds while another still
  // stands, but 2 if it was the last.
  if (!b.gone) {
    b.gone = true;
    const bool others = std::ranges::any_of(state.beings, [](auto& other) { return other.isMonster() && !other.isDead(); });
    b.acts = state.now + (others || b.companion ? backAfter : soonBack);  // no map stays empty
    return;
  }
  if (staysAway(b)) {
    // The being stays in the list with an endless wait, so it doesn't come back by itself.
    b.acts = std::numeric_limits<double>::infinity();
    return;
  }
  // A boss whose time hasn't come asks again every second.
  if (b.rank == 2 && !bossStands(session, b.info.config_id)) {
    b.acts = state.now + 1;
    return;
  }
  // With seen cleared, step tells the screen nothing about it until it has been shown again. It
  // starts at home and calm, wherever it fell.
  b.gone = b.seen = b.angry = false;
  b.info.hp = b.info.max_hp;
  b.info.pos_x = b.home.x, b.info.pos_y = b.home.y;
  b.acts = soon(1, 4);
}
bool World::staysAway(const Being& b) const {
  // A thing to gather stays away as soon as no source lists it for this map any more.
  if (b.info.kind == ACTOR_INTERACTIVE)
    return std::ranges::none_of(Gathering::inOrder(), [&](auto* source) {
      return std::ranges::count(source->things(session, state.map), b.info.config_id, &Gathering::Thing::config);
    });
  if (const auto* war = War::on(state.map); war && war->isOut(b)) return true;
  // Foes of a fight stay down, so that the fight can end; a companion decides for itself.
  return (stay.fights && b.isFoe()) || (b.companion && !b.companion->returns(session));
}
/// In a war each goes for the nearest of those who aren't on his side.
void World::battle(Being& b) {
  Being* enemy = nullptr;
  // One more than the limit, because the comparison below is strict: a rival 10 cells away counts,
  // one at 11 doesn't. At equal distance the first one looked at wins, and that is the player.
  i64 far = envious + 1;
  const auto look = [&](Being& other) {
    const i64 away = cellsBetween(b.cell(), other.cell());
    const bool may = &other != &b && !other.gone && !other.isDead() && !b.isAllied(other);
    if (may && away < far && !hasStatus(other.info.role_id, STATUS_INVISIBLE)) enemy = &other, far = away;
  };
  look(state.me);
  for (auto& other : state.beings)
    if (other.fighter) look(other);
  if (!enemy) return stroll(b);
  b.acts = state.now + (far <= 1 ? blowPause : monsterStep);
  if (far <= 1)
    strike(b, *enemy);
  else
    step(b, enemy->cell(), monsterStep);
}
/// How much longer each has to wait for its blow: many at once get in each other's way, so that nobody falls while he reads a window.
static double crowdAround(const WorldState& state) {
  // Up to three angry monsters beside the player strike at full pace. Six give a factor of 2, so
  // each of them strikes every 3.2 seconds instead of 1.6.
  constexpr double room = 3;
  const auto near = std::ranges::count_if(state.beings, [&](auto& b) {
    return b.isMonster() && b.angry && !b.isDead() && !b.gone && cellsBetween(b.cell(), state.me.cell()) <= 1;
  });
  return std::max(1., double(near) / room);
}
void World::prowl(Being& b) {
  if (b.fighter) return battle(b);
  auto& me = state.me;
  const i64 far = cellsBetween(b.cell(), me.cell());
  const bool hidden = hasStatus(me.info.role_id, STATUS_INVISIBLE);
  // Anger is first put out and then perhaps lit again by the lines below, in the same turn. So the
  // leash doesn't end a duel, while the player's death or invisibility does.
  if (me.isDead() || hidden || cellsBetween(b.cell(), b.home) > leash) b.angry = false;
  const bool duels = b.isMirror() && stay.fights;
  constexpr i64 mild = 25;  // below this level, and in town, they only strike back: there is time to look around
  // A rank replaces the level: a ranked monster begins at any level, a plain one only from 25 on.
  // One of level 24 waits until hurt makes it angry.
  const bool begins = b.isMonster() && far <= alarmed && state.map != mainTown && (b.rank || b.info.level >= mild);
  if (!me.isDead() && !hidden && (duels || begins)) b.angry = true;
  constexpr double peace = 60;  // after the player has come
  const bool envies = b.isMirror() && !duels && far <= envious && state.now > state.entered + peace;
  // Outside a duel a rival changes his mind by chance: when calm in one turn of four, when angry
  // in one of eight, so quarrels tend to last longer than they take to start.
  if (envies && roll(b.angry ? 8 : 4) == 0) b.angry = !b.angry && !me.isDead();
  if (!b.angry) return stroll(b);
  // Slowness doubles the time for a step, from 0.5 to 1 second, but leaves the pause between blows
  // as it is.
  const double pace = monsterStep * (hasStatus(b.info.role_id, STATUS_SLOW) ? 2 : 1);
  b.acts = state.now + (far <= 1 ? blowPause * crowdAround(state) : pace);
  if (far <= 1)
    strike(b, victimOf(b));
  else
    step(b, me.cell(), pace);
}
/// Now and then the pet stands in the way, or the hero.
Being& World::victimOf(const Being& monster) {
  // Rolled once for the whole search: 0 looks for a companion, 1 for the hero, if the attacker is
  // a monster, and 2 and 3 mean the player. If nobody suitable stands within a cell, the blow goes
  // to the player after all.
  const i64 who = roll(4);
  const auto other = std::ranges::find_if(state.beings, [&](auto& b) {
    const bool may = who == 0 ? b.companion != nullptr : who == 1 && b.info.kind == ACTOR_HERO && monster.isMonster();
    return may && b.info.hp > 0 && !b.gone && cellsBetween(b.cell(), monster.cell()) <= 1;
  });
  return other == state.beings.end() ? state.me : *other;
}
void World::stroll(Being& b) {
  // Within 3 cells of home it takes a step anywhere and then rests. Farther off it walks straight
  // back, step after step without a rest.
  const bool home = cellsBetween(b.cell(), b.home) <= 3;
  step(b, home ? cellBeside(b.cell(), Direction(roll(DIRECTION_NIL))) : b.home, monsterStep);
  b.acts = home ? soon(3, 9) : state.now + monsterStep;
}
Being* World::foeOf(const Being& fellow, bool hunts) {
  // A companion without life of its own doesn't fight; it only follows.
  if (fellow.companion && !fellow.info.max_hp) return nullptr;
  auto* enemy = find(state.enemy);
  // The enemy that the player has chosen goes first. Only a companion that hunts looks for one
  // itself, and not in the main town; it takes the first in the list near the player, not the
  // nearest.
  if (enemy || !hunts || state.map == mainTown) return enemy;
  const auto near = std::ranges::find_if(
      state.beings, [&](auto& b) { return b.isMonster() && !b.gone && !b.isDead() && cellsBetween(b.cell(), state.me.cell()) <= alarmed; });
  return near == state.beings.end() ? nullptr : &*near;
}
void World::accompany(Being& b) {
  const auto temper = b.companion && b.companion->temper ? b.companion->temper(session) : Companion::Temper();
  auto* enemy = foeOf(b, temper.hunts);
  const auto me = state.me.cell();
  // Speed shortens the pause: a share of 0.5 makes 0.3 / 1.5 = 0.2 seconds a step.
  const double pause = heroStep / (1 + mightOf(session, b.info.kind == ACTOR_HERO).share(Attr::move_speed));
  b.acts = state.now + pause;
  if (cellsBetween(b.cell(), me) > lost) {
    // Too far to catch up on foot, so it is set down beside the player; 0 as the duration makes
    // this a jump and not a walk.
    const auto at = freeNear(me, 1);
    b.info.pos_x = at.x, b.info.pos_y = at.y;
    tell(s2c::actor_move{b.info.role_id, at.x, at.y, 0});
  } else if (enemy && !enemy->isDead()) {
    if (cellsBetween(b.cell(), enemy->cell()) > 1) return step(b, enemy->cell(), pause);
    const double learnt = b.info.kind == ACTOR_HERO ? heroHarm(session) * harmOfSuits(ServerPlayer(session), OfHero) : 1;
    b.acts = state.now + blowPause * temper.pause;
    // Kept before the blow: strike may fell the enemy and set off other code, after which the id
    // can still be looked up, while the pointer may no longer hold.
    const i64 struck = enemy->info.role_id;
    strike(b, *enemy, temper.power * learnt);
    // The chance is in ten-thousandths: 500 stuns one time in twenty.
    if (temper.stuns && roll(10000) < temper.stuns) stun(struck);
  } else if (cellsBetween(b.cell(), me) > 2) {
    step(b, me, pause);
  }
}
/// To the free cell that is nearest to the direct way.
void World::step(Being& b, MapCell towards, double seconds) {
  const auto ahead = directionTo(b.cell(), towards);
  if (ahead == DIRECTION_NIL) return;
  // Straight ahead, then the neighbouring directions on both sides, then the sideways ones; 7 and
  // 6 are one and two back in the ring of eight. With ahead 6, a turn of 7 gives 13 % 8 = 5. It
  // doesn't turn back, and if all five cells are blocked it stays put.
  for (int turn : {0, 1, 7, 2, 6}) {
    const auto next = cellBeside(b.cell(), Direction((ahead + turn) % 8));
    if (!isFree(next) || isTaken(next)) continue;
    b.info.direction = (ahead + turn) % 8;
    b.info.pos_x = next.x, b.info.pos_y = next.y;
    if (b.seen) tell(s2c::actor_move{b.info.role_id, next.x, next.y, i64(seconds * 1000)});
    return;
  }
}

// ---- fighting ----

Might World::worthOf(const Being& b) const {
  // People who are neither monster nor companion fight with the attributes of the player, or the
  // hero with its own; only the strength is their own. So a rival grows with the player's
  // equipment.
  if (b.isMonster()) return mightOfMonster(b.strength, b.rank);
  if (b.companion) return b.companion->worth(session);
  Might person = mightOf(session, b.info.kind == ACTOR_HERO);
  person.strength = b.strength;
  return person;
}
void World::strike(Being& b, Being& victim, double skill) {
  tell(s2c::actor_attack{b.info.role_id, victim.info.role_id, 0, victim.info.pos_x, victim.info.pos_y});
  // The swing is still shown, but as a miss with no damage. hurt then stops early, so it neither
  // counts as harm nor gives the player an enemy.
  if (&victim == &state.me && worksNow(wardingSkill)) return hurt(victim, b.info.role_id, 0, DAMAGE_MISS);
  const Blow blow = worthOf(b).strike(worthOf(victim), skill, state.dice);
  const bool numbs = b.rank == 2 && &victim == &state.me && blow.damage && roll(100) < 3;
  hurt(victim, b.info.role_id, blow.damage, blow.type);
  // The resistance is in ten-thousandths too: 2500 wards off a quarter of the stuns, 10000 all of
  // them.
  if (numbs && roll(10000) >= i64(worthOf(victim).has[Attr::palsy_dk])) stun(victim.info.role_id);
}
void World::hurt(Being& victim, i64 by, i64 damage, DamageType type) {
  if (victim.isDead()) return;
  // Healing and misses skip the shields. A blow that they take completely ends here, and the
  // screen hears nothing of it.
  if (damage > 0 && !(damage = withstand(victim, damage))) return;
  // Only life that was really there can be drunk: a blow of 500 against somebody with 80 left
  // yields 80.
  const i64 blood = std::min(damage, victim.info.hp);
  victim.info.hp = std::clamp<i64>(victim.info.hp - damage, 0, victim.info.max_hp);
  tell(s2c::actor_hurt{victim.info.role_id, by, damage, type, victim.info.hp});
  // Healing and misses end here. Without this, being healed would make somebody angry and count as
  // being hit.
  if (damage <= 0) return;
  const auto* who = find(by);
  if (who && who->isPerson() && victim.isPerson()) tell(s2c::update_fighting{});
  if (&victim == &state.me) state.hurtAt = state.now;
  if (&victim == &state.me && !state.enemy && who && who->isFoe()) setEnemy(by);  // those who go with the player defend him
  drink(by, victim, blood);
  victim.angry = true;
  victim.hitByPlayer |= by == state.me.info.role_id;
  // The score comes before fall, which hands out the drops and tells others of the kill.
  if (victim.isDead() && victim.isPerson()) scoreFall(victim, by);
  if (victim.isDead()) takeBubble(victim.info.role_id, by);
  // The player is left out, since he lies there until revive is called.
  if (victim.isDead() && victim.fights() && &victim != &state.me) fall(victim);
  if (victim.isDead() && victim.companion) {
    victim.acts = state.now + corpseStays;
    victim.companion->fell(session);
  }
}
/// What has come back since the last time, as far as it goes.
double World::draw(Pool& pool, double most, double recovery, double wanted) {
  // Pools aren't refilled in the background but here, for the time since the last draw. With 40
  // left of 100, 5 a second and 4 seconds gone, there are 60; whoever wants 80 gets 60, and
  // nothing remains. Wanting 0 only refills.
  const double left = std::min(most, pool.left + recovery * (state.now - std::exchange(pool.at, state.now))),
               taken = std::min(wanted, left);
  pool.left = left - taken;
  return taken;
}
/// What life has to bear of a blow: a shield takes half of it, the player's as long as there is mana, then inner force its share, and the
/// hero's soul all that it can.
i64 World::withstand(const Being& victim, i64 blow) {
  const bool isHero = victim.info.kind == ACTOR_HERO, isMe = &victim == &state.me;
  double damage = double(blow);
  const bool hasShield = hasStatus(victim.info.role_id, STATUS_DAMAGE_DEC);
  // Mana pays point for point: of a blow of 1000 the player's shield wants 500, and with 300 mana
  // left 700 get through.
  if (hasShield) damage -= isMe ? drawMana(damage / 2) : damage / 2;
  if (!isHero && !isMe) return i64(std::ceil(damage));
  const Force force = forceOf(worthOf(victim));
  // Each shield works on what the one before has let through, so their order changes the result.
  // Player and hero have a pool of inner force each.
  damage -= draw(state.force[isHero], force.most, force.recovery, force.share * damage);
  if (isHero) {
    const auto soul =
        soulShieldOf(ServerPlayer(session), levelOfBook(session, HeroEnlivenerConst::HEROENLIVENER_GOD_SKILL_INDEX.front().skill));
    damage -= draw(state.soul, soul.most, soul.recovery, damage);
  }
  // Rounded up, so that any remaining fraction costs a point of life; 0 comes out only if the
  // shields took everything.
  return i64(std::ceil(damage));
}
double World::drawMana(double wanted) {
  const auto& mage = mightOf(session, OfPlayer);
  const double most = mage.has[Attr::max_mp], taken = draw(state.mana, most, most / 20 + mage.has[Attr::mp_recover], wanted);
  // Told only when the whole number changes, as this runs with every shielded blow and once a
  // second.
  if (const i64 left = i64(state.mana.left); std::exchange(state.manaTold, left) != left)
    setAttributes(session, OfPlayer, {ROLEATTRIB_MP, ROLEATTRIB_MAX_MP}, {left, i64(most)});
  return taken;
}
/// Who sucks blood lives on a share of it.
void World::drink(i64 by, const Being& victim, i64 blood) {
  auto* who = find(by);
  if (!who || who->isDead() || (who != &state.me && who->info.kind != ACTOR_HERO)) return;
  // The victim's resistance lowers the share: 0.1 against a resistance of 0.5 leaves 0.05, so 200
  // blood give 10 life.
  const double share = worthOf(*who).share(Attr::suck_rate) * (1 - worthOf(victim).share(Attr::suck_res));
  const i64 gained = std::min(i64(share * double(blood)), who->info.max_hp - who->info.hp);
  // This calls hurt from within hurt, but negative damage returns there before it reaches drink
  // again.
  if (gained > 0) hurt(*who, 0, -gained, DAMAGE_HEAL);
}
void World::hurtCompanions(i64 damage) {
  for (auto& b : state.beings)
    if (b.companion) hurt(b, 0, damage, DAMAGE_NORMAL);
}
/// In a war it counts for whoever struck last. What goes with the player strikes for him.
void World::scoreFall(Being& fighter, i64 by) {
  ++fighter.falls;
  const auto* war = War::on(state.map);
  const auto* winner = find(by);
  const i64 rival = winner ? winner->fighter : 0;
  // Cleared for the next life. The player has only helped if another fighter struck last;
  // otherwise the win is his own anyway.
  const bool playerHelped = std::exchange(fighter.hitByPlayer, false) && rival;
  // A striker that is no fighter, such as a pet, wins for the player. If the player falls to such
  // a one, nobody scores.
  if (war && (rival || &fighter != &state.me)) war->beat(session, rival ? rival : session.character.id, playerHelped);
}
void World::fall(Being& monster) {
  const i64 config = monster.info.config_id;
  if (monster.info.role_id == state.enemy) setEnemy(0);
  // A boss's corpse lies longer, which leaves time to dig in it.
  monster.acts = state.now + (monster.rank == 2 ? bossStays : corpseStays);
  if (!monster.isMonster()) return;
  // Asked only for bosses and only once for each fall; the answer also covers the extra rounds of
  // loot below.
  const bool hasSpoils = monster.rank != 2 || payForSpoils(session, config);
  if (hasSpoils) leaveDrops(monster);
  if (monster.rank == 2) {
    for (auto* more : MoreLoot::inOrder())
      if (hasSpoils && more->isDue(session, config)) leaveDrops(monster);
    tell(s2c::corpse_info{monster.info.role_id, i64(session.server.calendar.now() + bossStays), false});
    bossKilled(session, config);
  }
  static const auto all = OnKill::inOrder();
  for (auto* step : all) step->tell(session, config);
}
void World::heal() {
  auto& me = state.me;
  // However often it is called, what follows happens at most once a second.
  if (state.now < state.healedAt + 1) return;
  state.healedAt = state.now;
  dress();
  burn();
  // Whole life is brought up to date before anybody recovers, since recovery is a share of it.
  keepLife(me);
  // Companions without a worth are skipped, because worthOf would have nothing to ask.
  for (auto& b : state.beings)
    if (b.info.kind == ACTOR_HERO || (b.companion && b.companion->worth)) keepLife(b);
  // Wants nothing, but refills the mana and tells the screen of it.
  drawMana(0);
  const auto recover = [this](Being* who, i64 share) {
    if (who && !who->isDead() && who->info.hp < who->info.max_hp)
      hurt(*who, 0, -who->info.max_hp / share - i64(worthOf(*who).has[Attr::hp_recover]), DAMAGE_HEAL);
  };
  recover(find(session.character.id + 1), 100);
  // After 5 seconds without harm a twentieth of the whole life comes back each second, before that
  // a two-hundredth: with 2000 life 100 or 10, plus what the attributes add.
  recover(&me, state.now > state.hurtAt + rest ? 20 : 200);
}
void World::keepLife(Being& b) {
  const i64 life = i64(worthOf(b).life());
  if (life == b.info.max_hp || b.isDead() || b.gone) return;
  // The share of life is kept: 300 of 1000 become 450 when the whole grows to 1500. At least 1
  // remains, so that taking off a piece kills nobody.
  b.info.hp = std::max<i64>(1, i64(double(b.info.hp) / double(b.info.max_hp) * double(life)));
  b.info.max_hp = life;
  tell(b.info);
}
void World::grow() {
  for (auto* who : {&state.me, find(session.character.id + 1)}) {
    // The dead are passed over, or the full life below would raise them without revive.
    if (!who || who->isDead()) continue;
    who->info.level = session.character.level;
    who->info.hp = who->info.max_hp = i64(worthOf(*who).life());
    tell(who->info);
  }
}
void World::healAll() {
  // What is missing, as negative damage. hurt ignores the dead, so this raises nobody.
  hurt(state.me, 0, state.me.info.hp - state.me.info.max_hp, DAMAGE_HEAL);
  if (auto* hero = find(session.character.id + 1)) hurt(*hero, 0, hero->info.hp - hero->info.max_hp, DAMAGE_HEAL);
}
void World::dress() {
  const auto& packages = Belongings(session).packages();
  const auto worn = packages.find(PACKAGE_TYPE_EQUIP_NORMAL);
  const auto lookOf = [&](i64 position) {
    const auto piece = worn == packages.end() ? Package::const_iterator() : worn->second.find(position);
    // Without a package of worn things, piece belongs to no container, so that case must be
    // checked before it is compared or read.
    return worn == packages.end() || piece == worn->second.end() ? 0 : getItemData(piece->second.item_type)->animation;
  };
  const ServerPlayer player(session);
  constexpr double calm = 5;  // seconds without a fight, and the player sits up
  // A mount is shown only in peace: with an enemy, or within 5 seconds of a blow, its look is 0.
  const bool fights = state.enemy || state.now < state.hurtAt + calm;
  const List looks{lookOf(POSITION_ARMOR), lookOf(POSITION_WEAPON), wingsOf(player, OfPlayer), fights ? 0 : rideLookOf(player, RoleMount),
                   wingsOf(player, OfHero)};
  // heal comes by every second, so only a change is sent.
  if (looks == state.looks) return;
  state.looks = looks;
  tell(s2c::actor_look{state.me.info.role_id, {LOOK_BODY, LOOK_WEAPON, LOOK_WING, LOOK_RIDE}, {looks[0], looks[1], looks[2], looks[3]}});
  if (hasHero(session)) tell(s2c::actor_look{session.character.id + 1, {LOOK_WING}, {looks[4]}});
}
void World::revive(ReviveWhere where) {
  auto& me = state.me;
  if (!me.isDead()) return;
  // Life comes back before the way parts, so that the player also arrives in town alive.
  me.info.hp = me.info.max_hp;
  if (where == REVIVE_TOWN) return enterMap(mainTown);
  tell(s2c::actor_revive{me.info.role_id, me.info.hp});
}

// ---- what lies about ----

/// Whom a piece will fit: one in three is the hero's.
Wearer World::heir() { return hasHero(session) && !roll(3) ? heroOf(session) : playerOf(session); }
/// It grows with the player's turns, as far as the monster's level goes, and before them with the monster. Bosses are ahead.
i64 World::equipmentOf(const Being& monster) {
  constexpr i64 behind = 10;  // so many levels monsters of the field are, when the main tasks lead there
  const auto& turns = table<MetempsychosisData>().all();
  const i64 goes = std::ranges::count_if(turns, [&](auto& turn) { return turn.req_level <= monster.info.level + behind; });
  // If both monster and player stand at 2 turns, a plain monster's piece fits 1 or 2 and a boss's
  // 2 or 3.
  const i64 fitting = std::min(goes, turnsOf(session, OfPlayer)) - roll(2) + (monster.rank == 2);
  constexpr i64 turn = 10000;
  const i64 level = std::min(monster.info.level, session.character.level) + 5 * monster.rank;
  // Turns are given as ten thousands, so 2 turns become 20000; without any, the plain level
  // counts.
  return bestPieceFor(heir(), 1 + roll(10), fitting > 0 ? turn * fitting : level);
}
void World::leaveDrops(const Being& monster) {
  // Indexed by rank, which must therefore be 0, 1 or 2: one piece in 12 of 100 cases, two, or
  // three.
  const i64 pieces[] = {roll(100) < 12, 2, 3};
  for (i64 n = 0; n < pieces[monster.rank]; ++n) drop(equipmentOf(monster), 1, monster.cell());
  leaveMaterials(monster);
  if (monster.rank == 2) leavePromised(monster);
  // A plain monster of level 50 leaves 1000 to 1950 gold in 40 of 100 cases. Those with a rank
  // leave it every time, 10 or 19 times as much.
  if (roll(100) < 40 || monster.rank) drop(GoldCoin, monster.info.level * (20 + roll(20)) * (1 + 9 * monster.rank), monster.cell());
}
/// Two of the things that a boss's window shows.
void World::leavePromised(const Being& boss) {
  const auto shown = getDropShowData(boss.info.config_id, playerOf(session));
  // A boss without a row leaves nothing more here. Both draws are from the whole list, so the same
  // thing may come twice.
  const List things = shown ? shown->drop_show_item : List();
  for (int n = 0; n < 2 && !things.empty(); ++n) {
    const i64 thing = nth(things, roll(std::ssize(things)) + 1);
    const auto material = table<MaterialDropData>().find(thing);
    drop(getMainPlayerEquip(thing, heir()), material ? material->num : 1, boss.cell());
  }
}
/// Heaps grow with the turns that a monster's equal has made, beyond those of a ready character: what they pay for does, too.
void World::leaveMaterials(const Being& monster) {
  // Every full 10 of strength beyond that measure adds a heap's worth: 35 more make 1 + 3 = 4
  // times the amount, and weaker monsters stay at 1.
  const i64 more = 1 + std::max<i64>(0, i64(monster.strength - stature(0, 8)) / 10);
  std::vector<Found<MaterialDropData>> known;
  for (auto& row : table<MaterialDropData>().all())
    if (row.level && row.level <= monster.info.level) known.push_back(&row);
  const i64 heaps[] = {roll(100) < 10, 1, 3};
  for (i64 n = 0; n < heaps[monster.rank] && !known.empty(); ++n) {
    const auto& material = *nth(known, roll(std::ssize(known)) + 1);
    drop(material.item_type, material.num * more, monster.cell());
  }
}
void World::drop(i64 item_type, i64 count, MapCell near) {
  MapCell at = near;
  // Looks for a cell without a drop: 8 tries with distance 1, 8 with 2 and 4 with 3. If all fail,
  // the last cell is used, and things lie on top of each other rather than get lost.
  for (int tries = 0; tries < 20; ++tries) {
    at = freeNear(near, 1 + tries / 8);
    if (std::ranges::none_of(state.drops, [&](auto& d) { return MapCell{d.info.pos_x, d.info.pos_y} == at; })) break;
  }
  state.drops.push_back({{++state.lastId, item_type, count, at.x, at.y, session.character.id, i64(session.server.calendar.now()) + 30},
                         state.now + dropStays});
  tell(state.drops.back().info);
}
// Callers use the answer to decide whether the drop vanishes from the list, so it must be true
// exactly when the player has been given the thing.
bool World::take(const Lying& lying) {
  Belongings own(session);
  // Money needs no free cell, so it can be taken even with a full bag.
  if (!isMoney(lying.info.item_type) && !own.freeCell()) {
    constexpr double pause = 60;  // he knows it by then
    if (state.now < state.fullTold + pause) return false;
    state.fullTold = state.now;
    tell(s2c::server_tip{"你背包已满，请整理"});
    return false;
  }
  own.give(lying.info.item_type, lying.info.count);
  tell(s2c::drop_disappear{lying.info.drop_id, session.character.id});
  return true;
}
void World::takeWhatLiesHere() {
  std::erase_if(state.drops, [this](auto& d) { return MapCell{d.info.pos_x, d.info.pos_y} == state.me.cell() && take(d); });
}
void World::pick(i64 drop) {
  std::erase_if(state.drops, [&](auto& d) {
    // take comes last because it hands the thing over; id and distance must be settled by then.
    return d.info.drop_id == drop && cellsBetween({d.info.pos_x, d.info.pos_y}, state.me.cell()) <= 1 && take(d);
  });
}
List World::pickAll() {
  List left;
  std::erase_if(state.drops, [&](auto& d) {
    // The bag is checked here already, so take doesn't show its hint, and what doesn't fit is
    // returned to the caller by type.
    if (isMoney(d.info.item_type) || Belongings(session).freeCell()) return take(d);
    left.push_back(d.info.item_type);
    return false;
  });
  return left;
}

void World::removeThingsToGather() {
  // They are only marked, not erased: their next turn goes to returnToLife, which asks again
  // whether they stay away.
  for (auto& b : state.beings)
    if (b.info.kind == ACTOR_INTERACTIVE && staysAway(b)) b.gone = true;
}
void World::gather(i64 thing) {
  const auto* it = find(thing);
  if (!it || it->info.kind != ACTOR_INTERACTIVE || cellsBetween(it->cell(), state.me.cell()) > 2) return;
  state.gathered = thing;
  // Only starts the clock; finishGathering completes the work, unless walk breaks it off first.
  state.gatheredAt = state.now + gatherTakes;
  tell(s2c::gathering{thing, i64(gatherTakes * 1000)});
}
void World::finishGathering() {
  if (!state.gathered || state.now < state.gatheredAt) return;
  // Cleared before the sources are told, so that one gathering isn't finished twice.
  auto* it = find(std::exchange(state.gathered, 0));
  tell(s2c::gathering{0, 0});
  if (!it) return;
  it->gone = true;
  // It is gone at once, without a corpse, so this is the whole wait for its return.
  it->acts = state.now + backAfter;
  const i64 thing = it->info.config_id;  // it may lead to another map
  for (auto* source : Gathering::inOrder()) source->gathered(session, thing);
}
void World::dig(i64 corpse) {
  auto* it = find(corpse);
  // Everything is checked before a dig is used up, so a wrong id costs nothing.
  if (!it || it->rank != 2 || !it->isDead() || stay.digs <= 0) return;
  --stay.digs;
  countGoal(session, BossesDug);
  leaveDrops(*it);
  it->acts = state.now;  // it goes now
  tellDigs();
}

void World::beginDay() {
  stay.digs = 10;
  tellDigs();
}

constexpr auto isCar = [](const auto& being) { return being.info.kind == ACTOR_CAR; };
i64 World::addCar(i64 look, MapCell near) {
  const auto at = freeNear(near, 1);
  add({.kind = ACTOR_CAR,
       .name = session.character.name + "的镖车",
       .pos_x = at.x,
       .pos_y = at.y,
       .hp = 1000,
       .max_hp = 1000,
       .look = look,
       .owner_id = session.character.id});
  // The car may move at once. live gives it no turn of its own; only moveCar drives it.
  state.beings.back().acts = 0;
  // Relies on add having just given the new being this id.
  return state.lastId;
}
std::optional<MapCell> World::placeOfCar() const {
  const auto car = std::ranges::find_if(state.beings, isCar);
  return car == state.beings.end() ? std::nullopt : std::optional(car->cell());
}
void World::removeCar() {
  // The screen must hear of it before the car is erased, as its id is lost afterwards.
  for (auto& b : state.beings)
    if (isCar(b) && b.seen) tell(s2c::role_disappear{b.info.role_id});
  std::erase_if(state.beings, isCar);
}
void World::moveCar(const c2s::car_move& m) {
  auto* car = find(m.car_id);
  // The direction comes from a message, so its range is checked before the cast. acts holds the
  // car to one step in 0.4 seconds, however many messages arrive.
  if (!car || car->info.kind != ACTOR_CAR || m.direction < 0 || m.direction >= DIRECTION_NIL || state.now < car->acts) return;
  step(*car, cellBeside(car->cell(), Direction(m.direction)), carStep);
  car->acts = state.now + carStep;
}

void World::walk(MapCell to) {
  auto& me = state.me;
  const i64 far = cellsBetween(me.cell(), to);
  constexpr i64 jump = i64(BattleConsts::ROLE_JUMP_LENGTH / BattleConsts::GRID_LENGTH_H);
  if (me.isDead() || !isFree(to) || far > jump) {
    // A refused step is answered with the old cell and a duration of 0, which puts the player back
    // on the screen where he stands here.
    tell(s2c::actor_move{me.info.role_id, me.info.pos_x, me.info.pos_y, 0});
    return;
  }
  if (to != me.cell()) me.info.direction = directionTo(me.cell(), to);
  me.info.pos_x = to.x, me.info.pos_y = to.y;
  stay.at = to;
  // Any accepted step breaks off gathering, even one to the same cell.
  if (std::exchange(state.gathered, 0)) tell(s2c::gathering{0, 0});
  takeWhatLiesHere();
}
