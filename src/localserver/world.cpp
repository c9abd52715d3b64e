#include "localserver/world.h"

#include "localserver/additions.h"
#include "localserver/behaviour.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/casting.h"
#include "localserver/growth.h"
#include "localserver/population.h"
#include "localserver/serverplayer.h"
#include "localserver/sight.h"
#include "localserver/spoils.h"
#include "localserver/worldstate.h"
#include "qngame/contests/Arena/constData/SuperKingRaceConst.h"
#include "qngame/contests/Arena/constData/WZZFConst.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
/// Rules of maps for contests, where players fight without companions.
constexpr i64 contestRules = RULE_NO_PET | RULE_NO_TRAPS | RULE_NO_ANGER_MAGIC;
i64 rulesOf(i64 map) {
  constexpr i64 arenas[] = {WZZFConst::WZZF_MAP, SuperKingRaceConst::SUPER_KING_MAP, SuperKingRaceConst::SUPREME_MAP};
  return War::on(map) || std::ranges::count(arenas, map) ? contestRules : 0;
}
/// Other players wear what their level allows, and some leave footprints.
s2c::actor_look clothesOf(const s2c::actor_info& who) {
  constexpr i64 weapons = 1010000, clothes = 1020000;  // their digits are explained in Item.h
  constexpr i64 levelsPerGrade = 12, variety = 7;      // variety: people of one level wear so many different grades
  const i64 grade = who.level / levelsPerGrade + who.role_id % variety;
  const i64 piece = personOf(who.look).job * 1000 + grade * 10;
  constexpr i64 redLotus = 79951, affordedFrom = 300;  // redLotus: the effect of a footprint; affordedFrom: a level
  const bool hasFootprint = who.level >= affordedFrom && who.role_id % 5 == 0;
  const i64 footprint = hasFootprint ? redLotus : 0;
  return {who.role_id, {LOOK_BODY, LOOK_WEAPON, LOOK_FOOTPRINT}, {clothes + piece, weapons + piece, footprint}};
}
s2c::actor_info infoOfPlayer(const Session& session, MapCell cell, i64 life, i64 mostLife, const std::string& side) {
  const auto& c = session.character;
  return {.role_id = c.id,
          .kind = ACTOR_PLAYER,
          .name = c.name,
          .pos_x = cell.x,
          .pos_y = cell.y,
          .direction = DIRECTION_DOWN,
          .hp = life,
          .max_hp = mostLife,
          .level = c.level,
          .look = lookOf(playerOf(session)),
          .guild_name = side};
}
}  // namespace

