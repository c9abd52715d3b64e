#pragma once
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

/// A client that has entered the game, for tests of walking, fighting and travelling in the local server's world.
struct InWorld : Playing {
  SceneController& scene = the<SceneController>();
  explicit InWorld(i64 level = 40) { login(Warrior, level); }
  template <class Done> bool within(double seconds, Done done) {
    for (; seconds > 0 && !done(); seconds -= 0.05) step(0.05);
    return done();
  }
  void goTo(i64 map, MapCell at) {
    World(session()).enterMap(map, at);
    step(0.2);
  }
  /// Begins a fight with a boss who survives many blows.
  void meetAnEqual() {
    setTurns(session(), OfPlayer, 8);
    World(session()).fight(105, std::array{Foes{7120200}});
  }
  /// Kills the nearest monster and returns its id; 0 if that takes too long.
  i64 kill() {
    i64 enemy = 0;  // there may be no enemy at first, since monsters come back after a while
    within(30, [&] {
      enemy = the<TargetController>().getNearestMonster();
      return enemy != 0;
    });
    const bool done = within(30, [&] {
      if (scene.getMainPlayerSo()->getStatesConsts() == States::Idle) scene.playerSkillAttack(10001, enemy);
      return !the<TargetController>().checkIsMonsterCanAttack(enemy);
    });
    return done ? enemy : 0;
  }
};
