#include "localserver/dungeon.h"

#include "core/data/config.h"
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/worldstate.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// What the player has paid for the present fight. Players who are thrown out of it get this back.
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
  double ends = 0;                               // once the fight is decided: when `ended` is called
  std::optional<DungeonEnd> result{};            // `ended` is called once the player has seen it and picked up the loot
  std::optional<DungeonEnd> atLostConnection{};  // the state of the fight when the player's connection was lost
  PaidEntry paid{};                              // the entry of a fight that has been decided: the player no longer gets it back
};
const Kept<PaidEntry> paidEntry{"PaidEntry"};
/// A boss that has fallen in a fight which the player may leave and come back to (Dungeon::goesOn). Without this, the player could fell it
/// every half minute.
struct FelledBoss {
  i64 monster;
  double back;              // the boss stays away until then
  bool hasCounted = false;  // the fight is over: in the next one the boss stands again
};
using FelledBosses = std::vector<FelledBoss>;
const Kept<FelledBosses> felledBosses{"FelledBosses"};
bool isAmong(const std::vector<Foes>& foes, i64 monster) { return std::ranges::count(foes, monster, &Foes::monster) > 0; }
PaidEntry& paidEntryOf(Session& s) { return s.character.part<PaidEntry>(); }
i64 today(Session& s) { return Time::yyyymmdd(s.server.calendar.now()); }

DungeonRun& runOf(Session& s) { return s.character.temporary<DungeonRun>(); }

DungeonEnd endOf(Session& s) {
  const auto& run = runOf(s);
  const World world(s);
  const i64 standing = world.countFoes();
  return {.won = !standing,
          .killed = run.foes - standing,
          .foes = run.foes,
          .seconds = s.server.calendar.now() - run.began,
          .foesLife = world.lifeOfFoes(),
          .playerLife = world.lifeOfPlayer(),
          .duel = run.dungeon->rival.has_value()};
}
/// The fight is decided: a player whose connection is lost from now on doesn't get the entry back. The run keeps it for a next wave.
void makeEntryFinal(Session& s) {
  if (auto paid = std::exchange(paidEntryOf(s), {}); paid.map) runOf(s).paid = std::move(paid);
}
/// Shows how the fight has ended, and calls `ended`, which may begin the next wave by enterDungeon(). So the run is emptied first.
void finish(Session& s, const DungeonEnd& end) {
  World world(s);
  const bool isThere = world.getMap() == runOf(s).dungeon->map;
  world.showFight({.isOver = end.won && isThere});
  if (!end.won && isThere) world.halt();  // a window on that map shows the result
  runOf(s).result.reset();
  makeEntryFinal(s);
  const auto paid = std::exchange(runOf(s).paid, {});
  const auto dungeon = std::exchange(runOf(s).dungeon, {});
  for (auto& boss : s.character.part<FelledBosses>())
    if (isAmong(dungeon->foes, boss.monster)) boss.hasCounted = true;  // in the next fight it stands again
  auto& hasGoneOn = s.character.temporary<WorldState>().hasGoneOn;
  hasGoneOn = !isThere;  // only while `ended` runs
  protect("the end of a dungeon", [&] { dungeon->ended(s, end); });
  hasGoneOn = false;
  const bool isNextWave = end.won && runOf(s).dungeon;
  if (isNextWave && paidEntryOf(s).numbers.empty()) paidEntryOf(s) = paid;  // the next wave belongs to the same entry
}
/// What the screen says during the fight: its goal, the stars that the player can still earn, and when the next of these goes out.
s2c::fight_state stateOf(const DungeonRun& run, i64 left, double spent) {
  const List& stars = run.dungeon->stars;
  const auto lit = size_t(std::ranges::count_if(stars, [&](i64 limit) { return spent <= double(limit); }));
  std::string words = run.dungeon->rival ? "击败对手" : "击败BOSS";
  if (run.foes > 1) words = text("敌人 %s/%s", left, run.foes);
  for (size_t n = 0; n < lit; ++n) words += n ? "★" : " ★";
  const double limit = lit ? double(stars[lit - 1]) : run.dungeon->seconds;
  return {std::move(words), i64(run.began + limit)};
}
double timeToSeeDefeat(const Dungeon& dungeon) { return dungeon.rival ? 0 : timeToFall; }  // the client delays the result of a duel
/// The fight is decided: keeps its result, and calls finish() with it after so many seconds.
void endAfter(Session& s, double wait) {
  if (wait <= 0) return finish(s, endOf(s));
  auto& run = runOf(s);
  makeEntryFinal(s);
  run.result = endOf(s);
  run.ends = s.server.calendar.now() + wait;
  const bool isTimeToLoot = wait > timeToFall;
  World(s).showFight(isTimeToLoot ? s2c::fight_state{"拾取战利品", i64(run.ends)} : s2c::fight_state{});
}
void giveUp(Session& s) {
  paidEntryOf(s) = {};
  runOf(s).dungeon.reset();
}
/// Ends the fight when everybody of one side has fallen or its time is up, and forgets it when the player has left.
void checkFight(Session& s) {
  auto& run = runOf(s);
  if (!run.dungeon) return;
  World world(s);
  const double now = s.server.calendar.now();
  const bool isThere = world.getMap() == run.dungeon->map;
  if (run.result) {
    if (isThere && now < run.ends) return;
    return finish(s, DungeonEnd(*run.result));  // a copy, since finish() empties the run
  }
  if (!isThere) return giveUp(s);
  const i64 left = world.countFoes();
  world.showFight(stateOf(run, left, now - run.began));
  if (!left) return endAfter(s, run.dungeon->toLoot);
  if (world.isBeaten()) return endAfter(s, timeToSeeDefeat(*run.dungeon));
  const bool isTimeUp = now - run.began >= run.dungeon->seconds;
  if (isTimeUp) finish(s, endOf(s));
}
const OnTick tick{OnTick::Features, checkFight};
/// A player who has felled a boss has its prizes. If they got the entry back, too, they would fell it again and again.
const OnKill felled{[](Session& s, i64 monster) {
  if (!isBoss(monster)) return;
  paidEntryOf(s) = {};
  const auto& fight = runOf(s).dungeon;
  if (fight && fight->goesOn && isAmong(fight->foes, monster))
    s.character.part<FelledBosses>().push_back({.monster = monster, .back = s.server.calendar.now() + Time::hour});
}};
/// The dungeon's foes without the bosses that the player has felled there and that still stay away.
std::vector<Foes> foesLeftOf(Session& s, const Dungeon& dungeon) {
  auto left = dungeon.foes;
  auto& felledOnes = s.character.part<FelledBosses>();
  std::erase_if(felledOnes, [&, now = s.server.calendar.now()](auto& boss) {
    const bool isFightOver = boss.hasCounted && isAmong(dungeon.foes, boss.monster);  // so it stands again in this one
    return boss.back <= now || isFightOver;
  });
  const auto isFelled = [&](const Foes& foe) { return std::ranges::count(felledOnes, foe.monster, &FelledBoss::monster) > 0; };
  const bool wouldBeEmpty = std::ranges::all_of(left, isFelled);  // then the fight would be won at once
  if (!dungeon.goesOn || wouldBeEmpty) return left;
  if (std::erase_if(left, isFelled)) s.send(s2c::server_tip{"首领已被你击败，击败余下的守卫即可"});
  return left;
}
const OnEnter keepStateOfFight{OnEnter::Features, [](Session& s) {
                                 auto& run = runOf(s);
                                 if (!run.dungeon || run.result) return;
                                 if (World(s).getMap() != run.dungeon->map) return giveUp(s);  // the player has gone to another server
                                 if (run.dungeon->alwaysEnds) run.atLostConnection = endOf(s);
                               }};