void World::enterMap(i64 map) { enterMap(map, entrance(map)); }
void World::enterMap(i64 map, MapCell at) { enterMap(map, at, rulesOf(map)); }
void World::enterMap(i64 map, MapCell at, i64 rules) {
  if (!getScene(map)) throw Error(text("MapData has no map %s", map));

  // The player leaves the former map.
  endJourney(map);
  std::ignore = Spoils(session).pickAll();  // all loot that the bag has room for comes along: a boss may just have fallen
  const auto* war = War::on(map);
  setPkMode(war);
  rememberWay(map);
  const bool isHealed = isOwnLand(map) && map != state.map;  // before a boss of the player's own, the wounds of an earlier fight heal

  // From here on, the state is that of the new map.
  state.map = map;
  state.rules = rules;
  state.entered = state.now;
  whereabouts.fights = state.halted = false;
  constexpr double plainBlow = 1;
  // In a war, blows against people do less harm, so that the first to strike doesn't always win.
  state.shareOfHarm = war ? shareOfHarmInDuel(mightOf(session, OfPlayer), plainBlow) : 1;
  leaveMapBehind();  // removes who and what was on the former map; the new map's rules say whether summoned beasts come along

  // The player arrives, and then all others.
  const i64 mostLife = i64(mightOf(session, OfPlayer).life());
  const i64 lifeLeft = state.me.info.hp;
  const bool keepsWounds = lifeLeft > 0 && !isHealed;
  const auto cell = freeNear(at, 1);
  whereabouts.map = map;
  whereabouts.at = cell;
  state.me.info = infoOfPlayer(session, cell, keepsWounds ? std::min(lifeLeft, mostLife) : mostLife, mostLife,
                               war ? war->sideOf(session, session.character.id) : "");
  bringSummoned();
  renewCopy(session, map);  // if a young server gives each player a copy of this map, its bosses stand again
  Population(session).populate();
  const bool safe = !state.rules && std::ranges::none_of(state.beings, &Being::isMonster);
  if (safe) state.rules = RULE_NO_PK;

  // The client learns where the player is, and whom they see.
  tell(s2c::enter_map{map, map, state.rules});
  const bool losesNothingByLeaving = map == SuperKingRaceConst::SUPREME_MAP;  // there, players only choose which king to challenge
  state.fight = {.isOver = losesNothingByLeaving};
  tell(state.fight);  // always sent: the client may still show a fight from before the server's restart
  tell(state.me.info);
  tell(s2c::safe_area{safe});
  Combat(session).renewPools();
  showVisitors();
  Spoils(session).tellDigs();
  showWhoIsInSight();
}
void World::leaveMapBehind() {
  std::erase_if(state.beings, [](auto& b) { return !b.isSummoned(); });
  // Summoned beasts rest while the player is on maps that let none in. They may have rested on the last map already.
  auto summoned = std::exchange(state.resting, {});
  if (!state.beings.empty()) summoned = std::exchange(state.beings, {});
  const bool areLetIn = !(state.rules & RULE_NO_PET);  // the rules are already those of the new map
  (areLetIn ? state.beings : state.resting) = std::move(summoned);
  Spoils(session).clearAwayAll();
  state.lasting.clear();
  state.traps.clear();
  state.trail.clear();
  stopGathering();
  Combat(session).setEnemy(Combat::nobody);
  state.looks.clear();
}
void World::stopGathering() {
  constexpr s2c::gathering over{};
  if (std::exchange(state.gathered, 0)) tell(over);
}
/// Summoned beasts come along to the next map. All other beings have been left behind by now.
void World::bringSummoned() {
  for (auto& b : state.beings) {
    const auto at = freeNear(state.me.cell(), 1);
    b.info.pos_x = at.x;
    b.info.pos_y = at.y;
    b.seen = false;
  }
}
/// A war decides whom the player may attack. At its end, the player's own choice from before counts again.
void World::setPkMode(const War* war) {
  const bool atWar = war != nullptr;
  const bool wasAtWar = std::exchange(whereabouts.atWar, atWar);
  if (atWar == wasAtWar) return;
  const i64 modeNow = session.character.part<Characters>().role.getAttr(ROLEATTRIB_PK_MODE);
  const i64 modeBefore = std::exchange(whereabouts.ownPkMode, modeNow);  // at a war's end, this is the mode from before the war
  i64 mode = modeBefore;
  if (war) mode = war->sideOf(session, session.character.id).empty() ? PK_MODE_ALL : PK_MODE_GUILD;
  setAttributes(session, OfPlayer, {ROLEATTRIB_PK_MODE}, {mode});
}
i64 World::getMap() const { return whereabouts.map; }
MapCell World::getCell() const { return state.me.cell(); }

// ---- fights ----

