#pragma once
#include "localserver/combat.h"
#include "localserver/sight.h"

struct PlaceWanted {
  bool inTheOpen = false;
  i64 within = std::numeric_limits<i64>::max();  // at most this many cells from the given place; the way may lead farther off
};
/// What everybody but the player does on the map: monsters stroll and hunt, the hero and pets go with the player, the fallen come back.
class Behaviour : WorldPart {
 public:
  using WorldPart::WorldPart;
  void live(Being& b);  // takes the being's next action, once that is due
  bool step(Being& b, MapCell towards, double seconds);
  double rivalsHarm() const;
  bool isInTheWay(const Being& b) const;  // whether the being hides the player, or stands on the same cell

 private:
  bool hidesPlayer(MapCell cell) const;
  bool isHiddenByPlayer(MapCell cell) const;
  bool keepsOff(const Being& b, MapCell cell) const;
  bool mayStand(const Being& b, MapCell cell) const;
  bool stepOutOfTheWay(Being& b);
  void returnToLife(Being& b);
  double absence(const Being& b) const;
  bool isQuick(const Being& b) const;
  bool wouldCallBack(const Being& b) const;
  MapCell nextBattle(const Being& b) const;
  MapCell placeToReturn(const Being& b) const;
  bool isBlocked(MapCell cell) const;
  bool wouldHide(const Being& b, MapCell at) const;
  void stroll(Being& b);
  bool duels(const Being& b) const;  // whether the being is the player's rival in a duel
  void chooseMood(Being& b) const;
  MapCell besidePlayer(const Being& b) const;
  void prowl(Being& b);
  bool leaveColumn(Being& b, double seconds);
  void battle(Being& b);
  void accompany(Being& b);
  void approach(Being& b, const Being& enemy, i64 reach, double seconds);
  i64 countBefore(const Being& b) const;
  MapCell besideTheWay(const Being& b, MapCell foot) const;
  void follow(Being& b);
  bool stepAside(Being& b, MapCell from, i64 farthest, PlaceWanted wanted = {});
  void moveTo(Being& b, MapCell cell, double seconds);
  Being& victimOf(const Being& monster);
  Being* foeOf(const Being& fellow, bool hunts);
  Combat combat{session};
  Sight sight{session};
};
