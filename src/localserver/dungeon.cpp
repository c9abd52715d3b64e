#include "localserver/dungeon.h"

namespace {
struct DungeonRun {
  std::optional<Dungeon> dungeon;
  i64 foes = 0;
  double began = 0;
};

void follow(Session& s) {
  auto& run = s.character.passing<DungeonRun>();
  if (!run.dungeon) return;
  World world(s);
  if (world.getMap() != run.dungeon->map) return run.dungeon.reset();
  const i64 left = world.countFoes();
  const double took = s.server.calendar.now() - run.began;
  if (left && !world.isBeaten() && took < run.dungeon->seconds) return;
  const auto ended = std::exchange(run.dungeon, {})->ended;
  ended(s, {!left, run.foes - left, run.foes, took});
}
const OnTick tick{10, [](GameServer& server, double) {
                    for (auto& s : server.getSessions())
                      if (s->inGame) follow(*s);
                  }};
}  // namespace

void enterDungeon(Session& s, Dungeon dungeon) {
  World world(s);
  world.fight(dungeon.map, dungeon.foes);
  s.character.passing<DungeonRun>() = {std::move(dungeon), world.countFoes(), s.server.calendar.now()};
}