void World::beginFight(i64 map, i64 rules) {
  enterMap(map, entrance(map), rules);
  healAll();  // otherwise players who climb a tower floor by floor would still have their wounds at the next boss
  // Removes everybody but the player's companions.
  std::erase_if(state.beings, [this](auto& b) {
    if (b.goesAlong()) return false;
    if (b.seen) tell(s2c::role_disappear{b.info.role_id});
    return true;
  });
  whereabouts.fights = true;
  tell(s2c::safe_area{.inside = false});
}
/// The strength of a foe for a fight or a sweep: just enough to leave the player the wanted odds or, if these are 0, the monster's own.
static Toughness toughnessOfFoe(Session& session, const MonsterTypeData& monster, double playersOdds) {
  return playersOdds ? toughnessByOdds(session, playersOdds) : Population(session).toughnessOf(monster);
}
void World::fight(i64 map, std::span<const Foes> foes) {
  beginFight(map, rulesOf(map));
  for (auto& [config, num, life, playersOdds] : foes)
    if (const auto monster = getMonster(config))
      for (i64 n = 0; n < num; ++n) {
        const Toughness toughness = toughnessOfFoe(session, *monster, playersOdds);
        Population(session).addOne(*monster, freeNear(state.me.cell(), 7), toughness);
        auto& info = state.beings.back().info;
        info.hp = std::max<i64>(1, i64(double(info.max_hp) * life));
      }
  showWhoIsInSight();
}
void World::sweep(std::span<const Foes> foes) {
  const auto [x, y] = state.me.cell();
  for (auto& [config, num, life, playersOdds] : foes) {
    const auto monster = getMonster(config);
    if (!monster) continue;
    const Toughness toughness = toughnessOfFoe(session, *monster, playersOdds);
    const Being fallen{.info = {.kind = ACTOR_MONSTER, .config_id = config, .pos_x = x, .pos_y = y, .level = monster->level},
                       .rank = Population::rankOf(*monster),
                       .strength = toughness.stature};  // for monsters, `strength` holds the stature
    for (i64 n = 0; n < num; ++n) {
      Spoils(session).bringAll(fallen);
      OnKill::callEach("a kill", [&](auto& onKill) { onKill.tell(session, config); });
    }
  }
}
/// The rival stands beside the player, since one behind the other is hardly seen, and waits until both have seen each other.
void World::duel(i64 map, const Mirror& rival) {
  constexpr double pause = 3;
  beginFight(map, contestRules);  // the same rules on every map: a map without monsters would count as peaceful otherwise
  const Pool full{};
  state.mana = state.soul = state.force[OfPlayer] = state.force[OfHero] = full;
  const auto at = freeNear(cellBeside(state.me.cell(), DIRECTION_RIGHT, 5), 0);
  Population(session).add({.kind = ACTOR_MIRROR,
                           .name = rival.name,
                           .pos_x = at.x,
                           .pos_y = at.y,
                           .level = session.character.level,
                           .look = rival.look,
                           .extra = ACTOR_PLAYER},
                          Population::ordinary, rival.strength);
  const i64 id = state.beings.back().info.role_id;
  state.beings.back().actsAt = state.now + pause;
  state.shareOfHarm = shareOfHarmInDuel(mightOf(session, OfPlayer), Behaviour(session).rivalsHarm());
  showWhoIsInSight();
  if (const i64 job = rival.look / 10; rival.clothes || rival.weapon)
    tell(s2c::actor_look{id, {LOOK_BODY, LOOK_WEAPON}, {wornLook(rival.clothes, job), wornLook(rival.weapon, job)}});
}
void World::protect(const Ward& ward) {
  const auto monster = getMonster(ward.monster);
  if (!monster) return;
  Population(session).addOne(*monster, freeNear(cellBeside(state.me.cell(), DIRECTION_RIGHT, 3), 0), Toughness(1));
  auto& info = state.beings.back().info;
  info.hp = ward.left;
  info.max_hp = ward.life;
  info.owner_id = session.character.id;
  showWhoIsInSight();
}
void World::hurtWard(const Ward& ward) {
  for (auto& b : state.beings) {
    if (!b.isWard()) continue;
    const i64 damage = b.info.hp - ward.left;
    b.info.hp = ward.left;
    tell(s2c::actor_hurt{b.info.role_id, 0, damage, DAMAGE_NORMAL, ward.left});
  }
}
i64 World::countFoes() const {
  return std::ranges::count_if(state.beings, [](auto& b) { return b.isFoe() && !b.isDead(); });
}
double World::shareOfLifeLeft(i64 monster) const {
  double left = 0, whole = 0;
  for (auto& b : state.beings)
    if (b.isFoe() && (!monster || b.info.config_id == monster)) {
      left += double(b.info.hp);
      whole += double(b.info.max_hp);
    }
  return whole > 0 ? left / whole : 0;
}
double World::wholeLifeOfFoes(i64 monster) const {
  double whole = 0;
  for (auto& b : state.beings)
    if (b.isFoe() && b.info.config_id == monster) whole += double(b.info.max_hp);
  return whole;
}
double World::lifeOfPlayer() const { return double(state.me.info.hp) / double(std::max<i64>(1, state.me.info.max_hp)); }
bool World::isBeaten() const { return state.me.isDead(); }
void World::halt() { state.halted = true; }
void World::showFight(const s2c::fight_state& now) {
  if (std::exchange(state.fight, now) != now) tell(now);
}
/// Whether the player would fall long before that boss, even with the hero's help.
bool World::isHopeless(i64 monster) const {
  constexpr double chance = 0.12;
  const auto row = getMonster(monster);
  if (!row) return false;
  const Toughness toughness = Population(session).toughnessOn(getMapIdByBossId(monster), *row);
  const bool losesByPlainBlows = odds(mightOf(session, OfPlayer), mightOfMonster(toughness, row->type)) < chance;
  if (!losesByPlainBlows) return false;
  return toughness > toughnessByOdds(session, fairOdds);  // this also counts skills, by which grown players may win all the same
}
/// Hurts these beings one by one, by index: the fall of one may add others to the list.
template <class Which> static void hurtAll(Session& session, std::vector<Being>& beings, Which which, i64 by, i64 damage) {
  for (size_t i = 0; i < beings.size(); ++i)
    if (which(beings[i])) Combat(session).hurt(beings[i], by, damage, DAMAGE_NORMAL);
}
void World::beatFoes(i64 damage) { hurtAll(session, state.beings, std::mem_fn(&Being::isFoe), state.me.info.role_id, damage); }
void World::beatPeople() { hurtAll(session, state.beings, std::mem_fn(&Being::isPerson), state.me.info.role_id, deadly); }
void World::hurtCompanions(i64 damage) { hurtAll(session, state.beings, std::mem_fn(&Being::goesAlong), 0, damage); }
void World::hurtPlayer(i64 damage) { Combat(session).hurt(state.me, Combat::nobody, damage, DAMAGE_NORMAL); }
void World::bringBack(i64 monster) {
  constexpr double pause = 0.3;  // seconds until it stands again; showWhoIsInSight() takes the corpse off the screen meanwhile
  for (auto& b : state.beings)
    if (b.isMonster() && b.info.config_id == monster && !b.stands()) {
      b.gone = b.isCalledBack = true;  // the corpse disappears now, and Behaviour::vanishOrReturn() does the rest
      b.actsAt = state.now + pause;
    }
}
void World::giveFlag(i64 flag, const std::string& side) {
  for (auto& b : state.beings)
    if (b.isFlag && b.info.config_id == flag) {
      b.info.guild_name = side;
      if (b.seen && !b.isDead()) tell(b.info);
    }
}
/// Gives a guild's new name to all who fight for it, and to its flags: whoever kept the old name would be its enemy.
void World::renameSide(const std::string& before, const std::string& now) {
  const auto rename = [&](Being& b) {
    if (b.info.guild_name.raw() != before) return;
    b.info.guild_name = now;
    if (&b == &state.me || (b.seen && !b.isDead())) tell(b.info);
  };
  rename(state.me);
  std::ranges::for_each(state.beings, rename);
}
List World::getPeople() const {
  List people;
  for (auto& b : state.beings)
    if (b.isPerson() && !b.isDead()) people.push_back(b.info.role_id);
  return people;
}
/// Whether all other defenders have fallen for good.
static bool areOtherDefendersOut(const WorldState& state, const War& war) {
  return std::ranges::all_of(state.beings, [&](auto& b) { return !war.isDefender(b) || war.isOut(b); });
}
/// How many enemies come to the player at once. The last defender meets all of them: with two at once, the fight would go on until the time
/// is up.
static i64 enemiesAtOnce(const WorldState& state) {
  const auto* war = War::on(state.map);
  const bool isLastDefender = war && war->isDefender(state.me) && areOtherDefendersOut(state, *war);
  return isLastDefender ? std::ssize(state.beings) : 2;
}
/// Sends enemies to the player, on foot, from places out of sight. The next ones only follow when these have had the time to arrive, so
/// that the player can strike a flag in between.
void World::sendEnemies() {
  constexpr i64 close = 10;
  constexpr double timeToArrive = 15;  // seconds, more than the way takes: whoever isn't there by then can't get through
  const auto& me = state.me;
  const bool areOnTheWay = std::ranges::any_of(state.beings, [&](auto& b) { return state.now < b.seeksUntil; });
  if (me.isDead() || areOnTheWay) return;

  const auto isEnemy = [&](const Being& b) { return b.fighter && b.stands() && !b.isAllied(me); };
  const auto isClose = [&](const Being& b) { return cellsBetween(b.cell(), me.cell()) <= close; };
  const i64 here = std::ranges::count_if(state.beings, [&](auto& b) { return isEnemy(b) && isClose(b); });
  i64 missing = enemiesAtOnce(state) - here;
  for (auto& b : state.beings) {
    if (missing <= 0) return;
    const bool canBeSent = isEnemy(b) && !isClose(b) && !b.seen;
    if (!canBeSent) continue;
    const auto from = outOfSight();
    if (!from) return;
    b.info.pos_x = from->x;
    b.info.pos_y = from->y;
    b.seeksUntil = state.now + timeToArrive;
    --missing;
  }
}
/// A place out of sight, from where a straight way leads to the player. If there is none, as around a nook, the way may lead around walls.
std::optional<MapCell> World::outOfSight() const {
  constexpr int tries = 60;
  constexpr i64 around = Sight::farX + 1;
  const Sight sight(session);
  const auto me = state.me.cell();
  const auto leadsStraightToPlayer = [&](MapCell at) {
    while (at != me && isFree(at)) at = cellBeside(at, directionTo(at, me));
    return at == me;
  };
  std::optional<MapCell> behindWalls;
  for (int n = 0; n < tries; ++n) {
    const auto at = freeNear(me, around);
    if (sight.isSeen(at)) continue;
    if (leadsStraightToPlayer(at)) return at;
    behindWalls = at;
  }
  return behindWalls;
}
bool World::areDefendersBeaten() const {
  const auto* war = War::on(state.map);
  if (!war || war->defenders.empty()) return false;
  const bool hasPlayerFallen = isBeaten();
  const bool isPlayerDefending = war->isDefender(state.me) && !hasPlayerFallen;
  return !isPlayerDefending && areOtherDefendersOut(state, *war);
}

