#include "localserver/casting.h"
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/population.h"
#include "localserver/serverplayer.h"
#include "localserver/worldstate.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"

namespace {
constexpr double fireSwordLasts = 10, poisonLasts = 8, fireLasts = 12, slowLasts = 3, hidingLasts = 10, armourLasts = 8, shieldLasts = 30;
constexpr i64 dog = 2;  // a kind of summoned creature, as SUMMON_TYPE2 is
constexpr i64 fullAnger = 100;

/// Adds what the page of the class change promises against players of a lower stage. On this server that is everybody, as no other player
/// has changed class.
void addClassChangeBonus(Might& own, i64 stage) {
  struct CfgEtc {
    i64 zz_yz_rate;  // percent of their armour that is ignored
  };
  constexpr double onePercent = 100;  // attributes count hundredths of a percent
  if (!stage) return;
  for (const Attr ignored : {Attr::def_ign, Attr::mdef_ign}) own.has[ignored] += onePercent * double(constants<CfgEtc>().zz_yz_rate);
  own.has[Attr::pk_damage_deepen_percent] += onePercent * double(stage);  // each stage brings one more
}
}  // namespace

void Casting::attack(const c2s::attack& m) {
  const i64 skill = m.magic_type;
  const auto& me = state.me;
  if (me.isDead()) return;
  if (isCombined(skill) && !useUpAnger()) return;
  if (isShown(skill)) tell(s2c::actor_attack{me.info.role_id, m.target_id, skill, m.pos_x, m.pos_y});
  if (castOnSelf(skill, {m.pos_x, m.pos_y})) return;
  const auto* enemy = find(m.target_id);
  if (!enemy || !enemy->fights() || enemy->isAllied(me)) return;
  if (enemy->isPerson() && state.rules & RULE_NO_PK) return;
  if (isInReach(*enemy, skill)) return castOnEnemy(*enemy, skill);
  // The client must have shown the player elsewhere. This message corrects it.
  tell(s2c::actor_move{me.info.role_id, me.info.pos_x, me.info.pos_y, 0});
}
bool Casting::isInReach(const Being& enemy, i64 skill) const {
  constexpr i64 late = 2;  // by how many cells the enemy may have moved meanwhile
  const i64 reach = std::max(blowsReach(enemy.rank), getMagicDis(skill)) + late;
  return cellsBetween(state.me.cell(), enemy.cell()) <= reach;
}
void Casting::castOnEnemy(const Being& enemy, i64 skill) {
  const i64 enemyId = enemy.info.role_id;
  combat.setEnemy(enemyId);
  state.foughtAt = state.now;  // after a blow, it takes a while until the player heals faster
  if (skill == MAGICMAGA_FIRE_WALL && !(state.rules & RULE_NO_TRAPS)) layTrap(enemy.cell());
  combat.endStatus(state.me.info.role_id, STATUS_INVISIBLE);  // a player who strikes becomes visible again
  if (skill == MAGICPRIST_QDS) combat.setStatus(enemyId, STATUS_POISON, poisonLasts);
  if (skill == MAGICPRIST_WJZQ) armourPlayerAndHero();
  for (i64 victim : victimsOf(skill, enemy.cell())) wound(victim, skill);
  constexpr i64 gained = 2;
  if (!isCombined(skill)) setAnger(state.anger + gained);
}
/// The fire sword is cast again and again to keep it burning. The client shows only the cast that lights it in a fight.
bool Casting::isShown(i64 skill) const {
  if (skill != MAGICWARRIOR_FIRE) return true;
  const auto* enemy = find(state.enemy);
  const bool fights = enemy && enemy->stands();
  return fights && !hasStatus(state.me.info.role_id, STATUS_FIRESWORD);
}
/// The artefact strikes by itself, but starts no quarrel with people, and doesn't give away a player who hides.
void Casting::strikeByArtefact(i64 target) {
  const auto* enemy = find(target);
  const bool isHidden = hasStatus(state.me.info.role_id, STATUS_INVISIBLE);
  if (!enemy || !isVictim(*enemy) || isHidden) return;
  const bool isInReach = cellsBetween(state.me.cell(), enemy->cell()) <= getMagicDis(MAGIC_SHENQI);
  if (!isInReach) return;
  attack({.target_id = target, .magic_type = MAGIC_SHENQI, .pos_x = 0, .pos_y = 0});
}
/// Whether it is the joint skill of player and hero.
bool Casting::isCombined(i64 skill) const { return hasHero(session) && skill == comboSkillOf(heroOf(session).job, playerOf(session).job); }
void Casting::setAnger(i64 anger) {
  anger = std::min(anger, fullAnger);
  if (!hasHero(session) || anger == state.anger) return;  // anger is for the joint blows with the hero
  state.anger = anger;
  setAttributes(session, OfPlayer, {ROLEATTRIB_ANGER}, {anger});
}
/// The joint blow of player and hero needs full anger, and uses it up. Returns false if there isn't enough anger.
bool Casting::useUpAnger() {
  if (state.anger < fullAnger || state.rules & RULE_NO_ANGER_MAGIC) return false;
  setAnger(0);
  return true;
}
bool Casting::castOnSelf(i64 skill, MapCell at) {
  const i64 me = state.me.info.role_id;
  const double power = strengthOfSkill(session, skill);
  switch (skill) {
    case MAGICMAGA_SKYDUN:
    case MAGIC_SHENLI: combat.setStatus(me, STATUS_DAMAGE_DEC, shieldLasts * power); return true;
    case MAGICWARRIOR_FIRE: combat.setStatus(me, STATUS_FIRESWORD, fireSwordLasts); return true;
    case MAGICPRIST_ZHSS: summon(dog, "灵兽"); return true;
    case MAGA_YUELING: summon(SUMMON_TYPE2, "月灵"); return true;
    case MAGICPRIST_HIDE: combat.setStatus(me, STATUS_INVISIBLE, hidingLasts * power); return true;
    case MAGICPRIST_HEAL: heal(0.2 * power, PlayerAndHero); return true;
    case MAGICPRIST_HEALALL: heal(0.5 * power, AllCompanions); return true;
    case MAGICMAGA_BLINK: blink(at); return true;
    default: return false;
  }
}
/// Heals the player and the hero, or also all other companions, by a share of their life; by more if they have the attribute for remedies.
void Casting::heal(double share, Healed healed) {
  const auto healOne = [&](Being& who) {
    if (!who.stands() || !who.info.max_hp) return;
    const double more = 1 + combat.mightOfBeing(who).share(Attr::medicinal_adj);
    combat.heal(who, i64(double(who.info.max_hp) * share * more));
  };
  healOne(state.me);
  for (auto& b : state.beings)
    if (b.info.kind == ACTOR_HERO || (healed == AllCompanions && b.goesAlong())) healOne(b);
}
void Casting::armourPlayerAndHero() {
  for (auto* who : {&state.me, find(session.character.heroId())})
    if (who) combat.setStatus(who->info.role_id, STATUS_DAMAGE_DEC, armourLasts);
}
/// Moves the player some cells forward. The client sends the direction, since a player may have turned for a blow.
void Casting::blink(MapCell towards) {
  const int cells = int(5 * strengthOfSkill(session, MAGICMAGA_BLINK));
  auto& me = state.me.info;
  MapCell at = state.me.cell();
  if (const auto ahead = directionTo(at, towards); ahead != DIRECTION_NIL) me.direction = ahead;
  for (int n = 0; n < cells; ++n)
    if (const auto next = cellBeside(at, Direction(me.direction)); isFree(next)) at = next;
  me.pos_x = at.x;
  me.pos_y = at.y;
  whereabouts.at = at;
  tell(s2c::actor_move{me.role_id, at.x, at.y, 0});
}
/// What a skill does to its victims apart from the harm.
void Casting::afflict(i64 id, i64 skill) {
  if (skill == MAGICWARRIOR_SBYS) return combat.stun(id);
  if (skill == MAGICMAGA_HBZ) return combat.setStatus(id, STATUS_SLOW, slowLasts);
  if (skill != MAGICWARRIOR_CHARGE) return;
  auto* victim = find(id);
  if (!victim || victim->isDead() || victim->isBoss()) return;
  const auto behind = cellBeside(victim->cell(), directionTo(state.me.cell(), victim->cell()));
  if (!isFree(behind) || isTaken(behind)) return;
  victim->info.pos_x = behind.x;  // a charge pushes the victim back
  victim->info.pos_y = behind.y;
  constexpr i64 milliseconds = 100;
  tell(s2c::actor_move{id, behind.x, behind.y, milliseconds});
}
/// Whether the player's skills harm this being: monsters, in a war everybody who isn't on the player's side, and elsewhere only the person
/// whom the player fights.
bool Casting::isVictim(const Being& b) const {
  const bool fights = b.isMonster() || b.fighter || b.info.role_id == state.enemy;
  return fights && !b.isAllied(state.me) && b.stands();
}
/// Whether a skill that is cast on the enemy also hits this cell: mostly the enemy's alone, for some skills also those behind or around the
/// enemy, or around the player.
bool Casting::hits(i64 skill, MapCell enemy, MapCell cell) const {
  const MapCell me = state.me.cell();
  const bool isBesideMe = cellsBetween(me, cell) <= 1;
  const bool isBesideEnemy = cellsBetween(enemy, cell) <= 1;
  const auto ahead = directionTo(me, enemy);
  const auto isInLine = [&](int cellsBehindEnemy) {
    for (int n = 0; n <= cellsBehindEnemy; ++n)
      if (cell == cellBeside(enemy, ahead, n)) return true;
    return false;
  };
  if (isCombined(skill)) return isBesideEnemy;
  switch (skill) {
    case MAGICWARRIOR_FAN: {
      const int turn = (directionTo(me, cell) - ahead + 8) % 8;  // in eighths of a circle
      const bool isInFrontOfMe = turn == 0 || turn == 1 || turn == 7;
      return isBesideMe && isInFrontOfMe;
    }
    case MAGICWARRIOR_LINE: return isInLine(1);
    case MAGICWARRIOR_QLS: return isInLine(3);
    case MAGICWARRIOR_ZHURI:
    case MAGICWARRIOR_SBYS: return isBesideMe;
    case MAGIC_SHENQI:
    case MAGICMAGA_DYLG:
    case MAGICMAGA_LXHY:
    case MAGICPRIST_SXS: return isBesideEnemy;
    default: return cell == enemy;
  }
}
/// The ids of all whom a skill harms when it is cast on the enemy in this cell. The enemy comes first, since a burning sword burns only the
/// first of them. The enemy is struck even if it has stepped aside meanwhile.
List Casting::victimsOf(i64 skill, MapCell enemy) const {
  List victims{state.enemy};
  for (auto& b : state.beings)
    if (b.info.role_id != state.enemy && isVictim(b) && hits(skill, enemy, b.cell())) victims.push_back(b.info.role_id);
  return victims;
}
void Casting::wound(i64 id, i64 skill) {
  auto* victim = find(id);
  if (!victim) return;
  const i64 me = state.me.info.role_id;
  const bool burns = hasStatus(me, STATUS_FIRESWORD);  // the fire sword makes one blow stronger
  if (burns) combat.endStatus(me, STATUS_FIRESWORD);

  constexpr double powerWithoutSkill = 0.7;
  const bool isPlainBlow = skill == MAGIC_NORMALATTACK && !burns;
  double harm = isPlainBlow ? powerWithoutSkill : strengthOfSkill(session, skill);
  harm *= blowFactorOfSuits(ServerPlayer(session), OfPlayer);
  if (burns) harm *= 2 * strengthOfSkill(session, MAGICWARRIOR_FIRE);

  const Might enemy = combat.mightOfBeing(*victim);
  Might own = combat.mightOfBeing(state.me);
  if (skill == MAGICWARRIOR_CDD) own.has[Attr::def_ign] = 10000;  // this skill breaks the armour
  if (victim->isPerson()) addClassChangeBonus(own, ServerPlayer(session).character(OfPlayer).zhuanZhiLevel);
  Blow blow = own.strike(enemy, harm);
  const auto* hero = find(session.character.heroId());
  if (hero && isCombined(skill)) {
    own.has[Attr::hj_pve_dmg] += double(comboHarmToMonsters(ServerPlayer(session)));
    blow = combine(own, blow, combat.mightOfBeing(*hero).strike(enemy, harm), enemy);
  }

  combat.hurt(*victim, me, blow.damage, burns ? DAMAGE_CRIT : blow.type);
  if (combat.worksNow(state.me, stunningSkill)) combat.stun(id);
  afflict(id, skill);
}

