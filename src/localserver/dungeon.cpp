#include "localserver/dungeon.h"

#include "core/data/config.h"
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/worldstate.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// What the player has paid to enter a fight.
struct PaidEntry {
  struct Number {  // a number that was changed, and by how much
    ModuleType type;
    i64 key, change;
  };
  i64 day = 0, map = 0;
  std::vector<Number> numbers{};
};
struct DungeonRun {
  std::optional<Dungeon> dungeon;
  i64 foes = 0;  // how many there were at first
  double began = 0;
  double lasted = 0;                                  // the fight's seconds so far; time without a connection doesn't count
  i64 guarded = 0;                                    // for how many seconds the ward has been under attack
  double ends = 0;                                    // when `ended` will be called; set once the fight is decided
  std::optional<DungeonEnd> result{};                 // `ended` is called once the player has seen it and picked up the loot
  std::optional<DungeonEnd> resultAtDisconnection{};  // of a fight that counts although the connection was lost in it
  PaidEntry paid{};                                   // what was paid for the fight; set once it is decided
};
const Kept<PaidEntry> paidEntry{"PaidEntry"};
/// A boss that has fallen in a fight which the player may leave and come back to (Dungeon::goesOn). Without this, the player could fell it
/// every half minute.
struct FelledBoss {
  i64 monster;
  double back;              // the boss stays away until then
  bool hasCounted = false;  // whether the fight in which it fell is over and counts: in the next one the boss stands again
};
using FelledBosses = std::vector<FelledBoss>;
const Kept<FelledBosses> felledBosses{"FelledBosses"};
bool isAmong(const std::vector<Foes>& foes, i64 monster) { return std::ranges::count(foes, monster, &Foes::monster) > 0; }
/// What players get back if they are thrown out of the present fight.
PaidEntry& entryToGiveBack(Session& s) { return s.character.part<PaidEntry>(); }
i64 today(Session& s) { return Time::yyyymmdd(s.server.calendar.now()); }

DungeonRun& runOf(Session& s) { return s.character.temporary<DungeonRun>(); }