// ---- the player and who goes along ----

/// Remembers a step of the player and how long it took, so that companions can follow at the same pace.
static void leaveFootstep(WorldState& state, MapCell to) {
  constexpr double usual = 0.25, longest = 0.6;  // seconds
  constexpr size_t remembered = 24;              // footsteps
  const double sinceLastStep = state.now - std::exchange(state.steppedAt, state.now);
  const bool hasRested = sinceLastStep >= longest;  // then the time since the last step isn't what this one took
  state.trail.push_back({to, hasRested ? usual : sinceLastStep});
  if (state.trail.size() > remembered) state.trail.pop_front();
}
void World::walk(MapCell to) {
  auto& me = state.me;
  const i64 far = cellsBetween(me.cell(), to);
  constexpr i64 jump = i64(BattleConsts::ROLE_JUMP_LENGTH / BattleConsts::GRID_LENGTH_H);
  if (me.isDead() || !isFree(to) || far > jump) {
    tell(s2c::actor_move{me.info.role_id, me.info.pos_x, me.info.pos_y, 0});
    return;
  }
  if (to != me.cell()) me.info.direction = directionTo(me.cell(), to);
  me.info.pos_x = to.x;
  me.info.pos_y = to.y;
  whereabouts.at = to;
  leaveFootstep(state, to);
  stopGathering();
  Spoils(session).takeWhatLiesHere();
}
void World::gather(i64 thing) {
  constexpr double gatherTakes = 3;
  constexpr i64 within = 2;
  const auto* lying = find(thing);
  if (state.me.isDead() || !lying || lying->info.kind != ACTOR_INTERACTIVE) return;
  if (cellsBetween(lying->cell(), state.me.cell()) > within) return;
  state.gathered = thing;
  state.gatheredAt = state.now + gatherTakes;
  tell(s2c::gathering{thing, i64(gatherTakes * 1000)});
}
void World::finishGathering() {
  if (!state.gathered || state.now < state.gatheredAt) return;
  auto* lying = find(state.gathered);
  stopGathering();
  if (!lying || state.me.isDead()) return;
  lying->gone = true;
  lying->actsAt = state.now + backAfter;
  const i64 thing = lying->info.config_id;  // read now, as gathering it may lead to another map
  for (auto* source : Gathering::of(session, state.map, thing)) source->gathered(session, thing);
  Population(session).removeThingsNoLongerOffered();  // the feature may have enough now
}
static bool lacksLife(const Being* who) { return who && !who->isDead() && who->info.hp < who->info.max_hp; }
/// Gives back the life of one second, at a pace that brings all life back within `secondsToFull`. An attribute may add to it.
static void recover(Combat& combat, Being* who, i64 secondsToFull) {
  if (!lacksLife(who)) return;
  const i64 life = who->info.max_hp / secondsToFull + i64(combat.mightOfBeing(*who).has[Attr::hp_recover]);
  combat.heal(*who, life);
}
void World::passSecond() {
  constexpr double rest = 5;  // seconds after the last blow, until the player heals faster
  Combat combat(session);
  state.secondAt = state.now;
  showClothes();  // for example, a fight may have ended, and the player rides again
  Casting(session).passSecond();
  combat.adaptLife(state.me);
  for (auto& b : state.beings)
    if (b.goesAlong() && b.info.max_hp) combat.adaptLife(b);
  combat.renewPools();
  constexpr i64 herosSecondsToFull = 100;
  recover(combat, find(session.character.heroId()), herosSecondsToFull);
  const bool isResting = state.now > state.foughtAt + rest;
  const i64 secondsToFull = isResting ? 20 : 200;
  recover(combat, &state.me, secondsToFull);
}
bool World::isHurt() const { return lacksLife(&state.me) || lacksLife(find(session.character.heroId())); }
/// Heals the player and the hero, and nobody else.
void World::healAll() {
  Combat combat(session);
  combat.heal(state.me, state.me.info.max_hp - state.me.info.hp);
  if (auto* hero = find(session.character.heroId())) combat.heal(*hero, hero->info.max_hp - hero->info.hp);
}
/// The player has reached a new level: shows it at both figures, and gives them full life. Only windows show the hero's own level.
void World::levelUp() {
  for (auto* who : {&state.me, find(session.character.heroId())}) {
    if (!who || who->gone) continue;
    const bool isDead = who->isDead();
    who->info.level = session.character.level;
    who->info.max_hp = i64(Combat(session).mightOfBeing(*who).life());
    if (!isDead) who->info.hp = who->info.max_hp;  // the fallen have full life when they come back
    tell(who->info);
  }
}
void World::showName() {
  state.me.info.name = session.character.name;
  tell(state.me.info);
}
/// Whether the player has fallen, fights, or has fought within the last seconds, even if the foe fell at the first blow. Nobody rides
/// meanwhile.
static bool isFighting(const WorldState& state) {
  constexpr double calm = 5;
  return state.enemy || state.me.isDead() || state.now < state.foughtAt + calm;
}
/// The player and the hero look in the world as they do in their windows.
void World::showClothes() {
  const ServerPlayer player(session);
  const bool fights = isFighting(state);
  const auto unlessFaulty = [](auto look) {  // people walk, or have no wings, if the tables of mounts or wings are faulty
    i64 found = 0;
    ::protect("looks", [&] { found = look(); });
    return found;
  };
  const i64 ownRide = fights ? 0 : unlessFaulty([&] { return rideLookOf(player, RoleMount); });
  const i64 heroRide = fights ? 0 : unlessFaulty([&] { return rideLookOf(player, HeroMount); });
  const auto looksOf = [&](bool hero) -> List {
    RoleLook look{.job = player.character(hero).job};
    if (!hero) {
      look.bodyId = ownSkinLook(player, SKIN_CLOTHES);
      look.weaponId = ownSkinLook(player, SKIN_WEAPON);
    }
    dress(look, hero, [&](PackageType package) -> const Package& { return player.package(package); });
    return {look.bodyId, look.weaponId, unlessFaulty([&] { return wingsOf(player, hero); }), hero ? heroRide : ownRide};
  };
  List own = looksOf(OfPlayer);
  own.push_back(suitLevelOf(player.package(PACKAGE_TYPE_ZZZB), ITEM_SORT_ZZZB));
  own.push_back(ownSkinLook(player, SKIN_FOOTPRINT));
  const List ofHero = looksOf(OfHero);
  if (own == state.looks && ofHero == state.heroLooks) return;
  state.looks = own;
  state.heroLooks = ofHero;
  state.rides = ownRide || heroRide;
  tell(s2c::actor_look{state.me.info.role_id, {LOOK_BODY, LOOK_WEAPON, LOOK_WING, LOOK_RIDE, LOOK_SHENQI, LOOK_FOOTPRINT}, own});
  if (hasHero(session)) tell(s2c::actor_look{session.character.heroId(), {LOOK_BODY, LOOK_WEAPON, LOOK_WING, LOOK_RIDE}, ofHero});
}
void World::showHero() {
  if (!state.map) return;
  if (auto* hero = find(session.character.heroId())) {  // a changed hero keeps the wounds, and stays fallen
    hero->info.look = heroLookOf(session);
    if (hero->seen) {
      tell(hero->info);
      showClothes();
    }
  } else {
    Population(session).addHero();
  }
  showWhoIsInSight();
}
/// Removes all followers, and adds those that features name now.
void World::showFollowers() {
  if (!state.map) return;
  std::erase_if(state.beings, [this](auto& b) {
    if (b.follower && b.seen) tell(s2c::role_disappear{b.info.role_id});
    return b.follower != nullptr;
  });
  Population(session).addFollowers();
  showWhoIsInSight();
}
void World::showVisitors() {
  if (!state.map) return;
  std::vector<Visitors::Monster> awaited;
  Visitors::callEach("visiting monsters", [&](auto& visitors) {
    for (auto& monster : visitors.on(session, state.map)) awaited.push_back(monster);
  });
  std::erase_if(state.beings, [&](auto& b) {
    const bool leaves = b.visits && !std::ranges::count(awaited, b.info.config_id, &Visitors::Monster::id);
    if (leaves && b.seen) tell(s2c::role_disappear{b.info.role_id});
    return leaves;
  });
  std::erase_if(awaited, [this](auto& monster) {  // those that stand here already
    return std::ranges::any_of(state.beings, [&](auto& b) { return b.visits && b.info.config_id == monster.id; });
  });
  const size_t others = state.beings.size();
  for (auto& monster : awaited)  // an error, as in the table of monsters, mustn't keep the player from the map
    ::protect("visiting monsters", [&] { Population(session).addMonster(monster.id, monster.at); });
  for (auto& b : std::span(state.beings).subspan(others)) b.visits = true;
}

