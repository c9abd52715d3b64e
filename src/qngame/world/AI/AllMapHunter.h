#pragma once
#include "core/path/mapgrid.h"
#include "core/run/controller.h"
#include "qngame/world/Scene/messages.h"

/// Hunts over the whole map. Fights monsters in view, first those for a task. If there are none, walks from one boss's place to the next.
class AllMapHunter : public Owner {
 public:
  static constexpr double lookEvery = 0.1;  // seconds between two looks around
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
  void lookAround();
  void turnToRival();
  size_t nearestPlace() const;
  void goOnFromHere();
  void hunt();
  void updateFirstToKillMonster();
  void onArrive();
  struct Stop {
    MapCell cell;
    i64 monster;
    bool met = false;  // whether the player has passed this place in the current round, and found the monster missing or dead
  };
  std::vector<Stop> tour;
  size_t curKillPosition = 0;
  i64 firstKillMonsterType = 0;
  bool isOnTour = false;  // whether the player is walking to the next place
  double cacheDt = 0;
  Timer autoKillMonsterTimer;
};

/// Leads the player to the field where they earn most at their level, and hunts there.
void goHunting();
/// Leads the player back to their last field if it is one of bosses, which may be far richer than others. Otherwise does the same as
/// goHunting().
void huntOn();
