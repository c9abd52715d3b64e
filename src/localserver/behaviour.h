#pragma once
#include "localserver/combat.h"

/// What everybody on the map does on his own: monsters stroll and hunt, the hero and pets go with the player, the fallen come back.
class Behaviour : WorldPart {
 public:
  using WorldPart::WorldPart;
  void live(Being& b);  // when it acts again
  bool step(Being& b, MapCell towards, double seconds);
  bool isInTheWay(const Being& b) const;  // where the player has come to stand, or hiding him

 private:
  bool hidesPlayer(MapCell cell) const;
  void returnToLife(Being& b);
  void stroll(Being& b);
  void prowl(Being& b);
  void battle(Being& b);
  void accompany(Being& b);
  MapCell besideTheWay(const Being& b, MapCell foot) const;
  void follow(Being& b);
  bool isCovered(const Being& b, i64 rows) const;
  void standAside(Being& b);
  bool stepAside(Being& b, const Being& enemy, i64 reach);
  void moveTo(Being& b, MapCell cell, double seconds);
  Being& victimOf(const Being& monster);
  Being* foeOf(const Being& fellow, bool hunts);
  Combat combat{session};
};