// ---- time ----

void World::showWhoIsInSight() {
  state.lookedAt = state.now;
  const Sight sight(session);
  for (auto& b : state.beings) {
    const bool isFoeOfFight = whereabouts.fights && b.isFoe();  // always shown, so that nobody has to search the map for the last one
    const bool isShown = !b.gone && (isFoeOfFight || sight.isSeen(b.cell()));
    if (std::exchange(b.seen, isShown) == isShown) continue;
    if (!isShown) {
      tell(s2c::role_disappear{b.info.role_id});
      continue;
    }
    tell(b.info);
    if (b.isPerson()) tell(clothesOf(b.info));
    if (b.info.kind == ACTOR_HERO) state.looks.clear();  // so that showClothes() sends the clothes again
  }
  if (state.looks.empty()) showClothes();
}
/// Ends the fight with an enemy from whom the player has walked away, or who holds up the player's companions, so that they come along.
void World::leaveEnemy() {
  constexpr i64 beyondSpells = 10;  // cells
  constexpr double rest = 1;        // seconds after the last step, from which on the player counts as standing
  const bool hasStopped = state.now >= state.steppedAt + rest;
  if (hasStopped) state.walksAway = false;
  const auto isFarBehind = [&](const Being& b) { return cellsBetween(b.cell(), state.me.cell()) > beyondSpells; };
  const auto follows = [](const Being& b) { return b.goesAlong() && b.stands(); };
  const auto isHeldUp = [&](const Being& b) { return follows(b) && isFarBehind(b); };
  const auto* enemy = find(state.enemy);
  if (!enemy || (!isFarBehind(*enemy) && std::ranges::none_of(state.beings, isHeldUp))) return;
  Combat(session).setEnemy(Combat::nobody);
  state.walksAway = true;  // meanwhile, companions begin no other fight: see Behaviour::enemyOf()
  for (auto& b : state.beings)
    if (follows(b)) b.actsAt = state.now;  // they come along at once
}
void World::tick(double delta) {
  constexpr double second = 1, lookPause = 0.2;
  state.now += delta;
  if (!state.map) return;
  leaveEnemy();  // ends a fight from which the player has walked away
  Behaviour behaviour(session);
  for (size_t i = 0; i < state.beings.size() && !state.halted; ++i)
    if (state.now >= state.beings[i].actsAt || behaviour.isInTheWay(state.beings[i])) behaviour.act(state.beings[i]);
  Spoils(session).bringLoot();
  Spoils(session).clearAway();
  finishGathering();
  const bool mustDismount = state.rides && isFighting(state);
  if (mustDismount) showClothes();  // sends what both look like now, which is without their mounts
  if (state.now >= state.secondAt + second) passSecond();
  if (state.now >= state.lookedAt + lookPause) showWhoIsInSight();
}
