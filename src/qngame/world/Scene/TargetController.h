#pragma once
#include <unordered_map>

#include "core/run/controller.h"
#include "qngame/world/Scene/Actor.h"

/// Whom the player may fight, and which of them is nearest. These return ids; 0: nobody.
class TargetController : public BaseController {
 public:
  i64 getNearestMonster() const;
  i64 getNearestMonsterById(i64 config) const;
  i64 getNearestMonsterOf(std::span<const i64> configs) const;
  i64 getNearestMirror() const;
  i64 getNearestDrop(double pixels) const;  // that the player may take: see DropController

  bool checkIsTargetCanAttack(const ActorVo& actor) const;  // under the player's PK mode
  bool checkIsTargetIdCanAttack(i64 id) const;
  bool checkIsMonsterCanAttack(i64 id) const;

  void refuse(MapCell cell);  // whoever stands there can't be reached, and is left alone for a while

  i64 getBanYueNum(Direction direction, MapPoint player) const;  // monsters that a sweep hits
  i64 getCiShaNum(Direction direction, MapPoint target) const;   // monsters that a thrust hits
  i64 getMonsterInRange(const MapRect& area) const;

 private:
  bool isPrey(const ActorVo& a) const;
  std::unordered_map<i64, double> outOfReach;  // by id: the game time until which it is left alone
};
