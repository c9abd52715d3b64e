#include "localserver/dungeon.h"

#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/leaving.h"

namespace {
struct DungeonRun {
  std::optional<Dungeon> dungeon;
  i64 foes = 0;
  double began = 0;
  std::optional<DungeonEnd> left{};  // how it stood when the player's line was lost
};
DungeonRun& runOf(Session& s) { return s.character.passing<DungeonRun>(); }

DungeonEnd endOf(Session& s) {
  const auto& run = runOf(s);
  const World world(s);
  const i64 standing = world.countFoes();
  return {!standing, run.foes - standing, run.foes, s.server.calendar.now() - run.began, world.lifeOfFoes(), world.lifeOfPlayer()};
}
void finish(Session& s, const DungeonEnd& end) {
  World(s).showFight({});
  const auto ended = std::exchange(runOf(s).dungeon, {})->ended;
  ended(s, end);
}
void follow(Session& s) {
  auto& run = runOf(s);
  if (!run.dungeon) return;
  World world(s);
  if (world.getMap() != run.dungeon->map) return run.dungeon.reset();
  world.showFight({.foes = run.foes, .left = world.countFoes(), .until = i64(run.began + run.dungeon->seconds)});
  if (!world.countFoes() || world.isBeaten() || s.server.calendar.now() - run.began >= run.dungeon->seconds) finish(s, endOf(s));
}
const OnTick tick{OnTick::Features, [](GameServer& server, double) {
                    for (auto& s : server.getSessions())
                      if (s->inGame) follow(*s);
                  }};
const OnEnter seeWhatIsLeft{OnEnter::Features, [](Session& s) {
                              if (auto& run = runOf(s); run.dungeon && run.dungeon->alwaysEnds) run.left = endOf(s);
                            }};
const OnEnter tellWhatCameOfIt{OnEnter::OnMap, [](Session& s) {
                                 if (const auto end = std::exchange(runOf(s).left, {})) finish(s, *end);
                               }};
}  // namespace

void enterDungeon(Session& s, Dungeon dungeon) {
  if (!isActivityMap(dungeon.map)) throw Error(text("nobody could leave map %s", dungeon.map));
  World world(s);
  if (dungeon.rival)
    world.duel(dungeon.map, *dungeon.rival);
  else
    world.fight(dungeon.map, dungeon.foes);
  runOf(s) = {std::move(dungeon), world.countFoes(), s.server.calendar.now()};
}
void endDungeon(Session& s) {
  if (runOf(s).dungeon) finish(s, endOf(s));
}
void tellEnd(Session& s, const DungeonEnd& end) { s.send(s2c::server_tip{end.won ? "挑战成功，首领已被击败" : "挑战失败"}); }
