#pragma once
#include "core/ui/gamescene.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/GroundBrush.h"
#include "qngame/world/Scene/view/SeenMap.h"

/// Takes touches on the map: the player goes there, or deals with whoever stands there.
class SceneTouches : public Owner {
 public:
  explicit SceneTouches(SeenMap& seen) : seen(seen) { listen<&SceneTouches::onTouch, &SceneTouches::onGathering>(); }
  void follow();  // in each frame: the player walks on to the finger as long as it stays down
  void letGo() { following = gathers = false; }
  void draw(const GroundBrush& brush) const;  // marks where the touch sends the player

 private:
  void onTouch(const Event::TouchEvent& e);
  void onGathering(const Event::GatheringChange& e);
  void goTo(Brush::Place at);
  bool touchActor(Brush::Place at);  // false: nobody stands there
  void gather(const ActorSo& thing);
  bool turnTo(const ActorSo& a);  // false: there is nothing to do with this one

  SeenMap& seen;
  bool following = false;
  // The hunt that a touch on an enemy, or on something to gather, has interrupted: it goes on afterwards.
  AIStata before = AI_STATA_NONE;
  bool gathers = false;  // the player gathers what was touched, or is on the way there
  double followAgain = 0, tappedAt = -1;
  Brush::Place finger{};  // relative to the middle of the screen
  Brush::Place tapped{};
};