DungeonEnd endOf(Session& s) {
  const auto& run = runOf(s);
  const World world(s);
  const i64 standing = world.countFoes();
  return {.won = !standing,
          .killed = run.foes - standing,
          .foes = run.foes,
          .seconds = run.lasted,
          .foesLife = world.shareOfLifeLeft(),
          .playerLife = world.lifeOfPlayer(),
          .wardLife = run.dungeon->ward.left,
          .duel = run.dungeon->rival.has_value()};
}
/// The fight is decided: a player whose connection is lost from now on doesn't get the entry back. But the run remembers what was paid: if
/// a next wave begins, the player can get it back again until that wave is decided.
void makeEntryFinal(Session& s) {
  if (auto entry = std::exchange(entryToGiveBack(s), {}); entry.map) runOf(s).paid = std::move(entry);
}
/// Calls the dungeon's `ended`. It mustn't lead away a player who has already left the dungeon.
void callEnded(Session& s, const Dungeon& dungeon, const DungeonEnd& end, bool hasLeft) {
  auto& hasGoneOn = s.character.temporary<WorldState>().hasGoneOn;
  hasGoneOn = hasLeft;
  protect("the end of a dungeon", [&] { dungeon.ended(s, end); });
  hasGoneOn = false;
}
/// Shows how the fight has ended, and calls `ended`, which may begin the next wave.
void finish(Session& s, const DungeonEnd& end) {
  World world(s);
  const bool isThere = world.getMap() == runOf(s).dungeon->map;
  const bool hasWonHere = end.won && isThere;
  const bool hasLostHere = !end.won && isThere;
  world.showFight({.isOver = hasWonHere});  // auto-battle takes isOver for a victory
  if (hasLostHere) world.halt();            // a window on that map shows the result

  // Empties the run, so that a next wave can begin in it.
  runOf(s).result.reset();
  makeEntryFinal(s);
  const PaidEntry paid = std::exchange(runOf(s).paid, {});
  const Dungeon dungeon = *std::exchange(runOf(s).dungeon, {});
  // Felled bosses only stay away until their fight has counted. So these stand again when the player enters the next time.
  for (auto& boss : s.character.part<FelledBosses>())
    if (isAmong(dungeon.foes, boss.monster)) boss.hasCounted = true;

  callEnded(s, dungeon, end, !isThere);
  const bool hasNextWave = end.won && runOf(s).dungeon;
  const bool hasOwnPrice = !entryToGiveBack(s).numbers.empty();
  // One payment is for all waves. So a player who is thrown out of the next one gets it back, too.
  if (hasNextWave && !hasOwnPrice) entryToGiveBack(s) = paid;
}
/// What the screen says during the fight: its goal, the stars that the player can still earn, and when the next of these goes out.
s2c::fight_state stateOf(const DungeonRun& run, i64 left, double spent) {
  const List& stars = run.dungeon->stars;
  const auto lit = size_t(std::ranges::count_if(stars, [&](i64 limit) { return spent <= double(limit); }));
  std::string words = run.dungeon->rival ? "击败对手" : "击败BOSS";
  if (run.foes > 1) words = text("敌人 %s/%s", left, run.foes);
  if (const auto& ward = run.dungeon->ward; ward.monster)
    words += text(" %s %s%%", ward.name, (100 * ward.left + ward.life - 1) / std::max<i64>(1, ward.life));
  for (size_t n = 0; n < lit; ++n) words += n ? "★" : " ★";
  const double limit = lit ? double(stars[lit - 1]) : run.dungeon->seconds;
  return {std::move(words), i64(run.began + limit)};
}
double timeToSeeDefeat(const Dungeon& dungeon) { return dungeon.rival ? 0 : timeToFall; }  // the client delays the result of a duel
/// The fight is decided: keeps its result, and calls finish() with it after `wait` seconds.
void endAfter(Session& s, double wait) {
  if (wait <= 0) return finish(s, endOf(s));
  auto& run = runOf(s);
  makeEntryFinal(s);
  run.result = endOf(s);
  run.ends = s.server.calendar.now() + wait;
  const bool onlyShowsLastFall = wait <= timeToFall;  // too short for the player to pick up loot
  World(s).showFight(onlyShowsLastFall ? s2c::fight_state{} : s2c::fight_state{"拾取战利品", i64(run.ends)});
}
void giveUp(Session& s) {
  entryToGiveBack(s) = {};
  runOf(s).dungeon.reset();
}
/// Each second, the ward loses life to all foes that stand. Returns whether it has fallen.
bool isWardLost(Session& s, i64 foesLeft) {
  auto& run = runOf(s);
  auto& ward = run.dungeon->ward;
  if (!ward.monster) return false;
  const i64 seconds = i64(s.server.calendar.now() - run.began);
  const i64 harm = ward.harm * foesLeft * (seconds - std::exchange(run.guarded, seconds));
  ward.left = std::max<i64>(0, ward.left - harm);
  if (harm) World(s).hurtWard(ward);
  return !ward.left;
}
/// Ends the fight when everybody of one side has fallen or its time is up, and forgets it when the player has left.
void checkFight(Session& s) {
  auto& run = runOf(s);
  if (!run.dungeon) return;
  World world(s);
  const double now = s.server.calendar.now();
  const bool isThere = world.getMap() == run.dungeon->map;
  run.lasted = now - run.began;
  if (run.result) {
    if (isThere && now < run.ends) return;
    return finish(s, DungeonEnd(*run.result));  // a copy, since finish() empties the run
  }
  if (!isThere) return giveUp(s);
  const i64 left = world.countFoes();
  const bool isLost = world.isBeaten() || isWardLost(s, left);
  world.showFight(stateOf(run, left, run.lasted));
  if (!left) return endAfter(s, run.dungeon->toLoot);
  if (isLost) return endAfter(s, timeToSeeDefeat(*run.dungeon));
  const bool isTimeUp = run.lasted >= run.dungeon->seconds;
  if (isTimeUp) finish(s, endOf(s));
}
const OnTick tick{OnTick::Features, checkFight};
/// Keeps a boss away for an hour after its fall if the player may leave the fight and come back to it. Otherwise they could fell the boss
/// again and again for one entry.
void keepAwayIfFightGoesOn(Session& s, i64 boss) {
  const auto& fight = runOf(s).dungeon;
  const bool mayComeBack = fight && fight->goesOn && isAmong(fight->foes, boss);
  if (mayComeBack) s.character.part<FelledBosses>().push_back({.monster = boss, .back = s.server.calendar.now() + Time::hour});
}
const OnKill felled{[](Session& s, i64 monster) {
  if (!isBoss(monster)) return;
  entryToGiveBack(s) = {};  // the player has got the boss's prizes: if the connection is lost now, the price of the entry stays paid
  keepAwayIfFightGoesOn(s, monster);
}};
/// Forgets felled bosses that stand again: their time away is over, or they fell in an earlier fight of this dungeon.
void forgetReturnedBosses(Session& s, const Dungeon& dungeon) {
  std::erase_if(s.character.part<FelledBosses>(), [&, now = s.server.calendar.now()](auto& boss) {
    const bool fellInEarlierFight = boss.hasCounted && isAmong(dungeon.foes, boss.monster);
    return boss.back <= now || fellInEarlierFight;
  });
}
/// Chooses the foes for a fight that begins now: all of the dungeon, without the bosses that the player has felled there and that still
/// stay away. If there are such bosses, a tip says so.
std::vector<Foes> chooseFoes(Session& s, const Dungeon& dungeon) {
  forgetReturnedBosses(s, dungeon);
  if (!dungeon.goesOn) return dungeon.foes;  // bosses only stay away from fights that the player may leave and come back to
  std::vector<Foes> left = dungeon.foes;
  const auto& stillAway = s.character.part<FelledBosses>();
  std::erase_if(left, [&](const Foes& foe) { return std::ranges::count(stillAway, foe.monster, &FelledBoss::monster) > 0; });
  if (left.empty()) return dungeon.foes;  // without any foe, the fight would be won at once
  if (left.size() < dungeon.foes.size()) s.send(s2c::server_tip{"首领已被你击败，击败余下的守卫即可"});
  return left;
}
/// Notes that the last foe has fallen. checkFight() does so only at the next tick, which is too late if the connection or the game ends
/// before it.
void noteVictory(Session& s) {
  auto& run = runOf(s);
  const bool isUndecided = run.dungeon && !run.result;
  const World world(s);
  if (isUndecided && world.getMap() == run.dungeon->map && !world.countFoes()) run.result = endOf(s);
}
/// After a lost connection, the next login leads the player out of the dungeon. If the fight must have a result, this notes how it stood
/// before that. endInterruptedFight then ends it.
const OnEnter keepStateOfFight{OnEnter::Features, [](Session& s) {
                                 noteVictory(s);
                                 auto& run = runOf(s);
                                 if (!run.dungeon || run.result) return;
                                 if (World(s).getMap() != run.dungeon->map) return giveUp(s);  // the player has gone to another server
                                 if (run.dungeon->alwaysEnds) run.resultAtDisconnection = endOf(s);
                               }};
