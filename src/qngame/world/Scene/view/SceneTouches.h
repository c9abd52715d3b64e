#pragma once
#include "core/ui/gamescene.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/GroundBrush.h"
#include "qngame/world/Scene/view/SeenMap.h"

/// Handles touches on the map: the player walks there, or uses the actor or thing that was touched.
class SceneTouches : public Owner {
 public:
  explicit SceneTouches(SeenMap& seen) : seen(seen) { listen<&SceneTouches::onTouch, &SceneTouches::onGathering>(); }
  void follow();  // called in each frame: the player walks to the finger as long as it stays down
  void letGo() { following = gathers = false; }
  void draw(const GroundBrush& brush) const;  // marks the place to which the touch sends the player

 private:
  void onTouch(const Event::TouchEvent& e);
  void onGathering(const Event::GatheringChange& e);
  void goTo(Brush::Place at);
  bool touchActor(Brush::Place at);  // uses the actor at this place; false if there is none that can be used
  void gather(const ActorSo& thing);
  bool use(const ActorSo& a);  // fights, gathers, digs or speaks to the actor; false if it can't be used

  SeenMap& seen;
  bool following = false;  // whether the player walks to the finger
  // A touch on an enemy, or on a thing to gather, interrupts a hunt. This hunt goes on afterwards.
  AIStata interruptedHunt = AI_STATA_NONE;
  bool gathers = false;    // whether the player is gathering the touched thing, or walking to it
  double followAgain = 0;  // when the player next turns to the finger
  Brush::Place finger{};   // the finger's place, relative to the middle of the screen
  Brush::Place tapped{};   // the place on the ground that was last touched
  double tappedAt = -1;
};
