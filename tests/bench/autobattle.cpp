/*
 * Puts a character among 200 monsters in a fresh client, turns the automatic fight on and times
 * the timer updates of 2000 frames, once for each of two AI states. The scene advances in each
 * frame too, but outside the timed span, so the mean leaves out its cost.
 */
#include "bench.h"
#include "localserver/testclient.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Skill/skillMessages.h"

namespace {
/// Measures the time of all timers in a frame, while the character hunts among 200 monsters.
const Bench autoBattle{
    "auto-battle", [](Measure& m) {
      constexpr i64 me = 7, crowd = 200, frames = 2000, field = 105, robber = 1050001;
      for (const auto state : {AI_STATA_KILLLMONSTER, AI_STATA_ALL_MAP_HUNTER}) {
        TestClient client;
        the<MainPlayData>().playerId = me;
        const auto appear = [&](i64 id, ActorKind kind, MapCell at) {
          client.server(s2c::actor_info{
              .role_id = id, .kind = kind, .config_id = robber, .pos_x = at.x, .pos_y = at.y, .hp = 100, .max_hp = 100, .look = 11});
        };
        client.server(s2c::enter_map{.map_id = field, .template_id = field});
        appear(me, ACTOR_PLAYER, {48, 48});
        // Fills ten rows of 20 cells, x from 38 to 57 and y from 43 to 52, so that the player at
        // 48, 48 stands amid them. The ids run from 100 to 299 and can't meet that of the player.
        for (i64 n = 0; n < crowd; ++n) appear(100 + n, ACTOR_MONSTER, {38 + n % 20, 43 + n / 20});
        client.server(s2c::skill_info{.magic_types = {10001, 10002, 10003}, .levels = {1, 1, 1}, .exps = {0, 0, 0}});
        the<AIController>().gameStartCallback();
        the<AIController>().setAIState(state);
        double spent = 0;
        for (i64 frame = 0; frame < frames; ++frame) {
          const auto start = std::chrono::steady_clock::now();
          the<TimerManager>().update(0.016);
          spent += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
          the<SceneController>().update(0.016);
        }
        // Judges the mean of a frame, so a single slow one hardly shows.
        m.limit(state == AI_STATA_KILLLMONSTER ? "fighting around, a frame" : "hunting over the map, a frame", spent / frames, 0.2, "ms");
      }
    }};
}  // namespace