/// Gives back what the player has paid today to enter the fight. Returns false if that was nothing.
bool giveEntryBack(Session& s) {
  const auto paid = std::exchange(entryToGiveBack(s), {});
  if (paid.day != today(s)) return false;
  bool isAnythingGiven = false;
  for (auto& [type, key, change] : paid.numbers) {
    setModule(s, type, key, moduleValue(s, type, key) - change);
    isAnythingGiven = true;
  }
  for (auto* payment : EntryBack::inOrder()) {
    if (payment->map != paid.map) continue;
    payment->give(s);
    isAnythingGiven = true;
  }
  return isAnythingGiven;
}
/// Ends the fight in which the player has lost the connection. A fight that was undecided and needs no result is void, and its entry is
/// given back.
const OnEnter endInterruptedFight{OnEnter::OnMap, [](Session& s) {
                                    auto& run = runOf(s);
                                    if (const auto end = std::exchange(run.resultAtDisconnection, {})) return finish(s, *end);
                                    const bool wasDecided = run.result.has_value();
                                    if (wasDecided) return;  // checkFight() soon calls finish()
                                    const bool wasFighting = run.dungeon.has_value();
                                    run.dungeon.reset();
                                    if (giveEntryBack(s))
                                      s.refuse("连接中断，挑战次数已返还");
                                    else if (wasFighting)
                                      s.refuse("连接中断，本次挑战已结束");
                                  }};
}  // namespace

