#pragma once
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

/// The client in the world of the local server.
struct Ashore : Playing {
  SceneController& scene = the<SceneController>();
  explicit Ashore(i64 level = 40) { login(Warrior, level); }
  template <class Done> bool within(double seconds, Done done) {
    for (; seconds > 0 && !done(); seconds -= 0.05) step(0.05);
    return done();
  }
  void goTo(i64 map, MapCell at) {
    World(session()).enterMap(map, at);
    step(0.2);
  }
  /// A boss that withstands many blows of the ready character.
  void meetAnEqual() {
    setTurns(session(), OfPlayer, 8);
    World(session()).fight(105, std::array{Foes{7120200}});
  }
  /// Fights what is nearest until it falls; who that was.
  i64 kill() {
    i64 enemy = 0;  // they come back in their time
    within(30, [&] { return enemy = the<TargetController>().getNearestMonster(); });
    const bool done = within(30, [&] {
      if (scene.getMainPlayerSo()->getStatesConsts() == States::Idle) scene.playerSkillAttack(10001, enemy);
      return !the<TargetController>().checkIsMonsterCanAttack(enemy);
    });
    return done ? enemy : 0;
  }
};
