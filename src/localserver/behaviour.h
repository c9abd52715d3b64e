#pragma once
#include "localserver/combat.h"

/// What everybody on the map does on his own: monsters stroll and hunt, the hero and pets go with the player, the fallen come back.
class Behaviour : WorldPart {
 public:
  using WorldPart::WorldPart;
  void live(Being& b);  // when it acts again
  bool step(Being& b, MapCell towards, double seconds);

 private:
  void returnToLife(Being& b);
  void stroll(Being& b);
  void prowl(Being& b);
  void battle(Being& b);
  void accompany(Being& b);
  Being& victimOf(const Being& monster);
  Being* foeOf(const Being& fellow, bool hunts);
  Combat combat{session};
};