/// Sets the cell on fire. A wall of fire is the only kind of trap.
void Casting::layTrap(MapCell cell) {
  state.traps.push_back({++state.lastId, cell, state.now + fireLasts});
  tell(s2c::trap_info{.trap_id = state.lastId, .pos_x = cell.x, .pos_y = cell.y, .on = true});
}
/// Removes the corpse, so that the fallen being comes back to life at its next act, which is now. Behaviour::vanishOrReturn() does this.
void Casting::reviveNow(Being& fallen) {
  if (std::exchange(fallen.seen, false)) tell(s2c::role_disappear{fallen.info.role_id});
  fallen.gone = true;
  fallen.actsAt = state.now;
}
/// Calls a beast or the moon spirit, unless the player has one that stands. One that has fallen comes back to life.
void Casting::summon(i64 kind, std::string_view name) {
  const auto isSameKind = [kind](const Being& b) { return b.isSummoned() && b.info.extra == kind; };
  if (const auto earlier = std::ranges::find_if(state.beings, isSameKind); earlier != state.beings.end()) {
    if (!earlier->stands()) reviveNow(*earlier);
    return;
  }
  const auto& c = session.character;
  const auto at = freeNear(state.me.cell(), 1);
  constexpr i64 looks = 3000;  // each kind has a look of its own
  Population(session).add({.kind = ACTOR_SUMMON,
                           .name = std::string(name),
                           .pos_x = at.x,
                           .pos_y = at.y,
                           .level = c.level,
                           .look = looks + kind,
                           .owner_id = c.id,
                           .extra = kind},
                          Population::ordinary, strengthOfSummoned(kind));
}
/// The strength of a summoned being, as a share of the player's.
double Casting::strengthOfSummoned(i64 kind) const { return 0.4 * strengthOfSkill(session, kind == dog ? MAGICPRIST_ZHSS : MAGA_YUELING); }

