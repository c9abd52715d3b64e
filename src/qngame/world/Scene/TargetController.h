#pragma once
#include <unordered_map>

#include "core/run/controller.h"
#include "qngame/world/Scene/Actor.h"

/// Whom the player may fight, and who of them is nearest. Ids; 0: nobody.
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

  void refuse(MapCell cell);  // who stands there can't be reached: left alone for a while

  i64 getBanYueNum(Direction direction, MapPoint player) const;  // monsters that a sweep hits
  i64 getCiShaNum(Direction direction, MapPoint target) const;   // and a thrust
  i64 getMonsterInRange(const MapRect& area) const;

 private:
  bool isPrey(const ActorVo& a) const;
  std::unordered_map<i64, double> outOfReach;  // until when, game time
};
