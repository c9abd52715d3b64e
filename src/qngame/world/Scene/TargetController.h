#pragma once
#include <unordered_map>

#include "core/run/controller.h"
#include "qngame/world/Scene/Actor.h"

/// Finds the actors that the player may fight, and the nearest of them. Functions that return an id return 0 if there is nobody.
class TargetController : public BaseController {
 public:
  i64 getNearestMonster() const;
  i64 getNearestMonsterById(i64 config) const;
  i64 getNearestMonsterOf(std::span<const i64> configs) const;
  i64 getNearestMirror() const;
  i64 getNearestDrop(double pixels) const;  // the nearest drop that the player may take, except those that DropController ignores

  // whether the player may attack this actor; for other players, this also depends on the PK mode that the player has chosen
  bool checkIsTargetCanAttack(const ActorVo& actor) const;
  bool checkIsTargetIdCanAttack(i64 id) const;
  bool checkIsMonsterCanAttack(i64 id) const;  // true only for monsters and for mirrors, which are copies of players

  void markOutOfReach(MapCell cell);  // called if this cell can't be reached: enemies on it are ignored for a while

  i64 getBanYueNum(Direction direction, MapPoint player) const;  // how many monsters a sweep would hit
  i64 getCiShaNum(Direction direction, MapPoint target) const;   // how many monsters a thrust would hit
  i64 getMonsterInRange(const MapRect& area) const;              // how many monsters are in the area

 private:
  bool isPrey(const ActorVo& a) const;
  std::unordered_map<i64, double> outOfReach;  // by id: the game time until which an actor is ignored
};
