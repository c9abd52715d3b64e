#pragma once
#include "core/path/mapgrid.h"
#include "core/run/controller.h"
#include "qngame/shared/world/ways.h"
#include "qngame/world/Scene/messages.h"

/// Hunts over the whole map. Fights monsters in view, first those for a task. If there are none, walks on to the next place of monsters.
class AllMapHunter : public Owner {
 public:
  static constexpr double lookEvery = 0.1;  // seconds between two steps of the hunt
  AllMapHunter();
  void onEnter();
  void onExit();
  void onTimer(double dt);
  void resetTarget(i64 monster);  // called when a boss or an elite has come into view
  void forceDoTask();

 private:
  void onWalkEnded(const Event::MainWalkEnded&) {
    cacheDt = lookEvery;  // makes the hunter act at once
    isOnTour = false;
  }
  void goHunting(const Ask::goHunting&);
  void lookAround();
  void turnToRival();
  size_t nearestPlace() const;
  void goOnFromHere();
  void hunt();
  void walkToNextPlace();
  void updateFirstToKillMonster();
  void onArrive();
  struct Stop {
    MapCell cell;
    i64 monster;
    bool isDone = false;  // whether the player has passed this place in the current round, and found the monster missing or dead
  };
  std::vector<Stop> tour;
  size_t curKillPosition = 0;    // the next place of the tour
  i64 firstKillMonsterType = 0;  // the kind of monster to kill first; 0: none is in view
  bool isOnTour = false;         // whether the player is walking to the next place
  double cacheDt = 0;            // seconds since the last step of the hunt
  Timer autoKillMonsterTimer;
};

/// Leads the player to the field where they earn most at their level, and hunts there.
void goHunting();
/// Lets the server lead the player back to a hunt. Players who are on a map for hunting stay there. Others go to their last field if it has
/// bosses, since bosses drop far more, or else to the field for their level.
void returnToHunt();