void Casting::passSecond() {
  const auto all = state.lasting;  // a copy, since endStatus() removes entries
  for (auto& status : all)
    if (status.until <= state.now) combat.endStatus(status.role_id, status.status);
  std::erase_if(state.traps, [this](auto& t) {
    if (t.until > state.now) return false;
    tell(s2c::trap_info{.trap_id = t.id, .pos_x = t.cell.x, .pos_y = t.cell.y, .on = false});
    return true;
  });
  for (auto& b : state.beings)
    if (b.isSummoned()) b.strength = strengthOfSummoned(b.info.extra);  // the player may have trained the skill meanwhile
  harmOverTime();
}
/// Harm by poison, and by the fire that somebody stands in.
void Casting::harmOverTime() {
  constexpr double ofABlow = 0.2;
  std::vector<std::pair<i64, double>> victims;  // collected first: the fall of one may change the list of beings
  for (auto& b : state.beings) {
    if (!b.stands() || b.isAllied(state.me)) continue;  // a flag may belong to the player's side by now
    double harm = hasStatus(b.info.role_id, STATUS_POISON) ? strengthOfSkill(session, MAGICPRIST_QDS) : 0;
    if (isVictim(b) && std::ranges::count(state.traps, b.cell(), &WorldState::Trap::cell))
      harm += strengthOfSkill(session, MAGICMAGA_FIRE_WALL);
    if (harm > 0) victims.emplace_back(b.info.role_id, ofABlow * harm);
  }
  for (auto [id, harm] : victims)
    if (auto* b = find(id))
      combat.hurt(*b, state.me.info.role_id, combat.mightOfBeing(state.me).strike(combat.mightOfBeing(*b), harm).damage, DAMAGE_NORMAL);
}
