#include "localserver/behaviour.h"

#include "base/chance.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/population.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "localserver/worldstate.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Skill/trained.h"

namespace {
// distances in cells
constexpr i64 monstersNotice = 4;  // from how far monsters attack a player
constexpr i64 rivalsNotice = 10;   // from how far other players attack
constexpr i64 leash = 14;          // a being that is farther from its home forgets its quarrel
constexpr i64 lost = 14;           // a companion that is farther from the player is put beside them
constexpr i64 spellsReach = 5;
// times in seconds
constexpr double monsterStep = 0.5, heroStep = 0.25;
constexpr double blowPause = 1.6;  // from one blow to the next
/// When many monsters surround the player, each waits this many times as long between its blows. Otherwise players would fall while they
/// read a window.
double patienceInCrowd(const WorldState& state) {
  constexpr double room = 3;
  const auto near = std::ranges::count_if(
      state.beings, [&](auto& b) { return b.isMonster() && b.angry && b.stands() && cellsBetween(b.cell(), state.me.cell()) <= 1; });
  return std::max(1., double(near) / room);
}
}  // namespace

void Behaviour::act(Being& b) {
  if (!b.stands()) return returnToLife(b);
  if (b.isFlag) return;
  constexpr double curtain = 2;  // seconds until the picture of the new map has opened: before that, the player doesn't see who strikes
  const bool isMapHidden = state.now < state.entered + curtain, wasStruckHere = b.struckAt >= state.entered;
  if (whereabouts.fights && b.isFoe() && isMapHidden && !wasStruckHere) return;
  const bool isStepping = b.actsAt > state.now && b.actsAt <= state.now + monsterStep;
  if (!isStepping && isInTheWay(b) && stepOutOfTheWay(b)) {
    b.actsAt = state.now + (b.fights() ? monsterStep : heroStep);
    return;
  }
  if (state.now < b.actsAt) return;
  if (b.fights()) return fightOrStroll(b);
  if (b.goesAlong()) accompany(b);  // all others stay where they are
}
bool Behaviour::hidesPlayer(MapCell cell) const { return cell == cellBeside(state.me.cell(), DIRECTION_DOWN); }
bool Behaviour::isHiddenByPlayer(MapCell cell) const { return cell == cellBeside(state.me.cell(), DIRECTION_UP); }
/// Whether this being keeps away from everybody: peaceful players do, and so do robbers, elites and bosses without a quarrel.
static bool avoidsEverybody(const Being& b) {
  const bool isPeaceful = b.isFoe() && !b.angry && !b.fighter;
  return b.info.kind == ACTOR_PLAYER || (isPeaceful && (b.isMirror() || b.rank));
}
/// Whether this being avoids the cell. Companions, fighters in a war and monsters without a quarrel avoid the cell where they would hide
/// the player. Monsters without a quarrel also avoid townspeople, and ordinary monsters the cell where the player would hide them.
bool Behaviour::avoids(const Being& b, MapCell cell) const {
  if (avoidsEverybody(b)) return sight.isCrowded(b, cell);
  const bool isPeaceful = b.isMonster() && !b.angry;
  if ((b.goesAlong() || b.fighter || isPeaceful) && hidesPlayer(cell)) return true;
  if (b.isMonster() && !b.rank && isHiddenByPlayer(cell)) return true;
  return isPeaceful && sight.isAmongTownspeople(cell);
}
/// Whether the being may step on the cell. To get out of a crowd, it may leave a cell that it avoids through other such cells.
bool Behaviour::mayStand(const Being& b, MapCell cell) const {
  return isFree(cell) && !isTaken(cell) && (!avoids(b, cell) || avoids(b, b.cell()));
}
bool Behaviour::isInTheWay(const Being& b) const {
  constexpr double rest = 0.4;  // seconds after the player's last step, until they count as standing; a diagonal step takes a little less
  if (!b.stands() || state.me.isDead() || state.now <= state.steppedAt + rest) return false;
  if (b.cell() == state.me.cell()) return b.fights() || b.goesAlong();
  return avoids(b, b.cell());
}
/// Steps aside, if possible away from where the player is heading.
bool Behaviour::stepOutOfTheWay(Being& b) {
  constexpr i64 around = 3;
  if (avoidsEverybody(b)) return stepAside(b, b.cell(), around);
  const i64 ahead = cellBeside({}, Direction(state.me.info.direction)).x;  // -1: the player is heading left; 1: right
  const bool goesRight = ahead < 0 || (ahead == 0 && below(2));
  const auto stepTo = [&](Direction side) { return step(b, cellBeside(b.cell(), side), heroStep); };
  if (goesRight) return stepTo(DIRECTION_RIGHT) || stepTo(DIRECTION_LEFT);
  return stepTo(DIRECTION_LEFT) || stepTo(DIRECTION_RIGHT);
}
/// First the corpse disappears, later the monster comes back to life. A boss comes back only at its own time. Guards take long enough for
/// the player to get past them to their boss.
void Behaviour::returnToLife(Being& b) {
  if (!b.gone) {
    b.gone = true;
    b.actsAt = state.now + secondsAway(b);
    return;
  }
  if (Population(session).staysAway(b)) {
    b.actsAt = std::numeric_limits<double>::infinity();
    return;
  }
  if (wouldMakePlayerTurnAround(b) || (b.isBoss() && !bossStands(session, b.info.config_id))) {
    b.actsAt = state.now + 1;
    return;
  }
  const auto at = placeToReturn(b);
  b.gone = b.seen = b.angry = b.isBroughtBack = false;
  b.seeksUntil = 0;
  b.info.hp = b.info.max_hp;
  b.info.pos_x = at.x;
  b.info.pos_y = at.y;
  b.actsAt = b.goesAlong() ? state.now : soon(1, 4);
  if (b.info.kind == ACTOR_HERO) setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {1});
}
double Behaviour::secondsAway(const Being& b) const {
  constexpr double lastOfAll = 2, soonBack = 8;
  const auto* war = War::on(state.map);
  if (b.fighter && war->defenders.empty()) return between(4, 10);  // at different times, so that the field is never empty
  // Beginners wait where their task has led them. Grown hunters go on: a pack that came back at once would hold them up.
  const bool isAwaited = comesBackSoon(b) && session.character.level < Population::quickHunter;
  const bool othersStand = std::ranges::any_of(
      state.beings, [&](auto& other) { return other.isMonster() && !other.isDead() && (!isAwaited || sight.isSeen(other.cell())); });
  if (!othersStand && !b.follower) return lastOfAll;  // so that no field stays empty
  return comesBackSoon(b) ? soonBack : backAfter;
}
/// Whether the monster comes back soon after its fall. For grown hunters, all ordinary monsters of the field do. For beginners, only those
/// do that the main task asks for, since beginners wait for them. Guards of bosses always take longer.
bool Behaviour::comesBackSoon(const Being& b) const {
  if (!b.isMonster() || b.rank || getMapIdByBossId(b.info.config_id) != state.map) return false;
  return session.character.level >= Population::quickHunter || getTaskReqData(mainTaskOf(session)).id == b.info.config_id;
}
/// Whether the player, who is on the way to the next pack, would turn around for this monster if it came back now. If the player stands
/// still for a moment, it comes back.
bool Behaviour::wouldMakePlayerTurnAround(const Being& b) const {
  constexpr double waits = 2;
  const bool isOnTour = session.character.level >= Population::quickHunter;
  const bool isUnderWay = isOnTour && state.now < std::max(state.steppedAt, state.foughtAt) + waits;
  return comesBackSoon(b) && isUnderWay && sight.isSeen(b.home) && getScene(state.map)->ai_type != Population::fightsOnTheSpot;
}
/// Where a fallen fighter comes back: mostly near the player, but one in eight of the player's enemies near a flag.
MapCell Behaviour::placeOfNextFight(const Being& b) const {
  std::vector<MapCell> flags;
  for (auto& other : state.beings)
    if (other.isFlag && !b.isAllied(other)) flags.push_back(other.cell());
  if (flags.empty() || b.isAllied(state.me)) return state.me.cell();
  const bool atFlag = below(8) == 0;
  return atFlag ? oneOf(flags) : state.me.cell();
}
/// Where the fallen come back: companions beside the player, fighters in a war out of sight, packs a little way off, others at home.
MapCell Behaviour::placeToReturn(const Being& b) const {
  constexpr i64 close = 8, around = 24;
  constexpr int tries = 40;
  const auto me = state.me.cell();
  if (b.goesAlong()) return freeNear(me, 1);
  MapCell best = isTaken(b.home) ? freeNear(b.home, 1) : b.home;
  if (b.fighter) {
    const MapCell fight = placeOfNextFight(b);
    if (fight != me) best = freeNear(fight, close);
    for (int n = 0; n < tries && sight.isSeen(best); ++n) best = freeNear(fight, around);
  }
  if (b.isMonster() && !b.rank)
    for (int n = 0; n < tries && cellsBetween(best, me) < close; ++n)
      if (const auto at = freeNear(b.home, close); cellsBetween(at, me) > cellsBetween(best, me)) best = at;
  return best;
}
/// How many times the harm of a plain blow a fighter does to that enemy. Fighters for a side hit harder; where lives are
/// unlimited, they hit each other hardest of all.
static double harmInWar(const War& war, const Being& fighter, const Being& enemy) {
  const bool hasSide = !fighter.info.guild_name.empty(), areLivesUnlimited = war.defenders.empty();
  if (!hasSide || enemy.isFlag) return 1;
  if (!areLivesUnlimited) return 2;
  return enemy.fighter ? 6 : 1.7;
}
static constexpr i64 spellsReachInWar = 3;
/// In a war each fighter goes for the nearest enemy. They go for the player only when close or sent to them, and strike the player's
/// companions only in passing. A fighter who meets nobody goes for a flag, but the player's own side leaves flags to the player.
Being* Behaviour::enemyInWar(const Being& fighter) {
  constexpr i64 anyDistance = std::numeric_limits<i64>::max();
  Being* enemy = nullptr;
  i64 nearest = anyDistance;
  const auto farTo = [&](const Being& other) { return cellsBetween(fighter.cell(), other.cell()); };
  const auto consider = [&](Being& other) {
    const bool may = &other != &fighter && other.stands() && !fighter.isAllied(other);
    if (!may || farTo(other) >= nearest || hasStatus(other.info.role_id, STATUS_INVISIBLE)) return;
    enemy = &other;
    nearest = farTo(other);
  };
  const bool isAlly = fighter.isAllied(state.me);
  const auto isPassing = [&](const Being& other) {
    return other.goesAlong() && other.info.max_hp && !isAlly && farTo(other) <= spellsReachInWar;
  };
  const bool seeksPlayer = state.now < fighter.seeksUntil && !state.me.isDead();
  if (seeksPlayer || farTo(state.me) <= rivalsNotice) consider(state.me);
  for (auto& other : state.beings)
    if ((other.fighter && !seeksPlayer) || isPassing(other)) consider(other);
  if (nearest <= rivalsNotice || seeksPlayer || isAlly) return enemy;
  nearest = anyDistance;  // a flag counts even if it is farther off than the enemy
  for (auto& other : state.beings)
    if (other.isFlag) consider(other);
  return enemy;
}
void Behaviour::fightInWar(Being& b) {
  Being* enemy = enemyInWar(b);
  if (!enemy) return stroll(b);
  const i64 far = cellsBetween(b.cell(), enemy->cell());
  const double times = harmInWar(*War::on(state.map), b, *enemy);
  const i64 skill = usualSkillOf(personOf(b.info.look).job), reach = skill ? spellsReachInWar : 1;
  constexpr double sprint = 0.18;  // seconds for a step: less than a player needs who runs away on a mount
  const bool isChase = enemy == &state.me && state.now < state.steppedAt + monsterStep;
  double pace = far > rivalsNotice ? heroStep : monsterStep;  // fighters hurry to a distant fight
  if (isChase) pace = sprint;
  if (hasStatus(b.info.role_id, STATUS_SLOW)) pace *= 2;
  b.actsAt = state.now + pace;
  if (far > reach) {
    step(b, nextCorner(b.cell(), enemy->cell()), pace);
    return;
  }
  if (stepAside(b, enemy->cell(), reach)) return;
  b.actsAt = state.now + blowPause;
  combat.strike(b, *enemy, times, skill);
}
bool Behaviour::isInDuel(const Being& b) const { return b.isMirror() && whereabouts.fights; }
/// Decides whether a monster or another player has a quarrel with the player from now on. Monsters begin one with a player who comes close.
/// Other players begin one now and then, by chance, and end it in the same way.
void Behaviour::chooseMood(Being& b) const {
  const auto& me = state.me;
  const i64 far = cellsBetween(b.cell(), me.cell());
  const bool canBeStruck = !me.isDead() && !hasStatus(me.info.role_id, STATUS_INVISIBLE);
  if (!canBeStruck || cellsBetween(b.cell(), b.home) > leash) b.angry = false;
  if (isInDuel(b)) {
    b.angry = canBeStruck;
  } else if (b.isMonster()) {
    // Ordinary monsters below this level, and all in the town, only strike back and soon forget, so that players can look around.
    constexpr i64 mild = 25;
    constexpr double memory = 6;  // seconds
    const bool isMild = state.map == mainTown || (!b.rank && b.info.level < mild);
    if (isMild && state.now > b.struckAt + memory) b.angry = false;
    if (!isMild && canBeStruck && far <= monstersNotice) b.angry = true;
  } else if (b.isMirror()) {
    constexpr double peace = 60;  // seconds after the player's arrival in which no rival begins a quarrel
    if (far > rivalsNotice || state.now <= state.entered + peace) return;
    const bool changesMind = below(b.angry ? 8 : 4) == 0;
    if (changesMind) b.angry = !b.angry && !me.isDead();
  }
}
/// A place beside the player where a large monster neither hides the player nor is hidden.
MapCell Behaviour::besidePlayer(const Being& b) const {
  const MapCell me = state.me.cell();
  const i64 side = b.info.pos_x < me.x ? -1 : 1;
  const MapCell beside{me.x + side * blowsReach(b.rank), me.y};
  return isFree(beside) ? beside : me;
}
/// Steps to the next place beside the player where no foe hides another.
bool Behaviour::leaveColumn(Being& b, double seconds) {
  if (!b.isMonster() || !sight.isInColumn(b.cell(), &b)) return false;
  const MapCell me = state.me.cell();
  for (int side = 0; side < DIRECTION_NIL; ++side) {
    const MapCell at = cellBeside(b.cell(), Direction(side));
    if (cellsBetween(at, me) != 1 || hidesPlayer(at) || !mayStand(b, at) || sight.isInColumn(at, &b)) continue;
    moveTo(b, at, seconds);
    return true;
  }
  return false;
}
/// How many times the harm of a plain blow a rival does. Rivals have the skills and suits of the player, and a hero if the player has one.
/// So the stronger one of the two wins.
double Behaviour::rivalsHarm() const {
  constexpr double skills = 2.4;      // how many times the harm of a plain blow their skills do, before training
  constexpr double heroBeside = 0.5;  // the share of the hero's blows that counts
  const Might player = mightOf(session, OfPlayer);
  const double hero = hasHero(session) ? mightOf(session, OfHero).impact(player) / player.impact(player) : 0;
  return skills * playerHarm(session) * (1 + heroBeside * hero);
}
/// What monsters and other players do: they strike the player if they have a quarrel with them, and stroll about otherwise. Only in a war
/// they also fight each other.
void Behaviour::fightOrStroll(Being& b) {
  if (b.fighter) return fightInWar(b);
  chooseMood(b);
  if (!b.angry) return stroll(b);
  auto& me = state.me;
  const i64 far = cellsBetween(b.cell(), me.cell());
  const bool isDuel = isInDuel(b), isLarge = b.rank > 0;  // elites and bosses are large
  const double pace = (isDuel ? heroStep : monsterStep) * (hasStatus(b.info.role_id, STATUS_SLOW) ? 2 : 1);
  constexpr double duelPause = 0.8;
  const i64 skill = isDuel ? usualSkillOf(personOf(b.info.look).job) : 0, reach = skill ? spellsReach : blowsReach(b.rank);
  const double pause = isDuel ? duelPause : blowPause * patienceInCrowd(state);
  // Before a monster strikes, it moves to where no figure hides another.
  if (isLarge && far <= reach && stepAside(b, me.cell(), reach)) {
    b.actsAt = state.now + pace;
    return;
  }
  if (far == 1 && !isLarge && leaveColumn(b, pace)) {
    b.actsAt = state.now + pace;
    return;
  }
  const bool overlaps = !far || hidesPlayer(b.cell());  // the monster covers the player, or is covered
  MapCell to = me.cell();
  if (overlaps)
    to = cellBeside(b.cell(), below(2) ? DIRECTION_RIGHT : DIRECTION_LEFT);
  else if (isLarge)
    to = nextCorner(b.cell(), besidePlayer(b));  // the first stretch of the way to the player's side
  const bool hasMoved = (far > reach || overlaps) && step(b, to, pace);
  const bool strikes = far <= reach && !hasMoved;
  b.actsAt = state.now + (strikes ? pause : pace);
  if (strikes) combat.strike(b, victimOf(b), isDuel ? rivalsHarm() : 1, skill);
}
/// Whom a monster or a rival strikes: mostly the player, now and then a pet right beside it. Monsters sometimes also strike the hero there.
Being& Behaviour::victimOf(const Being& monster) {
  const i64 choice = below(4);
  const bool wantsPet = choice == 0, wantsHero = choice == 1 && monster.isMonster();
  const auto other = std::ranges::find_if(state.beings, [&](auto& b) {
    const bool isWanted = (wantsPet && b.follower) || (wantsHero && b.info.kind == ACTOR_HERO);
    return isWanted && b.info.hp > 0 && !b.gone && cellsBetween(b.cell(), monster.cell()) <= 1;
  });
  return other == state.beings.end() ? state.me : *other;
}
/// Whether the being would step from the open behind a wall, a house or a tree, or, as a foe, into one column with another foe.
bool Behaviour::wouldBeHidden(const Being& b, MapCell at) const {
  return (sight.isOpen(b.cell()) && !sight.isOpen(at)) || (b.isFoe() && sight.isInColumn(at, &b));
}
void Behaviour::stroll(Being& b) {
  const i64 far = cellsBetween(b.cell(), b.home);
  const bool isHome = far <= 3;
  const auto to = isHome ? cellBeside(b.cell(), Direction(below(DIRECTION_NIL))) : b.home;
  if (!isHome || !wouldBeHidden(b, to)) step(b, to, monsterStep);
  const bool isNearer = cellsBetween(b.cell(), b.home) < far;  // if it hasn't come nearer, somebody stands in the way
  b.actsAt = isHome || !isNearer ? soon(3, 9) : state.now + monsterStep;
}
/// The enemy of the hero, a pet or a summoned beast: the player's enemy, or else the nearest monster that has a quarrel with the player.
/// Soon after a fight on this map, the hero and summoned beasts also attack other monsters near the player, since the player's enemy has
/// often fallen before they get there. Pets with Temper::hunts need no fight before that. In the town, companions begin no fight. While the
/// player hides, they attack nobody: a foe that can't see the player would stand still until they had beaten it.
Being* Behaviour::enemyOf(const Being& companion, bool hunts) {
  const bool onlyFollows = companion.follower && !companion.info.max_hp;
  if (onlyFollows || hasStatus(state.me.info.role_id, STATUS_INVISIBLE)) return nullptr;
  auto* enemy = find(state.enemy);
  if (enemy && !enemy->isDead()) return enemy;
  if (state.walksAway) return nullptr;  // companions who stopped to strike at pursuers would be left behind
  constexpr double lately = 8;
  constexpr i64 packInView = 8;
  const bool isLeftBehind = cellsBetween(companion.cell(), state.me.cell()) > packInView;  // the player has gone on without this companion
  const bool hasFought = state.foughtAt > state.entered && state.now < state.foughtAt + lately;  // whether there has just been a fight here
  const bool huntsAlong = (hunts || companion.isSummoned() || companion.info.kind == ACTOR_HERO) && hasFought && !isLeftBehind;
  const bool begins = (hunts || huntsAlong) && state.map != mainTown;
  const i64 around = huntsAlong ? packInView : monstersNotice;
  const auto mayStrike = [&](const Being& b) {
    if (!b.isMonster() || b.isAllied(state.me) || !b.stands()) return false;
    return (begins || b.angry) && cellsBetween(b.cell(), state.me.cell()) <= around;
  };
  const auto farTo = [&](const Being& b) { return cellsBetween(b.cell(), companion.cell()); };
  Being* nearest = nullptr;
  for (auto& b : state.beings)
    if (mayStrike(b) && (!nearest || farTo(b) < farTo(*nearest))) nearest = &b;
  return nearest;
}
void Behaviour::accompany(Being& b) {
  const auto temper = b.follower && b.follower->temper ? b.follower->temper(session) : Follower::Temper();
  auto* enemy = enemyOf(b, temper.hunts);
  const auto me = state.me.cell();
  const double stepSeconds = heroStep / (1 + mightOf(session, b.info.kind == ACTOR_HERO).share(Attr::move_speed));
  b.actsAt = state.now + stepSeconds;
  constexpr double atOnce = 0;
  if (cellsBetween(b.cell(), me) > lost) return moveTo(b, freeNear(me, 1), atOnce);
  if (!enemy) return follow(b);
  fightAlong(b, *enemy, temper, stepSeconds);
}
void Behaviour::fightAlong(Being& b, Being& enemy, const Follower::Temper& temper, double stepSeconds) {
  const bool isHero = b.info.kind == ACTOR_HERO, casts = isHero && heroOf(session).job != Warrior;
  // Beside a large enemy with its back to a wall, the only room may be behind the player. The companion must be able to strike from there.
  const i64 close = blowsReach(enemy.rank), reach = casts ? spellsReach : close + (enemy.rank ? 2 : 1);
  if (cellsBetween(b.cell(), enemy.cell()) > reach) return approach(b, enemy, reach, stepSeconds);
  if (!casts && stepAside(b, enemy.cell(), reach, {.within = close})) return;
  if (stepAside(b, enemy.cell(), reach)) return;
  const double learnt = isHero ? heroHarm(session) * harmOfSuits(ServerPlayer(session), OfHero) : 1;
  b.actsAt = state.now + blowPause * temper.pause;
  const i64 struck = enemy.info.role_id;  // read now, since a fall may move the list of beings in memory
  combat.strike(b, enemy, temper.power * learnt, isHero ? skillOfHero(session) : 0);
  if (temper.stuns && below(10000) < temper.stuns) combat.stun(struck);
}
/// Goes around those who stand in the way, such as the player between a wall and the enemy. Single steps towards the enemy would only lead
/// to and fro.
void Behaviour::approach(Being& b, const Being& enemy, i64 reach, double seconds) {
  const MapCell to = nextCorner(b.cell(), enemy.cell()), ahead = cellBeside(b.cell(), directionTo(b.cell(), to));
  const bool isBarred = !mayStand(b, ahead);
  if (isBarred && stepAside(b, enemy.cell(), cellsBetween(b.cell(), enemy.cell()), {.within = reach})) return;
  step(b, to, seconds);
}
/// How many companions keep closer to the player than this one.
i64 Behaviour::countNearer(const Being& b) const {
  const auto order = [](const Being& who) { return std::pair(Sight::yieldRank(who), who.info.role_id); };
  return std::ranges::count_if(state.beings, [&](auto& other) { return other.goesAlong() && !other.gone && order(other) < order(b); });
}
/// Whether somebody blocks the cell. The player's companions don't: they make way.
bool Behaviour::isBlocked(MapCell cell) const {
  return std::ranges::any_of(state.beings, [cell](auto& other) { return !other.gone && !other.goesAlong() && other.cell() == cell; });
}
/// Where the way runs up or down the screen, followers in single file would hide each other. So they keep to the left and the right of it
/// in turn.
MapCell Behaviour::besideTheWay(const Being& b, MapCell footstep) const {
  constexpr size_t lately = 4;
  const auto& trail = state.trail;
  if (trail.size() <= lately) return footstep;
  const MapCell from = trail[trail.size() - 1 - lately].cell, to = trail.back().cell;
  if (std::abs(to.y - from.y) <= std::abs(to.x - from.x)) return footstep;
  const auto side = countNearer(b) % 2 ? DIRECTION_RIGHT : DIRECTION_LEFT;
  const auto beside =
      cellBeside(footstep, side, isBlocked(cellBeside(footstep, side)) ? 2 : 1);  // if somebody stands there, one cell farther out
  return isFree(beside) ? beside : footstep;
}
/// The latest of the player's footsteps that a companion can reach by one step, or the next one if it stands there already; null if it is
/// beside none. A companion that lags behind passes over footsteps on which somebody stands.
const Footstep* Behaviour::nextFootstep(const Being& b, bool lags) const {
  const auto& trail = state.trail;
  const auto placeAt = [&](const Footstep& foot) { return besideTheWay(b, foot.cell); };
  auto next = std::ranges::find_if(trail.rbegin(), trail.rend(), [&](auto& foot) { return cellsBetween(placeAt(foot), b.cell()) <= 1; });
  if (next == trail.rend()) return nullptr;
  if (next != trail.rbegin() && placeAt(*next) == b.cell()) --next;
  while (lags && next != trail.rbegin() && isBlocked(placeAt(*next))) --next;
  return &*next;
}
/// Steps towards a place near the player where nobody hides another, if possible in the open. Returns false if there is none, or the
/// companion stands on one.
bool Behaviour::standBesidePlayer(Being& b, i64 within) {
  for (const bool inTheOpen : {true, false})
    for (const i64 farthest : {within, within + 2})
      if (stepAside(b, state.me.cell(), farthest, {.inTheOpen = inTheOpen})) return true;
  return false;
}
/// Walks in the player's footsteps. Each step is as quick as the player's was, so that nobody lags behind or gets stuck where the player
/// came through. Companions far behind hurry and those close by take their time, so that all move evenly.
void Behaviour::follow(Being& b) {
  constexpr double attentive = 0.05, leap = 0.5;         // seconds: until the companion looks again, and for a leap over several cells
  constexpr double hurry = 0.1, quickest = 0.6;          // by which share each cell behind shortens a step, and how short it can get
  const i64 room = 2 + countNearer(b) + b.isSummoned();  // the distance that this companion keeps; a summoned beast needs more
  const i64 far = cellsBetween(b.cell(), state.me.cell());
  b.actsAt = state.now + attentive;
  const bool playerRests = state.now > state.steppedAt + 2 * heroStep;
  const bool isClose = far < room || (far == room && state.now > state.steppedAt + heroStep);
  if (isClose || (playerRests && far <= room + 2)) {
    if (playerRests && standBesidePlayer(b, room)) b.actsAt = state.now + heroStep;
    return;
  }
  const bool lags = far > room + 1;
  const Footstep* foot = nextFootstep(b, lags);
  const MapCell to = foot ? besideTheWay(b, foot->cell) : nextCorner(b.cell(), state.me.cell());
  if (foot && cellsBetween(to, b.cell()) > 1) {
    b.actsAt = state.now + leap;
    return moveTo(b, to, leap);
  }
  const MapCell ahead = cellBeside(b.cell(), directionTo(b.cell(), to));
  if (far <= room + 2 && sight.clash(b, ahead, state.me)) return;  // wait: the player will soon be farther on
  const double pace = (foot ? foot->took : heroStep) * std::max(quickest, 1 - hurry * double(far - room - 1));
  if (step(b, to, pace)) b.actsAt = state.now + pace;
}
/// Takes a step towards the nearest place, at most `farthest` cells from `from`, where nobody hides another. Returns false if there is no
/// such place, or if the being stands on one already. The nearest place is the one with the shortest way around all who stand there: by the
/// straight distance, the being would walk up to somebody who stands in its way, and turn back.
bool Behaviour::stepAside(Being& b, MapCell from, i64 farthest, PlaceWanted wanted) {
  const i64 across = 2 * farthest + 1;
  const MapCell start = b.cell();
  const auto isGood = [&](MapCell at) {
    const bool isInFire = b.goesAlong() && std::ranges::count(state.traps, at, &WorldState::Trap::cell);
    return cellsBetween(at, from) <= wanted.within && !isInFire && !sight.isCrowded(b, at) && (!wanted.inTheOpen || sight.isOpen(at));
  };
  if (isGood(start)) return false;
  struct Way {
    MapCell end;
    Direction begins;
  };
  std::vector<Way> ways{{start, DIRECTION_NIL}};     // the shortest come first
  std::vector<bool> known(size_t(across * across));  // by cell: whether a way leads there already
  const auto indexOf = [&](MapCell c) { return size_t((c.x - from.x + farthest) * across + c.y - from.y + farthest); };
  for (size_t n = 0; n < ways.size(); ++n)
    for (const Direction side : {DIRECTION_LEFT, DIRECTION_RIGHT, DIRECTION_DOWN, DIRECTION_UP, DIRECTION_LEFT_DOWN, DIRECTION_LEFT_UP,
                                 DIRECTION_RIGHT_UP, DIRECTION_RIGHT_DOWN}) {
      const Way way = ways[n];  // a copy, since the list grows
      const MapCell next = cellBeside(way.end, side);
      if (cellsBetween(next, from) > farthest || known[indexOf(next)] || !mayStand(b, next)) continue;
      known[indexOf(next)] = true;
      const Direction firstStep = n ? way.begins : side;
      ways.push_back({next, firstStep});
      if (!isGood(next)) continue;
      b.info.direction = firstStep;
      moveTo(b, cellBeside(start, firstStep), b.fights() ? monsterStep : heroStep);
      return true;
    }
  return false;
}
void Behaviour::moveTo(Being& b, MapCell cell, double seconds) {
  b.info.pos_x = cell.x;
  b.info.pos_y = cell.y;
  if (b.seen) tell(s2c::actor_move{b.info.role_id, cell.x, cell.y, i64(seconds * 1000)});
}
/// Takes a step to the free cell that is nearest to the direct way.
bool Behaviour::step(Being& b, MapCell towards, double seconds) {
  const auto ahead = directionTo(b.cell(), towards);
  if (ahead == DIRECTION_NIL) return false;
  std::optional<int> way;             // the direction of the best step so far
  for (int turn : {0, 1, 7, 2, 6}) {  // in eighths of a circle
    const bool isDetour = turn == 2 || turn == 6;
    const int direction = (ahead + turn) % 8;
    const auto next = cellBeside(b.cell(), Direction(direction));
    if ((way && isDetour) || !mayStand(b, next)) continue;
    const bool isHidden = b.isFoe() && wouldBeHidden(b, next);
    if (!way || !isHidden) way = direction;
    if (!isHidden) break;
  }
  if (!way) return false;
  b.info.direction = *way;
  moveTo(b, cellBeside(b.cell(), Direction(b.info.direction)), seconds);
  return true;
}
