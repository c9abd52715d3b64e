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
constexpr i64 monstersNotice = 4;     // from how far monsters attack a player
constexpr i64 rivalsNotice = 10;      // from how far other players attack
constexpr i64 leash = 14;             // a being that is farther from its home forgets its quarrel
constexpr i64 farthestFollower = 14;  // a companion that is farther from the player is put beside them
constexpr i64 spellsReach = 5;
constexpr i64 packInView = 8;  // from how far companions attack the rest of a pack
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
  if (!b.stands()) return vanishOrReturn(b);
  if (b.isFlag || waitsForCurtain(b)) return;
  // A being that acts again this soon may still be on its last step. In a longer pause, as after a blow, it may make way.
  const bool isStepping = b.actsAt > state.now && b.actsAt <= state.now + monsterStep;
  if (!isStepping && isInTheWay(b) && stepOutOfTheWay(b)) {
    b.actsAt = state.now + (b.fights() ? monsterStep : heroStep);
    return;
  }
  if (state.now < b.actsAt) return;
  if (b.fights()) return fightOrStroll(b);
  if (b.goesAlong()) accompany(b);  // all others stay where they are
}
/// Whether a foe holds back because the player doesn't see the new map yet. A foe that the player has struck there strikes back at once.
bool Behaviour::waitsForCurtain(const Being& b) const {
  constexpr double curtain = 2;  // seconds from the player's arrival until the picture of the map has opened
  const bool isMapHidden = state.now < state.entered + curtain;
  const bool wasStruckHere = b.struckAt >= state.entered;
  return whereabouts.fights && b.isFoe() && isMapHidden && !wasStruckHere;
}
bool Behaviour::hidesPlayer(MapCell cell) const { return cell == cellBeside(state.me.cell(), DIRECTION_DOWN); }
bool Behaviour::isHiddenByPlayer(MapCell cell) const { return cell == cellBeside(state.me.cell(), DIRECTION_UP); }
/// Whether this being keeps away from everybody: passers-by do, and so do rivals, elites and bosses that have no quarrel with the player.
static bool avoidsEverybody(const Being& b) {
  const bool isPasserBy = b.info.kind == ACTOR_PLAYER;  // another player who never fights
  if (isPasserBy) return true;
  const bool isPeacefulFoe = b.isFoe() && !b.angry && !b.fighter;
  const bool isRival = b.isMirror();
  const bool isEliteOrBoss = b.rank != 0;
  return isPeacefulFoe && (isRival || isEliteOrBoss);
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
  const bool canMakeWay = b.fights() || b.goesAlong();  // all others never move
  if (b.cell() == state.me.cell()) return canMakeWay;
  return avoids(b, b.cell());  // b stands where it wouldn't go now
}
/// Steps aside, if possible away from where the player is heading.
bool Behaviour::stepOutOfTheWay(Being& b) {
  constexpr i64 around = 3;
  if (avoidsEverybody(b)) return stepAside(b, b.cell(), around);
  const i64 playersWay = cellBeside({}, Direction(state.me.info.direction)).x;  // -1: left; 1: right; 0: straight up or down
  const auto tossCoin = [] { return below(2) == 1; };
  const bool goesRight = playersWay ? playersWay < 0 : tossCoin();
  const auto stepTo = [&](Direction side) { return step(b, cellBeside(b.cell(), side), heroStep); };
  if (goesRight) return stepTo(DIRECTION_RIGHT) || stepTo(DIRECTION_LEFT);
  return stepTo(DIRECTION_LEFT) || stepTo(DIRECTION_RIGHT);
}
/// First the corpse disappears, later the monster comes back to life. A boss comes back only at its own time. Guards take long enough for
/// the player to get past them to their boss.
void Behaviour::vanishOrReturn(Being& b) {
  if (!b.gone) {
    b.gone = true;
    b.actsAt = state.now + secondsUntilBack(b);
    return;
  }
  if (Population(session).neverComesBack(b)) {
    b.actsAt = std::numeric_limits<double>::infinity();
    return;
  }
  if (wouldMakePlayerTurnAround(b) || (b.isBoss() && !bossStands(session, b.info.config_id))) {
    b.actsAt = state.now + 1;
    return;
  }
  const auto at = placeToReturn(b);
  b.gone = b.seen = b.angry = b.isCalledBack = false;
  b.seeksUntil = 0;
  b.info.hp = b.info.max_hp;
  b.info.pos_x = at.x;
  b.info.pos_y = at.y;
  b.actsAt = b.goesAlong() ? state.now : soon(1, 4);
  if (b.info.kind == ACTOR_HERO) setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {1});
}
double Behaviour::secondsUntilBack(const Being& b) const {
  constexpr double inEmptyField = 2, soonBack = 8;
  const auto* war = War::on(state.map);
  const bool areLivesUnlimited = war && !war->limitsLives();
  if (b.fighter && areLivesUnlimited) return between(4, 10);  // at different times, so that the field is never empty
  const bool isAwaited = comesBackSoon(b) && session.character.level < Population::quickHunter;
  const auto keepsPlayerBusy = [&](const Being& other) {
    if (!other.isMonster() || other.isDead()) return false;
    if (isAwaited) return sight.isSeen(other.cell());  // a beginner waits for b on the spot, and doesn't go to monsters farther off
    return true;
  };
  const bool isFieldEmpty = std::ranges::none_of(state.beings, keepsPlayerBusy);
  if (isFieldEmpty && !b.follower) return inEmptyField;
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
  const bool isOnTour = session.character.level >= Population::quickHunter;  // beginners wait where they are
  const bool isUnderWay = isOnTour && state.now < std::max(state.steppedAt, state.foughtAt) + waits;
  return comesBackSoon(b) && isUnderWay && sight.isSeen(b.home) && !getScene(state.map)->isFoughtOnTheSpot();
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
    const MapCell fightAt = placeOfNextFight(b);
    const bool isAtFlag = fightAt != me;
    if (isAtFlag) best = freeNear(fightAt, close);  // fighters who go for the player come from their home
    for (int n = 0; n < tries && sight.isSeen(best); ++n) best = freeNear(fightAt, around);
  }
  if (b.isMonster() && !b.rank)
    for (int n = 0; n < tries && cellsBetween(best, me) < close; ++n)
      if (const auto at = freeNear(b.home, close); cellsBetween(at, me) > cellsBetween(best, me)) best = at;
  return best;
}
/// The harm of a fighter's blow in a war, as a multiple of a plain blow's. These factors are a matter of tuning, not a rule of the game.
static double harmFactorInWar(const War& war, const Being& fighter, const Being& enemy) {
  const bool fightsForASide = !fighter.info.guild_name.empty();
  if (!fightsForASide || enemy.isFlag) return 1;
  constexpr double whereLivesAreLimited = 2;
  if (war.limitsLives()) return whereLivesAreLimited;
  // Fighters who always come back may fell each other quickly, but not the player.
  constexpr double toOtherFighters = 6, toPlayerAndCompanions = 1.7;
  return enemy.fighter ? toOtherFighters : toPlayerAndCompanions;
}
static constexpr i64 spellsReachInWar = 3;
/// In a war each fighter goes for the nearest enemy. They go for the player only when close or sent to them, and strike the player's
/// companions only in passing. A fighter who meets nobody goes for a flag, but the player's own side leaves flags to the player.
Being* Behaviour::enemyInWar(const Being& fighter) {
  const auto farTo = [&](const Being& other) { return cellsBetween(fighter.cell(), other.cell()); };
  const auto nearestOf = [&](std::vector<Being*> enemies) -> Being* {
    std::erase_if(enemies, [&](Being* enemy) {
      const bool canBeStruck = enemy->stands() && !hasStatus(enemy->info.role_id, STATUS_INVISIBLE);
      return enemy == &fighter || fighter.isAllied(*enemy) || !canBeStruck;
    });
    const auto nearest = std::ranges::min_element(enemies, {}, [&](Being* enemy) { return farTo(*enemy); });
    return nearest == enemies.end() ? nullptr : *nearest;
  };
  const bool isOnPlayersSide = fighter.isAllied(state.me);
  const bool seeksPlayer = state.now < fighter.seeksUntil && !state.me.isDead();

  std::vector<Being*> enemies, flags;
  if (seeksPlayer || farTo(state.me) <= rivalsNotice) enemies.push_back(&state.me);
  for (auto& other : state.beings) {
    const bool isRival = other.fighter && !seeksPlayer;               // a fighter who is sent to the player leaves other fighters alone
    const bool isCompanion = other.goesAlong() && other.info.max_hp;  // those without life only follow the player
    const bool isInPassing = isCompanion && !isOnPlayersSide && farTo(other) <= spellsReachInWar;
    if (isRival || isInPassing) enemies.push_back(&other);
    if (other.isFlag) flags.push_back(&other);
  }
  Being* const enemy = nearestOf(std::move(enemies));
  if (seeksPlayer || isOnPlayersSide) return enemy;
  if (enemy && farTo(*enemy) <= rivalsNotice) return enemy;
  Being* const flag = nearestOf(std::move(flags));  // preferred to an enemy so far off
  return flag ? flag : enemy;
}
/// Seconds that a fighter in a war takes for a step towards its enemy.
double Behaviour::paceInWar(const Being& fighter, const Being& enemy) const {
  constexpr double sprint = 0.18;  // less than a player needs who runs away on a mount
  const bool isChase = &enemy == &state.me && state.now < state.steppedAt + monsterStep;
  const bool isDistant = cellsBetween(fighter.cell(), enemy.cell()) > rivalsNotice;
  double pace = monsterStep;
  if (isChase)
    pace = sprint;
  else if (isDistant)
    pace = heroStep;
  return hasStatus(fighter.info.role_id, STATUS_SLOW) ? 2 * pace : pace;
}
void Behaviour::fightInWar(Being& b) {
  Being* enemy = enemyInWar(b);
  if (!enemy) return stroll(b);
  const i64 skill = usualSkillOf(personOf(b.info.look).job);
  const i64 reach = skill ? spellsReachInWar : 1;
  const double pace = paceInWar(b, *enemy);
  b.actsAt = state.now + pace;
  if (cellsBetween(b.cell(), enemy->cell()) > reach) {
    step(b, nextCorner(b.cell(), enemy->cell()), pace);
    return;
  }
  if (stepAside(b, enemy->cell(), reach)) return;
  b.actsAt = state.now + blowPause;
  combat.strike(b, *enemy, harmFactorInWar(*War::on(state.map), b, *enemy), skill);
}
bool Behaviour::isInDuel(const Being& b) const { return b.isMirror() && whereabouts.fights; }
/// Decides whether a monster or another player has a quarrel with the player from now on. Monsters begin one with a player who comes close.
/// Other players begin one now and then, by chance, and end it in the same way.
void Behaviour::chooseMood(Being& b) const {
  const auto& me = state.me;
  const i64 far = cellsBetween(b.cell(), me.cell());
  const bool canBeStruck = !me.isDead() && !hasStatus(me.info.role_id, STATUS_INVISIBLE);
  if (isInDuel(b)) {
    b.angry = canBeStruck;
    return;
  }
  if (!canBeStruck || cellsBetween(b.cell(), b.home) > leash) b.angry = false;
  if (b.isMonster()) {
    // Ordinary monsters below this level, and all in the town, only strike back and soon forget, so that players can look around.
    constexpr i64 mild = 25;
    constexpr double memory = 6;  // seconds
    const bool isMild = state.map == mainTown || (!b.rank && b.info.level < mild);
    if (isMild && state.now > b.struckAt + memory) b.angry = false;
    if (!isMild && canBeStruck && far <= monstersNotice) b.angry = true;
    return;
  }
  constexpr double peace = 60;  // seconds after the player's arrival in which no rival begins a quarrel
  if (!b.isMirror() || far > rivalsNotice || state.now <= state.entered + peace) return;
  const bool changesMind = below(b.angry ? 8 : 4) == 0;
  if (changesMind) b.angry = !b.angry && !me.isDead();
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
  if (!b.isMonster() || !sight.isInColumnWithFoe(b.cell(), &b)) return false;
  const MapCell me = state.me.cell();
  for (int side = 0; side < DIRECTION_NIL; ++side) {
    const MapCell at = cellBeside(b.cell(), Direction(side));
    if (cellsBetween(at, me) != 1 || hidesPlayer(at) || !mayStand(b, at) || sight.isInColumnWithFoe(at, &b)) continue;
    moveTo(b, at, seconds);
    return true;
  }
  return false;
}
/// The harm of a rival's blow in a duel, as a multiple of a plain blow's. Rivals count as having the player's own skills and suits, and a
/// hero if the player has one. So what decides the duel is who has the better attributes.
double Behaviour::rivalsHarm() const {
  constexpr double skills = 2.4;      // the harm of a skill without training, as a multiple of a plain blow's
  constexpr double heroBeside = 0.5;  // the share of the hero's blows that counts
  const Might player = mightOf(session, OfPlayer);
  const double hero = hasHero(session) ? mightOf(session, OfHero).impact(player) / player.impact(player) : 0;
  return skills * blowFactorOfPlayer(session) * (1 + heroBeside * hero);
}
/// Moves an angry monster or rival to where it can strike the player and no figure hides another. Returns false if it stays where it is.
bool Behaviour::takePosition(Being& b, i64 reach, double pace) {
  const MapCell me = state.me.cell();
  const i64 distance = cellsBetween(b.cell(), me);
  const bool isLarge = b.rank > 0;  // elites and bosses are large
  if (isLarge && distance <= reach && stepAside(b, me, reach)) return true;
  if (!isLarge && distance == 1 && leaveColumn(b, pace)) return true;
  const bool overlaps = distance == 0 || hidesPlayer(b.cell());
  if (overlaps) return step(b, cellBeside(b.cell(), below(2) ? DIRECTION_RIGHT : DIRECTION_LEFT), pace);
  if (distance <= reach) return false;
  return step(b, isLarge ? nextCorner(b.cell(), besidePlayer(b)) : me, pace);
}
/// What monsters and other players do: they strike the player if they have a quarrel with them, and stroll about otherwise. Only in a war
/// they also fight each other.
void Behaviour::fightOrStroll(Being& b) {
  if (b.fighter) return fightInWar(b);
  chooseMood(b);
  if (!b.angry) return stroll(b);
  const bool isDuel = isInDuel(b);
  const i64 skill = isDuel ? usualSkillOf(personOf(b.info.look).job) : 0;
  const i64 reach = skill ? spellsReach : blowsReach(b.rank);
  const double pace = (isDuel ? heroStep : monsterStep) * (hasStatus(b.info.role_id, STATUS_SLOW) ? 2 : 1);
  const bool hasMoved = takePosition(b, reach, pace);
  if (hasMoved || cellsBetween(b.cell(), state.me.cell()) > reach) {
    b.actsAt = state.now + pace;
    return;
  }
  constexpr double duelPause = 0.8;
  b.actsAt = state.now + (isDuel ? duelPause : blowPause * patienceInCrowd(state));
  combat.strike(b, victimOf(b), isDuel ? rivalsHarm() : 1, skill);
}
/// Whom a monster or a rival strikes: mostly the player, now and then a pet right beside it. Monsters sometimes also strike the hero there.
Being& Behaviour::victimOf(const Being& monster) {
  const i64 choice = below(4);
  const bool wantsPet = choice == 0;
  const bool wantsHero = choice == 1 && monster.isMonster();
  const auto other = std::ranges::find_if(state.beings, [&](auto& b) {
    const bool isWanted = (wantsPet && b.follower) || (wantsHero && b.info.kind == ACTOR_HERO);
    return isWanted && b.info.hp > 0 && !b.gone && cellsBetween(b.cell(), monster.cell()) <= 1;
  });
  return other == state.beings.end() ? state.me : *other;
}
/// Whether the being would step from the open behind a wall, a house or a tree, or, as a foe, into one column with another foe.
bool Behaviour::wouldBeHidden(const Being& b, MapCell at) const {
  return (sight.isOpen(b.cell()) && !sight.isOpen(at)) || (b.isFoe() && sight.isInColumnWithFoe(at, &b));
}
void Behaviour::stroll(Being& b) {
  const i64 far = cellsBetween(b.cell(), b.home);
  const bool isHome = far <= 3;
  if (isHome) {
    const auto randomDirection = Direction(below(DIRECTION_NIL));
    const MapCell to = cellBeside(b.cell(), randomDirection);
    if (!wouldBeHidden(b, to)) step(b, to, monsterStep);
    b.actsAt = soon(3, 9);
    return;
  }
  step(b, b.home, monsterStep);
  const bool isNearer = cellsBetween(b.cell(), b.home) < far;  // if it hasn't come nearer, somebody stands in the way
  b.actsAt = isNearer ? state.now + monsterStep : soon(3, 9);
}
/// The enemy of the hero, a pet or a summoned beast: the player's enemy, or else a monster that the companion chooses itself. While the
/// player hides, companions attack nobody: a foe that can't see the player would stand still until they had beaten it.
Being* Behaviour::enemyOf(const Being& companion, bool attacksFirst) {
  const bool onlyFollows = companion.follower && !companion.info.max_hp;
  if (onlyFollows || hasStatus(state.me.info.role_id, STATUS_INVISIBLE)) return nullptr;
  auto* enemy = find(state.enemy);
  if (enemy && !enemy->isDead()) return enemy;
  if (state.walksAway) return nullptr;  // companions who stopped to strike at pursuers would be left behind
  return nearestPrey(companion, attacksFirst);
}
/// Whether the companion goes on with the rest of the pack after the player's fight. The player's enemy has often fallen before a companion
/// gets there.
bool Behaviour::goesOnWithPack(const Being& companion, bool attacksFirst) const {
  constexpr double lately = 8;
  const bool onlyDefends = !attacksFirst && !companion.isSummoned() && companion.info.kind != ACTOR_HERO;  // as some pets do
  const bool hasJustFought = state.foughtAt > state.entered && state.now < state.foughtAt + lately;
  return !onlyDefends && hasJustFought && cellsBetween(companion.cell(), state.me.cell()) <= packInView;
}
/// The nearest of the monsters around the player that a companion attacks by itself.
Being* Behaviour::nearestPrey(const Being& companion, bool attacksFirst) {
  const bool goesOn = goesOnWithPack(companion, attacksFirst);
  const bool attacksPeaceful = (attacksFirst || goesOn) && state.map != mainTown;
  const i64 farthest = goesOn ? packInView : monstersNotice;  // from the player
  const auto farTo = [&](const Being& b) { return cellsBetween(b.cell(), companion.cell()); };
  Being* nearest = nullptr;
  for (auto& b : state.beings) {
    if (!b.isMonster() || b.isAllied(state.me) || !b.stands()) continue;
    if (!b.angry && !attacksPeaceful) continue;
    if (cellsBetween(b.cell(), state.me.cell()) > farthest) continue;
    if (!nearest || farTo(b) < farTo(*nearest)) nearest = &b;
  }
  return nearest;
}
void Behaviour::accompany(Being& b) {
  const auto temper = b.follower && b.follower->temper ? b.follower->temper(session) : Follower::Temper();
  auto* enemy = enemyOf(b, temper.hunts);
  const auto me = state.me.cell();
  const double stepSeconds = heroStep / (1 + mightOf(session, b.info.kind == ACTOR_HERO).share(Attr::move_speed));
  b.actsAt = state.now + stepSeconds;
  constexpr double atOnce = 0;
  if (cellsBetween(b.cell(), me) > farthestFollower) return moveTo(b, freeNear(me, 1), atOnce);
  if (!enemy) return follow(b);
  fightAlong(b, *enemy, temper, stepSeconds);
}
void Behaviour::fightAlong(Being& b, Being& enemy, const Follower::Temper& temper, double stepSeconds) {
  const bool isHero = b.info.kind == ACTOR_HERO;
  const bool casts = isHero && heroOf(session).job != Warrior;
  const i64 besideEnemy = blowsReach(enemy.rank);
  // If the enemy has its back to a wall, the only room may be behind the player. A companion there is twice as far off.
  const i64 behindPlayer = 2 * besideEnemy;
  const i64 reach = casts ? spellsReach : behindPlayer;
  if (cellsBetween(b.cell(), enemy.cell()) > reach) return approach(b, enemy, reach, stepSeconds);
  // Whoever strikes by hand looks for a place right beside the enemy first. After that, any place within reach will do.
  if (!casts && stepAside(b, enemy.cell(), reach, {.within = besideEnemy})) return;
  if (stepAside(b, enemy.cell(), reach)) return;
  const double learnt = isHero ? blowFactorOfHero(session) * blowFactorOfSuits(ServerPlayer(session), OfHero) : 1;
  b.actsAt = state.now + blowPause * temper.pause;
  const i64 struck = enemy.info.role_id;  // read now, since a fall may move the list of beings in memory
  combat.strike(b, enemy, temper.power * learnt, isHero ? skillOfHero(session) : 0);
  if (temper.stuns && below(10000) < temper.stuns) combat.stun(struck);
}
/// Goes around those who stand in the way, such as the player between a wall and the enemy. Single steps towards the enemy would only lead
/// to and fro.
void Behaviour::approach(Being& b, const Being& enemy, i64 reach, double seconds) {
  const MapCell to = nextCorner(b.cell(), enemy.cell());
  const MapCell ahead = cellBeside(b.cell(), directionTo(b.cell(), to));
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
  const MapCell from = trail[trail.size() - 1 - lately].cell;
  const MapCell to = trail.back().cell;
  if (std::abs(to.y - from.y) <= std::abs(to.x - from.x)) return footstep;
  const auto side = countNearer(b) % 2 ? DIRECTION_RIGHT : DIRECTION_LEFT;
  const bool isTaken = isBlocked(cellBeside(footstep, side));
  const MapCell beside = cellBeside(footstep, side, isTaken ? 2 : 1);
  return isFree(beside) ? beside : footstep;
}
/// The player's footstep to which a companion goes next; null if none is within a step of it.
const Footstep* Behaviour::nextFootstep(const Being& b, bool lags) const {
  const auto& trail = state.trail;  // the latest footstep comes last
  const auto placeAt = [&](i64 n) { return besideTheWay(b, trail[size_t(n)].cell); };
  const i64 latest = std::ssize(trail) - 1;
  i64 next = latest;
  while (next >= 0 && cellsBetween(placeAt(next), b.cell()) > 1) --next;
  if (next < 0) return nullptr;
  const bool hasReachedIt = placeAt(next) == b.cell();
  if (hasReachedIt && next < latest) ++next;
  // A companion that lags behind passes over footsteps on which somebody stands.
  while (lags && next < latest && isBlocked(placeAt(next))) ++next;
  return &trail[size_t(next)];
}
/// Steps towards a place near the player where the companion neither hides somebody nor is hidden, if possible in the open. Returns false
/// if there is no such place, or if the companion stands on one already.
bool Behaviour::standBesidePlayer(Being& b, i64 within) {
  for (const bool inTheOpen : {true, false})
    for (const i64 farthest : {within, within + 2})
      if (stepAside(b, state.me.cell(), farthest, {.inTheOpen = inTheOpen})) return true;
  return false;
}
/// Keeps a companion near the player, but at a distance that leaves room for the other companions.
void Behaviour::follow(Being& b) {
  constexpr double untilNextLook = 0.05;                 // seconds
  const i64 room = 2 + countNearer(b) + b.isSummoned();  // the distance to keep; a summoned beast needs more
  const i64 behind = cellsBetween(b.cell(), state.me.cell()) - room;
  b.actsAt = state.now + untilNextLook;
  const bool playerPauses = state.now > state.steppedAt + heroStep;
  const bool playerRests = state.now > state.steppedAt + 2 * heroStep;
  // The longer the player stands still, the farther off a companion may stay.
  i64 mostBehind = -1;  // while the player walks, a companion goes on even at the right distance
  if (playerPauses) mostBehind = 0;
  if (playerRests) mostBehind = 2;
  const bool isNearEnough = behind <= mostBehind;
  if (!isNearEnough) return walkAfterPlayer(b, behind);
  if (playerRests && standBesidePlayer(b, room)) b.actsAt = state.now + heroStep;
}
/// Walks in the player's footsteps, so that the companion doesn't get stuck where the player came through. Each step is as quick as the
/// player's was, but a companion far behind hurries, and one close by takes its time.
/// behind: how many cells the companion is farther from the player than it should be.
void Behaviour::walkAfterPlayer(Being& b, i64 behind) {
  const bool lags = behind > 1;
  const Footstep* foot = nextFootstep(b, lags);
  const MapCell to = foot ? besideTheWay(b, foot->cell) : nextCorner(b.cell(), state.me.cell());
  const bool mustLeap = foot && cellsBetween(to, b.cell()) > 1;
  if (mustLeap) {
    constexpr double leap = 0.5;
    b.actsAt = state.now + leap;
    return moveTo(b, to, leap);
  }
  const MapCell ahead = cellBeside(b.cell(), directionTo(b.cell(), to));
  if (behind <= 2 && sight.wouldOverlap(b, ahead, state.me)) return;  // wait: the player will soon be farther on
  constexpr double hurry = 0.1, quickest = 0.6;  // by which share each cell behind shortens a step, and how short it can get
  const double pace = (foot ? foot->took : heroStep) * std::max(quickest, 1 - hurry * double(behind - 1));
  if (step(b, to, pace)) b.actsAt = state.now + pace;
}
/// Takes a step towards the nearest place where nobody hides another, at most `wanted.within` cells from `from`. The way there may lead up
/// to `farthest` cells from `from`. Returns false if there is no such place, or if the being stands on one already.
bool Behaviour::stepAside(Being& b, MapCell from, i64 farthest, PlaceWanted wanted) {
  const auto isGood = [&](MapCell at) {
    if (cellsBetween(at, from) > wanted.within || sight.isCrowded(b, at)) return false;
    const bool avoidsFire = b.goesAlong();  // foes may step into the player's walls of fire, which harm them
    if (avoidsFire && std::ranges::count(state.traps, at, &WorldState::Trap::cell)) return false;
    return !wanted.inTheOpen || sight.isOpen(at);
  };
  if (isGood(b.cell())) return false;
  const auto direction = wayToNearest(b, from, farthest, isGood);
  if (!direction) return false;
  b.info.direction = *direction;
  moveTo(b, cellBeside(b.cell(), *direction), b.fights() ? monsterStep : heroStep);
  return true;
}
/// The direction of the first step to the nearest good place, at most `farthest` cells from `from`. The nearest place is the one with the
/// shortest way around all who stand there: by the straight distance, the being would walk up to somebody in its way, and turn back.
std::optional<Direction> Behaviour::wayToNearest(const Being& b, MapCell from, i64 farthest,
                                                 const std::function<bool(MapCell)>& isGood) const {
  struct Way {
    MapCell end;
    Direction firstStep;
  };
  std::vector<Way> ways{{b.cell(), DIRECTION_NIL}};  // the shortest come first
  const i64 across = 2 * farthest + 1;
  std::vector<bool> known(size_t(across * across));  // by cell: whether a way leads there already
  const auto indexOf = [&](MapCell c) { return size_t((c.x - from.x + farthest) * across + c.y - from.y + farthest); };
  for (size_t n = 0; n < ways.size(); ++n)
    for (const Direction side : {DIRECTION_LEFT, DIRECTION_RIGHT, DIRECTION_DOWN, DIRECTION_UP, DIRECTION_LEFT_DOWN, DIRECTION_LEFT_UP,
                                 DIRECTION_RIGHT_UP, DIRECTION_RIGHT_DOWN}) {
      const MapCell next = cellBeside(ways[n].end, side);
      if (cellsBetween(next, from) > farthest || known[indexOf(next)] || !mayStand(b, next)) continue;
      const Direction firstStep = n ? ways[n].firstStep : side;
      if (isGood(next)) return firstStep;
      known[indexOf(next)] = true;
      ways.push_back({next, firstStep});
    }
  return {};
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
  const auto direction = freeDirection(b, ahead);
  if (!direction) return false;
  b.info.direction = *direction;
  moveTo(b, cellBeside(b.cell(), *direction), seconds);
  return true;
}
/// The direction nearest to `ahead` in which the next cell is free. A foe goes where the player couldn't see it only if there is no better
/// cell ahead.
std::optional<Direction> Behaviour::freeDirection(const Being& b, Direction ahead) const {
  const auto turned = [ahead](int eighths) { return Direction((ahead + eighths + 8) % 8); };  // by eighths of a circle
  const auto mayGo = [&](Direction way) { return mayStand(b, cellBeside(b.cell(), way)); };
  std::optional<Direction> hidden;
  for (const Direction way : {ahead, turned(1), turned(-1)}) {
    if (!mayGo(way)) continue;
    const bool isHidden = b.isFoe() && wouldBeHidden(b, cellBeside(b.cell(), way));
    if (!isHidden) return way;
    if (!hidden) hidden = way;
  }
  if (hidden) return hidden;
  for (const Direction detour : {turned(2), turned(-2)})
    if (mayGo(detour)) return detour;
  return {};
}
