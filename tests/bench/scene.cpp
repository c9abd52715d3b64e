/*
 * Measures the work of a scene with a player and 200 monsters around him. Messages from the test
 * client put the actors in place and move them, then the scene is updated and its widgets are
 * drawn, as in a running game. The steps build on each other: the drawing while all stand needs
 * the walks to have ended, and the redrawn share belongs to the last frame drawn before it. The
 * ground piece at the end stands apart from the scene.
 */
#include <SDL.h>

#include "bench.h"
#include "localserver/testclient.h"
#include "platform/art/ground.h"
#include "platform/draw/canvas.h"
#include "platform/widget/painter.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

namespace {
// The mean wall-clock time of all runs, so a single slow run counts only in part. times must not
// be 0.
double millisecondsPerRun(int times, const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < times; ++i) work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / times;
}

const Bench scene{
    "scene", [](Measure& m) {
      constexpr i64 me = 7, crowd = 200, town = 103, robber = 1050001;
      TestClient client;
      the<MainPlayData>().playerId = me;
      client.server(s2c::enter_map{.map_id = town, .template_id = town});
      const auto appear = [&](i64 id, ActorKind kind, i64 x, i64 y) {
        client.server(s2c::actor_info{.role_id = id,
                                      .kind = kind,
                                      .config_id = robber,
                                      .name = "盗匪",
                                      .pos_x = x,
                                      .pos_y = y,
                                      .hp = 70,
                                      .max_hp = 100,
                                      .look = kind == ACTOR_PLAYER ? 11 : 1007});
      };
      appear(me, ACTOR_PLAYER, 48, 48);
      // The crowd stands around the player in rows of twenty.
      const auto columnOf = [](i64 n) { return 38 + n % 20; };
      // The crowd fills columns 38 to 57 and rows 43 to 52, with the player at 48, 48 among them.
      // Number 45 stands at column 43, row 45.
      const auto rowOf = [](i64 n) { return 43 + n / 20; };
      for (i64 n = 0; n < crowd; ++n) appear(100 + n, ACTOR_MONSTER, columnOf(n), rowOf(n));
      i64 frame = 0;
      const auto move = [&] {  // a third of the actors in each frame, one cell to the right or back
        // An actor's turn comes every third frame, and aside changes with every frame, so it goes
        // and returns by turns: number 0 leaves its column in frame 0 and is back with frame 3.
        const i64 first = frame % 3;
        const i64 aside = frame % 2 ? 0 : 1;
        for (i64 n = first; n < crowd; n += 3) client.server(s2c::actor_move{100 + n, columnOf(n + aside), rowOf(n), 400});
        ++frame;
      };
      m.limit("moving 200 actors in view",
              millisecondsPerRun(300,
                                 [&] {
                                   move();
                                   the<SceneController>().update(0.016);
                                 }),
              0.2, "ms");
      m.limit("finding the nearest of them", millisecondsPerRun(3000, [] { the<TargetController>().getNearestMonster(); }), 0.01, "ms");
      const auto draw = [&] {
        the<SceneController>().update(0.016);
        drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
      };
      // Draws once before the clock starts, so that what only the first drawing has to prepare
      // doesn't count.
      draw();
      m.limit("drawing them",
              millisecondsPerRun(100,
                                 [&] {
                                   move();
                                   draw();
                                 }),
              16, "ms");
      // Gives the last walks time to end. The drawing after it takes in their final positions, so
      // the runs below begin with a picture that is up to date.
      client.step(2);
      draw();
      m.limit("drawing them while all stand", millisecondsPerRun(300, draw), 2, "ms");
      m.limit("share of the screen drawn again then", the<Screen>().getCanvas().getRedrawnShare(), 0.01, "");
      const auto ground = [] {
        // The surface belongs to the caller, so each run frees its own. The terrain changes after
        // x = 3, which gives the piece both wild and open ground.
        SDL_FreeSurface(
            drawGround({0, 0, 8, 8, 48, 32, GroundLook::Meadow, [](int x, int) { return x > 3 ? Terrain::Open : Terrain::Wild; }}));
      };
      m.limit("a new piece of ground", millisecondsPerRun(20, ground), 12, "ms");
    }};
}  // namespace