bool giveEntryBack(Session& s) {
  const auto paid = std::exchange(paidEntryOf(s), {});
  if (paid.day != today(s)) return false;
  for (auto& [type, key, change] : paid.numbers) setModule(s, type, key, moduleValue(s, type, key) - change);
  auto others = EntryBack::inOrder();
  std::erase_if(others, [&paid](auto* entry) { return entry->map != paid.map; });
  for (auto* entry : others) entry->give(s);
  return !paid.numbers.empty() || !others.empty();
}
const OnEnter reportLostFight{OnEnter::OnMap, [](Session& s) {
                                auto& run = runOf(s);
                                if (const auto end = std::exchange(run.atLostConnection, {})) return finish(s, *end);
                                if (run.result) return;  // checkFight() soon ends the fight
                                const bool wasThere = std::exchange(run.dungeon, {}).has_value();
                                if (giveEntryBack(s))
                                  s.refuse("连接中断，挑战次数已返还");
                                else if (wasThere)
                                  s.refuse("连接中断，本次挑战已结束");
                              }};
}  // namespace

Can enterDungeon(Session& s, Dungeon dungeon) {
  if (!isActivityMap(dungeon.map)) throw Error(text("players could never leave map %s: its flag in MapData must contain 1", dungeon.map));
  if (dungeon.foes.empty() && !dungeon.rival)
    throw Error(text("the dungeon on map %s has neither foes nor a rival, so it would be won at once", dungeon.map));
  for (auto& foe : dungeon.foes)  // an unknown monster would be left out, and the fight won too soon
    if (!table<MonsterTypeData>().find(foe.monster))
      throw Error(text("the dungeon on map %s has the monster %s, which is missing in MonsterTypeData", dungeon.map, foe.monster));
  World world(s);
  if (const auto& now = runOf(s).dungeon; now && now->map == world.getMap()) return "请先完成当前的挑战";
  if (s.character.temporary<WorldState>().hasGoneOn) return "你已离开，挑战到此为止";  // no next wave for a player who has left
  if (const Can may = world.mayGo(); !may) return may;
  if (dungeon.rival)
    world.duel(dungeon.map, *dungeon.rival);
  else
    world.fight(dungeon.map, foesLeftOf(s, dungeon));
  paidEntryOf(s) = {.day = today(s), .map = dungeon.map};
  runOf(s) = {.dungeon = std::move(dungeon), .foes = world.countFoes(), .began = s.server.calendar.now()};
  return {};
}
void payEntry(Session& s, ModuleType type, i64 key, i64 change) {
  if (!paidEntryOf(s).map)
    throw Error("call payEntry() only after an enterDungeon() that has let the player in. At other times, use countToday()");
  paidEntryOf(s).numbers.push_back({type, key, change});
  setModule(s, type, key, moduleValue(s, type, key) + change);
}
void payEntry(Session& s, const DailyCount& entries) {
  countToday(s, entries, 0);  // begins at 0 on a new day
  payEntry(s, entries.type, entries.count, 1);
}
void resumeDungeon(Session& s, i64 map) {
  for (auto& boss : s.character.part<FelledBosses>())
    if (getMapIdByBossId(boss.monster) == map) boss.hasCounted = false;  // the fight goes on, so it stays away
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
  if (const auto end = runOf(absent).result) finish(absent, *end);
  World(absent).comeBack();  // enters a map, and so first takes the loot that still lies on the ground
}
