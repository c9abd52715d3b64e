#include <thread>

#include "bench.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "platform/draw/canvas.h"
#include "platform/draw/pictures.h"
#include "platform/os/clock.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/painter.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// The client as players see it in a window, with the downloaded pictures.
struct Player {
  static constexpr double frame = 1 / 60.0;
  TestClient client;
  double sum = 0, worst = 0;  // in milliseconds
  int frames = 0;

  Player() {
    client.bringArt();
    the<Pictures>().worksInBackground = true;
  }
  /// Runs the frames as fast as possible. While other threads are making pictures, runs them no faster than in a game.
  void play(double seconds) {
    for (; seconds > 1e-9; seconds -= frame) {
      const auto next = std::chrono::steady_clock::now() + std::chrono::duration<double>(frame);
      the<Clock>().step(frame);
      client.getServer().tick(frame);
      const auto begun = std::chrono::steady_clock::now();
      the<Game>().frame();
      drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
      // Real time, since other threads also draw.
      const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - begun;
      sum += took.count();
      worst = std::max(worst, took.count());
      ++frames;
      if (the<ResourceLoader>().isBusy()) std::this_thread::sleep_until(next);
    }
  }
  void beginToMeasure() {
    sum = worst = 0;
    frames = 0;
  }
  void judge(Measure& m, std::string_view where) const {
    m.limit(text("a frame %s, in the mean", where), sum / frames, 12, "ms");  // at 60 frames a second, a frame has 16.7 ms
    m.limit(text("the worst frame %s", where), worst, 33, "ms");
  }
};

/// 200 monsters of 30 kinds in ten rows around the player. They walk to the right, and begin again on the left.
class Crowd {
  static constexpr i64 size = 200, kinds = 30, rowLength = 20, firstId = 100000;
  Player& player;
  const MapCell middle = the<SceneController>().getMainPlayerVo()->getGridPos();

 public:
  explicit Crowd(Player& player) : player(player) {
    const std::vector<i64> bodies = differentBodies();
    for (i64 n = 0; n < size; ++n) {
      const auto type = getMonster(bodies[size_t(n % kinds) * (bodies.size() / kinds)]);
      const MapCell at = cellOf(n, 0);
      player.client.server(s2c::actor_info{.role_id = firstId + n,
                                           .kind = ACTOR_MONSTER,
                                           .config_id = type->id,
                                           .name = std::string(type->name),
                                           .pos_x = at.x,
                                           .pos_y = at.y,
                                           .hp = 70,
                                           .max_hp = 100,
                                           .look = type->look});
    }
  }
  void walk() {
    for (i64 steps = 1; steps <= rowLength; ++steps) {
      for (i64 n = 0; n < size; ++n) player.client.server(s2c::actor_move{firstId + n, cellOf(n, steps).x, cellOf(n, steps).y, 400});
      player.play(0.4);
    }
  }

 private:
  /// One monster of each group, since those of a group may look alike.
  static std::vector<i64> differentBodies() {
    const auto groupOf = [](i64 monster) { return monster / 10; };
    std::vector<i64> bodies;
    for (auto& monster : table<MonsterTypeData>().all())
      if (bodies.empty() || groupOf(bodies.back()) != groupOf(monster.id)) bodies.push_back(monster.id);
    return bodies;
  }
  MapCell cellOf(i64 n, i64 steps) const { return {middle.x - rowLength / 2 + (n + steps) % rowLength, middle.y - 5 + n / rowLength}; }
};

void measureStanding(Measure& m, Player& player) {
  constexpr double seconds = 5;
  World(player.client.session()).enterMap(mainTown);
  player.play(seconds);  // until all pictures are made
  player.beginToMeasure();
  player.play(seconds);
  m.limit("share of a core that a player takes who stands in the town", player.sum / 1000 / seconds, 0.05, "");
}
void measureCrowd(Measure& m, Player& player) {
  player.beginToMeasure();
  Crowd crowd(player);
  crowd.walk();
  player.judge(m, "with 200 moving figures of 30 kinds");
  the<Screen>().getCanvas().setScale(1.5);
  crowd.walk();  // until all pictures are made in this size
  player.beginToMeasure();
  crowd.walk();
  player.judge(m, "with them on a screen of 1920x1080");
}
const Bench looks{"looks", [](Measure& m) {
                    Player player;
                    player.client.login(1, 300);
                    player.play(5);
                    measureStanding(m, player);
                    measureCrowd(m, player);
                  }};

/// The map opens on the largest land and stays open while the player walks.
const Bench map{"map", [](Measure& m) {
                  Player player;
                  player.client.login(1, 300);
                  World(player.client.session()).enterMap(mainTown);
                  player.play(5);
                  player.beginToMeasure();
                  the<ViewManager>().open("mapBaseView");
                  constexpr MapCell corners[] = {{20, 20}, {80, 80}};
                  for (const MapCell corner : corners) {
                    the<SceneController>().orderTo(mainTown, corner);
                    player.play(8);
                  }
                  player.judge(m, "with the map open");
                }};

constexpr int last = 1;  // runs after the others, since it fills the memory
const Bench tour{"tour",
                 [](Measure& m) {
                   Player player;
                   player.client.login(1, 300);
                   player.play(1);
                   player.beginToMeasure();
                   size_t maps = 0;
                   for (auto& map : table<MapData>().all()) {
                     World(player.client.session()).enterMap(map.id);
                     player.play(0.5);
                     ++maps;
                   }
                   player.judge(m, text("on a tour of %s maps", maps));
                   m.limit("memory after it", Measure::megabytes(), 250, "MB");
                 },
                 last};
}  // namespace
