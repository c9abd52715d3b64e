#pragma once
#include "core/path/mapgrid.h"
#include "core/run/controller.h"
#include "qngame/world/Scene/messages.h"

/// Hunts over the whole map: fights what is in view, what a task asks for first, and walks from boss place to boss place where there is
/// nothing to fight.
class AllMapHunter : public Owner {
 public:
  static constexpr double lookEvery = 0.1;  // seconds between two looks around
  AllMapHunter();
  void onEnter();
  void onExit();
  void onTimer(double dt);
  void resetTarget(i64 monster);  // a boss or an elite has come into view
  void forceDoTask();

 private:
  void onWalkEnded(const Event::MainWalkEnded&) {
    cacheDt = lookEvery;  // so that the hunter acts at once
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
    bool met = false;  // the player was near in this round, and the monster wasn't there or had fallen
  };
  std::vector<Stop> tour;
  size_t curKillPosition = 0;
  i64 firstKillMonsterType = 0;
  bool isOnTour = false;  // walking to the next place
  double cacheDt = 0;
  Timer autoKillMonsterTimer;
};

/// Leads to the field where a player of this level earns most, and hunts there.
void goHunting();
/// Leads back to where the player hunted, if that is a field of bosses, which may be far richer; otherwise to the field of goHunting().
void huntOn();
