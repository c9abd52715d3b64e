#pragma once
#include "localserver/additions.h"
#include "localserver/combat.h"
#include "localserver/sight.h"

struct Footstep;
struct PlaceWanted {
  bool inTheOpen = false;                        // whether no wall, house or tree may stand in front of it
  i64 within = std::numeric_limits<i64>::max();  // at most this many cells from the given place; the way may lead farther off
};
/// What everybody but the player does on the map: monsters stroll and hunt, the hero and pets go with the player, the fallen come back.
class Behaviour : WorldPart {
 public:
  using WorldPart::WorldPart;
  void act(Being& b);  // takes the being's next action, once that is due
  bool step(Being& b, MapCell towards, double seconds);
  double rivalsHarm() const;
  bool isInTheWay(const Being& b) const;  // whether the being stands where it shouldn't, such as in front of a player who rests

 private:
  bool waitsForCurtain(const Being& b) const;
  bool hidesPlayer(MapCell cell) const;
  bool isHiddenByPlayer(MapCell cell) const;
  bool avoids(const Being& b, MapCell cell) const;
  bool mayStand(const Being& b, MapCell cell) const;
  bool stepOutOfTheWay(Being& b);
  void vanishOrReturn(Being& b);
  double secondsUntilBack(const Being& b) const;
  bool comesBackSoon(const Being& b) const;
  bool wouldMakePlayerTurnAround(const Being& b) const;
  MapCell placeOfNextFight(const Being& b) const;
  MapCell placeToReturn(const Being& b) const;
  bool isBlocked(MapCell cell) const;
  bool wouldBeHidden(const Being& b, MapCell at) const;
  void stroll(Being& b);
  bool isInDuel(const Being& b) const;  // whether the being is the player's rival in a duel
  void chooseMood(Being& b) const;
  MapCell besidePlayer(const Being& b) const;
  bool takePosition(Being& b, i64 reach, double pace);
  void fightOrStroll(Being& b);
  bool leaveColumn(Being& b, double seconds);
  Being* enemyInWar(const Being& fighter);
  double paceInWar(const Being& fighter, const Being& enemy) const;
  void fightInWar(Being& b);
  void accompany(Being& b);
  void fightAlong(Being& b, Being& enemy, const Follower::Temper& temper, double stepSeconds);
  void approach(Being& b, const Being& enemy, i64 reach, double seconds);
  i64 countNearer(const Being& b) const;
  MapCell besideTheWay(const Being& b, MapCell footstep) const;
  const Footstep* nextFootstep(const Being& b, bool lags) const;
  bool standBesidePlayer(Being& b, i64 within);
  void follow(Being& b);
  void walkAfterPlayer(Being& b, i64 behind);
  bool stepAside(Being& b, MapCell from, i64 farthest, PlaceWanted wanted = {});
  std::optional<Direction> wayToNearest(const Being& b, MapCell from, i64 farthest, const std::function<bool(MapCell)>& isGood) const;
  void moveTo(Being& b, MapCell cell, double seconds);
  std::optional<Direction> freeDirection(const Being& b, Direction ahead) const;
  Being& victimOf(const Being& monster);
  // attacksFirst: whether the companion attacks before the player does, as some pets do
  Being* enemyOf(const Being& companion, bool attacksFirst);
  Being* nearestPrey(const Being& companion, bool attacksFirst);
  bool goesOnWithPack(const Being& companion, bool attacksFirst) const;
  Combat combat{session};
  Sight sight{session};
};
