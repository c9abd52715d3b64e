#pragma once
#include "core/ui/gamescene.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/GroundBrush.h"
#include "qngame/world/Scene/view/SeenMap.h"

/// What a finger on the map wants: to go there, or to whoever stands there.
class SceneTouches : public Owner {
 public:
  explicit SceneTouches(SeenMap& seen) : seen(seen) { listen<&SceneTouches::onTouch, &SceneTouches::onGathering>(); }
  void follow();  // in each frame: the player walks on to the finger as long as it stays down
  void letGo() { following = gathers = false; }
  void draw(const GroundBrush& brush) const;  // where it sends the player

 private:
  void onTouch(const Event::TouchEvent& e);
  void onGathering(const Event::GatheringChange& e);
  void goTo(Brush::Place at);
  bool touchActor(Brush::Place at);  // false: nobody stands there
  void gather(const ActorSo& thing);
  bool turnTo(const ActorSo& a);  // false: there is nothing to do with him

  SeenMap& seen;
  bool following = false;
  AIStata before = AI_STATA_NONE;  // his hunt until he was led to whom he fights, or what he gathers: it goes on then
  bool gathers = false;            // or is on his way there
  double followAgain = 0, tappedAt = -1;
  Brush::Place finger{};  // from the middle of the screen
  Brush::Place tapped{};
};
