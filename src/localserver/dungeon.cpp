#include "localserver/dungeon.h"

namespace {
struct DungeonRun {
  std::optional<Dungeon> dungeon;
  i64 foes = 0;
  double began = 0;
};

void finish(Session& s) {
  auto& run = s.character.passing<DungeonRun>();
  const World world(s);
  const i64 left = world.countFoes();
  const auto ended = std::exchange(run.dungeon, {})->ended;
  ended(s, {!left, run.foes - left, run.foes, s.server.calendar.now() - run.began, world.lifeOfFoes(), world.lifeOfPlayer()});
}
void follow(Session& s) {
  auto& run = s.character.passing<DungeonRun>();
  if (!run.dungeon) return;
  const World world(s);
  if (world.getMap() != run.dungeon->map) return run.dungeon.reset();
  if (!world.countFoes() || world.isBeaten() || s.server.calendar.now() - run.began >= run.dungeon->seconds) finish(s);
}
const OnTick tick{OnTick::Features, [](GameServer& server, double) {
                    for (auto& s : server.getSessions())
                      if (s->inGame) follow(*s);
                  }};
}  // namespace

void enterDungeon(Session& s, Dungeon dungeon) {
  World world(s);
  if (dungeon.rival)
    world.duel(dungeon.map, *dungeon.rival);
  else
    world.fight(dungeon.map, dungeon.foes);
  s.character.passing<DungeonRun>() = {std::move(dungeon), world.countFoes(), s.server.calendar.now()};
}
void endDungeon(Session& s) {
  if (s.character.passing<DungeonRun>().dungeon) finish(s);
}
