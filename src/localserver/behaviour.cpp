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
constexpr i64 alarmed = 4, envious = 10, leash = 14, lost = 14;  // cells
constexpr i64 spellsReach = 5;
constexpr double monsterStep = 0.5, heroStep = 0.25, blowPause = 1.6, soonBack = 2, backForTheQuick = 8;
/// When many monsters surround the player, each waits this many times as long between its blows. Otherwise players would fall while they
/// read a window.
double crowdAround(const WorldState& state) {
  constexpr double room = 3;
  const auto near = std::ranges::count_if(state.beings, [&](auto& b) {
    return b.isMonster() && b.angry && !b.isDead() && !b.gone && cellsBetween(b.cell(), state.me.cell()) <= 1;
  });
  return std::max(1., double(near) / room);
}
}  // namespace

void Behaviour::live(Being& b) {
  if (b.isDead() || b.gone) return returnToLife(b);
  if (b.isFlag) return;
  constexpr double curtain = 2;  // seconds until the picture of the new map has opened: before that, the player doesn't see who strikes
  if (stay.fights && b.isFoe() && b.struckAt < state.entered && state.now < state.entered + curtain) return;
  const bool isStepping = b.actsAt > state.now && b.actsAt <= state.now + monsterStep;
  if (!isStepping && isInTheWay(b) && stepOutOfTheWay(b)) {
    b.actsAt = state.now + (b.fights() ? monsterStep : heroStep);
    return;
  }
  if (state.now < b.actsAt) return;
  if (b.fights()) return prowl(b);
  if (b.goesAlong()) accompany(b);  // all others stay where they are
}
bool Behaviour::hidesPlayer(MapCell cell) const { return cell == cellBeside(state.me.cell(), DIRECTION_DOWN); }
bool Behaviour::isHiddenByPlayer(MapCell cell) const { return cell == cellBeside(state.me.cell(), DIRECTION_UP); }
/// Whether this being keeps clear of everybody: other players do, and so do elites and bosses without a quarrel.
static bool keepsClear(const Being& b) {
  const bool isPeaceful = b.isFoe() && !b.angry && !b.fighter;
  return b.info.kind == ACTOR_PLAYER || (isPeaceful && (b.isMirror() || b.rank));
}
/// Whether this being avoids the cell. Companions of the player and fighters in a war never hide the player, nor do monsters without a
/// quarrel, which also leave townspeople alone. Ordinary monsters don't stand right behind the player either, where they would be hidden.
bool Behaviour::keepsOff(const Being& b, MapCell cell) const {
  if (keepsClear(b)) return sight.isCrowded(b, cell);
  const bool isPeaceful = b.isMonster() && !b.angry;
  if ((b.goesAlong() || b.fighter || isPeaceful) && hidesPlayer(cell)) return true;
  if (b.isMonster() && !b.rank && isHiddenByPlayer(cell)) return true;
  return isPeaceful && sight.isAmongTownspeople(cell);
}
/// A being on a cell that it should avoid may go on through others like it, to find its way out of a crowd.
bool Behaviour::mayStand(const Being& b, MapCell cell) const {
  return isFree(cell) && !isTaken(cell) && (!keepsOff(b, cell) || keepsOff(b, b.cell()));
}
bool Behaviour::isInTheWay(const Being& b) const {
  constexpr double stands = 0.4;  // seconds; a diagonal step takes less, so a player who has stood for less may only be passing
  if (b.gone || b.isDead() || state.me.isDead() || state.now <= state.steppedAt + stands) return false;
  return b.cell() == state.me.cell() ? b.fights() || b.goesAlong() : keepsOff(b, b.cell());
}
/// Steps aside, but not in the direction in which the player is heading.
bool Behaviour::stepOutOfTheWay(Being& b) {
  constexpr i64 around = 3;
  if (keepsClear(b)) return stepAside(b, b.cell(), around);
  const i64 ahead = cellBeside({}, Direction(state.me.info.direction)).x;
  const bool right = ahead < 0 || (ahead == 0 && below(2));
  const auto stepTo = [&](Direction side) { return step(b, cellBeside(b.cell(), side), heroStep); };
  return stepTo(right ? DIRECTION_RIGHT : DIRECTION_LEFT) || stepTo(right ? DIRECTION_LEFT : DIRECTION_RIGHT);
}
/// First the corpse disappears, later the monster comes back to life. A boss comes back only at its own time. Guards take long enough for
/// the player to get past them to their boss.
void Behaviour::returnToLife(Being& b) {
  if (!b.gone) {
    b.gone = true;
    b.actsAt = state.now + absence(b);
    return;
  }
  if (Population(session).staysAway(b)) {
    b.actsAt = std::numeric_limits<double>::infinity();
    return;
  }
  if (wouldCallBack(b) || (b.rank == 2 && !bossStands(session, b.info.config_id))) {
    b.actsAt = state.now + 1;
    return;
  }
  const auto at = placeToReturn(b);
  b.gone = b.seen = b.angry = b.isCalled = false;
  b.seeksUntil = 0;
  b.info.hp = b.info.max_hp;
  b.info.pos_x = at.x;
  b.info.pos_y = at.y;
  b.actsAt = b.goesAlong() ? state.now : soon(1, 4);
  if (b.info.kind == ACTOR_HERO) setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {1});
}
double Behaviour::absence(const Being& b) const {
  const auto* war = War::on(state.map);
  if (b.fighter && war->defenders.empty()) return between(4, 10);  // at different times, so that the field is never empty
  // Beginners wait where their task has led them. Grown hunters go on: a pack that came back at once would hold them up.
  const bool quick = isQuick(b), isAwaited = quick && session.character.level < Population::quickHunter;
  const bool others = std::ranges::any_of(
      state.beings, [&](auto& other) { return other.isMonster() && !other.isDead() && (!isAwaited || sight.isSeen(other.cell())); });
  if (!others && !b.follower) return soonBack;  // brings the last monster back soon, so that no field stays empty
  return quick ? backForTheQuick : backAfter;
}
/// Whether the monster comes back soon after its fall. For grown hunters, all of the field's own monsters do. For beginners, only those do
/// that the main task asks for: otherwise beginners would stand on an empty field after each pack. Guards of bosses always take longer.
bool Behaviour::isQuick(const Being& b) const {
  if (!b.isMonster() || b.rank || getMapIdByBossId(b.info.config_id) != state.map) return false;
  return session.character.level >= Population::quickHunter || getTaskReqData(mainTaskOf(session)).id == b.info.config_id;
}
/// Whether the player, who is on the way to the next pack, would turn around for this monster if it came back now. It does come back for
/// players who wait for it.
bool Behaviour::wouldCallBack(const Being& b) const {
  constexpr double waits = 2;
  const bool isOnTour = session.character.level >= Population::quickHunter;
  const bool isUnderWay = isOnTour && state.now < std::max(state.steppedAt, state.foughtAt) + waits;
  return isQuick(b) && isUnderWay && sight.isSeen(b.home) && getScene(state.map)->ai_type != Population::fightsOnTheSpot;
}
/// Where a fallen fighter comes back: mostly near the player, but one in eight of the player's enemies near a flag.
MapCell Behaviour::nextBattle(const Being& b) const {
  std::vector<MapCell> flags;
  for (auto& other : state.beings)
    if (other.isFlag && !b.isAllied(other)) flags.push_back(other.cell());
  constexpr i64 oneOfSo = 8;  // below(8) is 0, and so leads to a flag, in one of eight cases
  return flags.empty() || b.isAllied(state.me) || below(oneOfSo) ? state.me.cell() : oneOf(flags);
}
/// Nobody appears out of nothing beside the player: people come back out of sight and walk in, packs come back a little way off.
MapCell Behaviour::placeToReturn(const Being& b) const {
  constexpr i64 close = 8, around = 24;
  constexpr int tries = 40;
  const auto me = state.me.cell();
  if (b.goesAlong()) return freeNear(me, 1);
  MapCell best = isTaken(b.home) ? freeNear(b.home, 1) : b.home;
  const MapCell battle = b.fighter ? nextBattle(b) : me;
  if (battle != me) best = freeNear(battle, close);
  if (b.fighter)
    for (int n = 0; n < tries && sight.isSeen(best); ++n) best = freeNear(battle, around);
  if (b.isMonster() && !b.rank)
    for (int n = 0; n < tries && cellsBetween(best, me) < close; ++n)
      if (const auto at = freeNear(b.home, close); cellsBetween(at, me) > cellsBetween(best, me)) best = at;
  return best;
}
/// How many times the harm of a plain blow a fighter does to that enemy. Fighters for a side hit harder.
static double harmInWar(const War& war, const Being& fighter, const Being& enemy) {
  const bool hasSide = !fighter.info.guild_name.empty(), isLong = war.defenders.empty();  // isLong: lives are unlimited
  if (!hasSide || enemy.isFlag) return 1;
  if (!isLong) return 2;
  return enemy.fighter ? 6 : 1.7;
}
/// In a war each fighter goes for the nearest enemy. They go for the player only when close or called, and strike the player's companions
/// only in passing. A fighter who meets nobody goes for a flag, but the player's own side leaves flags to the player.
void Behaviour::battle(Being& b) {
  constexpr i64 spellsFrom = 3;
  Being* enemy = nullptr;
  i64 far = std::numeric_limits<i64>::max();
  const auto look = [&](Being& other) {
    const i64 away = cellsBetween(b.cell(), other.cell());
    const bool may = &other != &b && !other.gone && !other.isDead() && !b.isAllied(other);
    if (may && away < far && !hasStatus(other.info.role_id, STATUS_INVISIBLE)) {
      enemy = &other;
      far = away;
    }
  };
  const auto isPassing = [&](Being& other) {
    return other.goesAlong() && other.info.max_hp && !b.isAllied(state.me) && cellsBetween(b.cell(), other.cell()) <= spellsFrom;
  };
  const auto lookForFlag = [&] {
    far = std::numeric_limits<i64>::max();  // forgets the enemy's distance, so that a flag counts even if it is farther off
    for (auto& other : state.beings)
      if (other.isFlag) look(other);
  };
  const bool seeks = state.now < b.seeksUntil && !state.me.isDead();
  if (seeks || cellsBetween(b.cell(), state.me.cell()) <= envious) look(state.me);
  for (auto& other : state.beings)
    if ((other.fighter && !seeks) || isPassing(other)) look(other);
  if (far > envious && !seeks && !b.isAllied(state.me)) lookForFlag();
  if (!enemy) return stroll(b);
  const double harm = harmInWar(*War::on(state.map), b, *enemy);
  const i64 skill = usualSkillOf(b.info.look / 10), reach = skill ? spellsFrom : 1;
  constexpr double sprint = 0.18;  // seconds for a step: less than a player needs who runs away on a mount
  const bool isChase = enemy == &state.me && state.now < state.steppedAt + monsterStep;
  const double slowed = hasStatus(b.info.role_id, STATUS_SLOW) ? 2 : 1;
  const double pace = slowed * (isChase ? sprint : far > envious ? heroStep : monsterStep);  // fighters hurry to a distant fight, too
  b.actsAt = state.now + pace;
  if (far > reach) {
    step(b, wayTo(b.cell(), enemy->cell()), pace);
    return;
  }
  if (stepAside(b, enemy->cell(), reach)) return;
  b.actsAt = state.now + blowPause;
  combat.strike(b, *enemy, harm, skill);
}
bool Behaviour::duels(const Being& b) const { return b.isMirror() && stay.fights; }
/// Decides whether the monster or rival has a quarrel with the player from now on.
void Behaviour::chooseMood(Being& b) const {
  const auto& me = state.me;
  const i64 far = cellsBetween(b.cell(), me.cell());
  const bool hidden = hasStatus(me.info.role_id, STATUS_INVISIBLE);
  if (me.isDead() || hidden || cellsBetween(b.cell(), b.home) > leash) b.angry = false;
  constexpr i64 mild = 25;  // below this level, and in the town, monsters only strike back and soon forget, so that players can look around
  constexpr double memory = 6;
  const bool isMild = b.isMonster() && (state.map == mainTown || (!b.rank && b.info.level < mild));
  if (isMild && state.now > b.struckAt + memory) b.angry = false;
  const bool begins = b.isMonster() && far <= alarmed && !isMild;
  if (!me.isDead() && !hidden && (duels(b) || begins)) b.angry = true;
  constexpr double peace = 60;  // seconds after the player's arrival in which no rival attacks
  const bool envies = b.isMirror() && !duels(b) && far <= envious && state.now > state.entered + peace;
  if (envies && below(b.angry ? 8 : 4) == 0) b.angry = !b.angry && !me.isDead();
}
/// A place beside the player where a large monster neither hides the player nor is hidden.
MapCell Behaviour::besidePlayer(const Being& b) const {
  const MapCell me = state.me.cell(), beside{me.x + (b.info.pos_x < me.x ? -1 : 1) * blowsReach(b.rank), me.y};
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
  constexpr double skills = 2.4, heroBeside = 0.5;
  const Might player = mightOf(session, OfPlayer);
  const double hero = hasHero(session) ? mightOf(session, OfHero).impact(player) / player.impact(player) : 0;
  return skills * playerHarm(session) * (1 + heroBeside * hero);
}
void Behaviour::prowl(Being& b) {
  if (b.fighter) return battle(b);
  chooseMood(b);
  if (!b.angry) return stroll(b);
  auto& me = state.me;
  const i64 far = cellsBetween(b.cell(), me.cell());
  const bool isDuel = duels(b);
  const double pace = (isDuel ? heroStep : monsterStep) * (hasStatus(b.info.role_id, STATUS_SLOW) ? 2 : 1);
  constexpr double duelPause = 0.8;
  const i64 skill = isDuel ? usualSkillOf(b.info.look / 10) : 0, reach = skill ? spellsReach : blowsReach(b.rank);
  const double pause = isDuel ? duelPause : blowPause * crowdAround(state);
  if (b.rank && far <= reach && stepAside(b, me.cell(), reach)) {
    b.actsAt = state.now + pace;
    return;
  }
  if (far == 1 && !b.rank && leaveColumn(b, pace)) {
    b.actsAt = state.now + pace;
    return;
  }
  const bool hides = !far || hidesPlayer(b.cell());  // the monster covers the player, or is covered
  const auto to = hides    ? cellBeside(b.cell(), below(2) ? DIRECTION_RIGHT : DIRECTION_LEFT)
                  : b.rank ? wayTo(b.cell(), besidePlayer(b))
                           : me.cell();
  const bool goes = (far > reach || hides) && step(b, to, pace), strikes = far <= reach && !goes;
  b.actsAt = state.now + (strikes ? pause : pace);
  if (strikes) combat.strike(b, victimOf(b), isDuel ? rivalsHarm() : 1, skill);
}
/// Whom a monster or a rival strikes: mostly the player, now and then a pet or the hero who stands in the way.
Being& Behaviour::victimOf(const Being& monster) {
  const i64 who = below(4);
  const auto other = std::ranges::find_if(state.beings, [&](auto& b) {
    const bool may = who == 0 ? b.follower != nullptr : who == 1 && b.info.kind == ACTOR_HERO && monster.isMonster();
    return may && b.info.hp > 0 && !b.gone && cellsBetween(b.cell(), monster.cell()) <= 1;
  });
  return other == state.beings.end() ? state.me : *other;
}
/// Whether the monster would be hidden at that place, and isn't yet: below leaves, behind a wall, or in one column with another foe.
bool Behaviour::wouldHide(const Being& b, MapCell at) const {
  return (sight.isOpen(b.cell()) && !sight.isOpen(at)) || (b.isFoe() && sight.isInColumn(at, &b));
}
void Behaviour::stroll(Being& b) {
  const i64 far = cellsBetween(b.cell(), b.home);
  const bool home = far <= 3;
  const auto to = home ? cellBeside(b.cell(), Direction(below(DIRECTION_NIL))) : b.home;
  if (!home || !wouldHide(b, to)) step(b, to, monsterStep);
  const bool isNearer = cellsBetween(b.cell(), b.home) < far;  // if it hasn't come nearer, somebody stands in the way
  b.actsAt = home || !isNearer ? soon(3, 9) : state.now + monsterStep;
}
/// The enemy of the hero, a pet or a summoned beast: the player's enemy, or else the nearest monster that comes for the player, even before
/// its first blow, as while the player picks up loot. During a hunt they attack the next monster of the pack by themselves, since the
/// player's enemy has often fallen before they get there. On a new map, which the player doesn't see at once, they wait until the player
/// begins. While the player hides, they attack nobody: a foe that can't see the player would stand still until they had beaten it.
Being* Behaviour::foeOf(const Being& fellow, bool hunts) {
  if ((fellow.follower && !fellow.info.max_hp) || hasStatus(state.me.info.role_id, STATUS_INVISIBLE)) return nullptr;
  auto* enemy = find(state.enemy);
  if (enemy && !enemy->isDead()) return enemy;
  if (state.leaves) return nullptr;  // companions who stopped to strike at pursuers would be left behind
  constexpr double lately = 8;
  constexpr i64 packInView = 8;
  const bool isLeftBehind = cellsBetween(fellow.cell(), state.me.cell()) > packInView;  // the player has gone on without this companion
  const bool hasFought = state.foughtAt > state.entered && state.now < state.foughtAt + lately;  // whether there was a fight on this map
  const bool huntsAlong = (hunts || fellow.isSummoned() || fellow.info.kind == ACTOR_HERO) && hasFought && !isLeftBehind;
  const bool begins = (hunts || huntsAlong) && state.map != mainTown;
  const i64 around = huntsAlong ? packInView : alarmed;
  Being* nearest = nullptr;
  for (auto& b : state.beings) {
    const bool may = b.isMonster() && !b.isAllied(state.me) && (begins || b.angry) && !b.gone && !b.isDead() &&
                     cellsBetween(b.cell(), state.me.cell()) <= around;
    if (may && (!nearest || cellsBetween(b.cell(), fellow.cell()) < cellsBetween(nearest->cell(), fellow.cell()))) nearest = &b;
  }
  return nearest;
}
void Behaviour::accompany(Being& b) {
  const auto temper = b.follower && b.follower->temper ? b.follower->temper(session) : Follower::Temper();
  auto* enemy = foeOf(b, temper.hunts);
  const auto me = state.me.cell();
  const double pause = heroStep / (1 + mightOf(session, b.info.kind == ACTOR_HERO).share(Attr::move_speed));
  b.actsAt = state.now + pause;
  if (cellsBetween(b.cell(), me) > lost) {
    moveTo(b, freeNear(me, 1), 0);
  } else if (enemy) {
    const bool isHero = b.info.kind == ACTOR_HERO, casts = isHero && heroOf(session).job != Warrior;
    // Beside a large enemy with its back to a wall, the only room may be behind the player. The companion must be able to strike from
    // there.
    const i64 close = blowsReach(enemy->rank), reach = casts ? spellsReach : close + (enemy->rank ? 2 : 1);
    const i64 far = cellsBetween(b.cell(), enemy->cell());
    if (far > reach) return approach(b, *enemy, reach, pause);
    if (!casts && stepAside(b, enemy->cell(), reach, {.within = close})) return;
    if (stepAside(b, enemy->cell(), reach)) return;
    const double learnt = isHero ? heroHarm(session) * harmOfSuits(ServerPlayer(session), OfHero) : 1;
    b.actsAt = state.now + blowPause * temper.pause;
    const i64 struck = enemy->info.role_id;
    combat.strike(b, *enemy, temper.power * learnt, isHero ? skillOfHero(session) : 0);
    if (temper.stuns && below(10000) < temper.stuns) combat.stun(struck);
  } else {
    follow(b);
  }
}
/// Goes around those who stand in the way, such as the player between a wall and the enemy. Single steps towards the enemy would only lead
/// to and fro.
void Behaviour::approach(Being& b, const Being& enemy, i64 reach, double seconds) {
  const MapCell to = wayTo(b.cell(), enemy.cell()), ahead = cellBeside(b.cell(), directionTo(b.cell(), to));
  if (mayStand(b, ahead) || !stepAside(b, enemy.cell(), cellsBetween(b.cell(), enemy.cell()), {.within = reach})) step(b, to, seconds);
}
i64 Behaviour::countBefore(const Being& b) const {
  const auto place = [](const Being& who) { return std::pair(Sight::yieldRank(who), who.info.role_id); };
  return std::ranges::count_if(state.beings, [&](auto& other) { return other.goesAlong() && !other.gone && place(other) < place(b); });
}
/// Whether somebody blocks the cell. The player's companions don't: they make way.
bool Behaviour::isBlocked(MapCell cell) const {
  return std::ranges::any_of(state.beings, [cell](auto& other) { return !other.gone && !other.goesAlong() && other.cell() == cell; });
}
/// Where the way runs up or down the screen, followers in single file would hide each other. So they keep to the left and the right of it
/// in turn.
MapCell Behaviour::besideTheWay(const Being& b, MapCell foot) const {
  constexpr size_t lately = 4;
  const auto& trail = state.trail;
  if (trail.size() <= lately) return foot;
  const MapCell from = trail[trail.size() - 1 - lately].cell, to = trail.back().cell;
  if (std::abs(to.y - from.y) <= std::abs(to.x - from.x)) return foot;
  const auto side = countBefore(b) % 2 ? DIRECTION_RIGHT : DIRECTION_LEFT;
  const auto beside = cellBeside(foot, side, isBlocked(cellBeside(foot, side)) ? 2 : 1);  // if somebody stands there, one cell farther out
  return isFree(beside) ? beside : foot;
}
/// Walks in the player's footsteps. Each step is as quick as the player's was, so that nobody lags behind or gets stuck where the player
/// came through. Companions far behind hurry and those close by take their time, so that all move evenly.
void Behaviour::follow(Being& b) {
  constexpr double attentive = 0.05, leap = 0.5, hurry = 0.1, quickest = 0.6;
  const i64 besides = 2 + countBefore(b) + b.isSummoned();  // the distance that this companion keeps; a summoned beast needs more room
  const i64 far = cellsBetween(b.cell(), state.me.cell());
  b.actsAt = state.now + attentive;
  const bool rests = state.now > state.steppedAt + 2 * heroStep;  // the player stands still
  const auto stay = [&] {
    const auto stepTo = [&](bool inTheOpen) {
      return stepAside(b, state.me.cell(), besides, {inTheOpen}) || stepAside(b, state.me.cell(), besides + 2, {inTheOpen});
    };
    if (rests && (stepTo(true) || stepTo(false))) b.actsAt = state.now + heroStep;
  };
  const bool isClose = far < besides || (far == besides && state.now > state.steppedAt + heroStep);
  if (isClose || (rests && far <= besides + 2)) return stay();
  const auto& trail = state.trail;
  const auto placeAt = [&](const Footstep& foot) { return besideTheWay(b, foot.cell); };
  const auto near =
      std::ranges::find_if(trail.rbegin(), trail.rend(), [&](auto& foot) { return cellsBetween(placeAt(foot), b.cell()) <= 1; });
  auto next = near;
  if (near != trail.rend() && near != trail.rbegin() && placeAt(*near) == b.cell()) --next;  // the follower stands there already
  const bool lags = far > besides + 1;  // somebody blocks the way: skips footsteps to pass them
  while (lags && next != trail.rend() && next != trail.rbegin() && isBlocked(placeAt(*next))) --next;
  const MapCell to = next == trail.rend() ? wayTo(b.cell(), state.me.cell()) : placeAt(*next);
  if (next != trail.rend() && cellsBetween(to, b.cell()) > 1) {
    b.actsAt = state.now + leap;
    return moveTo(b, to, leap);
  }
  const MapCell ahead = cellBeside(b.cell(), directionTo(b.cell(), to));
  if (far <= besides + 2 && sight.clash(b, ahead, state.me)) return;  // wait: the player will soon be farther on
  const double pace = (next == trail.rend() ? heroStep : next->took) * std::max(quickest, 1 - hurry * double(far - besides - 1));
  if (step(b, to, pace)) b.actsAt = state.now + pace;
}
/// Takes a step towards the nearest place where nobody hides another, at most `farthest` cells from `from`. Returns false if there is no
/// such place, or the being stands on one already. The nearest place is the one with the shortest way on foot, so each step brings it
/// closer, and the being never turns back before somebody who stands in the way.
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
  std::vector<Way> ways{{start, DIRECTION_NIL}};
  std::vector<bool> known(size_t(across * across));
  for (size_t n = 0; n < ways.size(); ++n)
    for (int side : {2, 6, 0, 4, 1, 3, 5, 7}) {
      const auto [end, begins] = ways[n];
      const MapCell next = cellBeside(end, Direction(side));
      if (cellsBetween(next, from) > farthest) continue;
      auto isKnown = known[size_t((next.x - from.x + farthest) * across + next.y - from.y + farthest)];
      if (isKnown || !mayStand(b, next)) continue;
      isKnown = true;
      ways.push_back({next, n ? begins : Direction(side)});
      if (!isGood(next)) continue;
      b.info.direction = ways.back().begins;
      moveTo(b, cellBeside(start, ways.back().begins), b.fights() ? monsterStep : heroStep);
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
  std::optional<int> way;
  for (int turn : {0, 1, 7, 2, 6}) {
    const auto next = cellBeside(b.cell(), Direction((ahead + turn) % 8));
    if ((way && std::min(turn, 8 - turn) > 1) || !mayStand(b, next)) continue;
    const bool hides = b.isFoe() && wouldHide(b, next);
    if (!way || !hides) way = turn;
    if (!hides) break;
  }
  if (!way) return false;
  b.info.direction = (ahead + *way) % 8;
  moveTo(b, cellBeside(b.cell(), Direction(b.info.direction)), seconds);
  return true;
}
