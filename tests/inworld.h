#pragma once
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillConsts.h"

/// A client that has entered the game, for tests of walking, fighting and travelling in the local server's world.
struct InWorld : Playing {
  static constexpr i64 field = 105;  // a map with ordinary monsters and a weak boss
  static constexpr i64 thisMap = 0;  // for walks on the map where the player is
  static constexpr i64 weakBoss = 1050200, strongBoss = 7120200;
  SceneController& scene = the<SceneController>();
  explicit InWorld(i64 level = 40) { login(Warrior, level); }
  /// Lets time pass until done() returns true. Returns false if that takes longer than `seconds`.
  template <class Done> bool within(double seconds, Done done) {
    for (; seconds > 0 && !done(); seconds -= 0.05) step(0.05);
    return done();
  }
  void goTo(i64 map, MapCell at) {
    World(session()).enterMap(map, at);
    step(0.2);
  }
  /// Puts the player at the map's entrance. Nobody else is on the map then, except the player's companions.
  void enterAlone(i64 map) { World(session()).fight(map, {}); }
  /// Lets bosses survive many blows. In the player's own fights, no boss is stronger than the player's level and turns of reincarnation.
  void makeBossesTough() { setTurns(session(), OfPlayer, 8); }
  /// Begins a fight with a boss who survives many blows.
  void fightToughBoss(i64 map = field) {
    makeBossesTough();
    World(session()).fight(map, std::array{Foes{strongBoss}});
  }
  /// Casts a skill from where the player stands. scene.playerSkillAttack() would walk to the target first.
  static void cast(i64 skill, i64 target = 0) { send<c2s::attack>(target, skill, i64(0), i64(0)); }
  static void summonBeast() { cast(MAGICPRIST_ZHSS); }
  /// How many beasts that the player has summoned are in view.
  i64 countBeasts() const {
    return std::ranges::count_if(scene.getActors(), [](auto& a) { return a->isMainSummon(); });
  }
  /// Kills the nearest monster and returns its id; 0 if that takes too long.
  i64 kill() {
    i64 enemy = 0;  // there may be no enemy at first, since monsters come back after a while
    within(30, [&] {
      enemy = the<TargetController>().getNearestMonster();
      return enemy != 0;
    });
    const bool isDead = within(30, [&] {
      if (scene.getMainPlayerSo()->getStatesConsts() == States::Idle) scene.playerSkillAttack(MAGICWARRIOR_FAN, enemy);
      return !the<TargetController>().checkIsMonsterCanAttack(enemy);
    });
    return isDead ? enemy : 0;
  }
};