/// Throws if nobody could play the dungeon as it is described.
static void expectPlayable(const Dungeon& dungeon) {
  if (!isActivityMap(dungeon.map)) throw Error(text("players could never leave map %s: its flag in MapData must contain 1", dungeon.map));
  if (dungeon.foes.empty() && !dungeon.rival)
    throw Error(text("the dungeon on map %s has neither foes nor a rival, so it would be won at once", dungeon.map));
  for (auto& foe : dungeon.foes)  // an unknown monster would be left out, and the fight won too soon
    if (!table<MonsterTypeData>().find(foe.monster))
      throw Error(text("the dungeon on map %s has the monster %s, which is missing in MonsterTypeData", dungeon.map, foe.monster));
}
Can enterDungeon(Session& s, Dungeon dungeon) {
  expectPlayable(dungeon);
  World world(s);
  const auto& current = runOf(s).dungeon;
  const bool isStillInside = current && current->map == world.getMap();
  if (isStillInside) return "请先完成当前的挑战";
  if (s.character.temporary<WorldState>().hasGoneOn) return "你已离开，挑战到此为止";  // no next wave for a player who has left
  if (const Can may = world.mayGo(); !may) return may;
  if (dungeon.rival)
    world.duel(dungeon.map, *dungeon.rival);
  else
    world.fight(dungeon.map, chooseFoes(s, dungeon));
  if (dungeon.ward.monster) world.protect(dungeon.ward);
  entryToGiveBack(s) = {.day = today(s), .map = dungeon.map};  // payEntry() adds the price, if there is one
  runOf(s) = {.dungeon = std::move(dungeon), .foes = world.countFoes(), .began = s.server.calendar.now()};
  return {};
}
void payEntry(Session& s, ModuleType type, i64 key, i64 change) {
  if (!entryToGiveBack(s).map)
    throw Error("call payEntry() only after an enterDungeon() that has let the player in. At other times, use countToday()");
  entryToGiveBack(s).numbers.push_back({type, key, change});
  setModule(s, type, key, moduleValue(s, type, key) + change);
}
void payEntry(Session& s, const DailyCount& entries) {
  countToday(s, entries, 0);  // begins at 0 on a new day
  payEntry(s, entries.type, entries.count, 1);
}
void keepFelledBossesAway(Session& s, i64 map) {
  // Their fight no longer counts, so they don't stand again in the next one.
  for (auto& boss : s.character.part<FelledBosses>())
    if (getMapIdByBossId(boss.monster) == map) boss.hasCounted = false;
}
void endDungeon(Session& s) {
  if (runOf(s).dungeon) finish(s, endOf(s));
}
static const char* wordsFor(const DungeonEnd& end) {
  if (end.won) return end.duel ? "挑战成功，对手已被击败" : "挑战成功，BOSS已被击败";
  return end.playerLife > 0 ? "时间已到，挑战失败" : "你被击败了，挑战失败";
}
void leadBack(Session& s, const DungeonEnd& end) {
  World(s).leave();
  s.send(s2c::server_tip{wordsFor(end)});
}
void settleVictory(GameServer& server) {
  Session absent(server, [](MsgId, const Bytes&) {});  // the player has gone, so nobody receives what is sent
  if (!World(absent).getMap()) return;
  noteVictory(absent);
  if (const auto end = runOf(absent).result) finish(absent, *end);
  World(absent).comeBack();  // enters a map, and so first takes the loot that still lies on the ground
}
