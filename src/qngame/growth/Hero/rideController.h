/*
 * Four handlers, one for each message type, pass their RideNo to a shared template, which stores
 * the record and may celebrate it. Later questions are answered from the stored facts, not from
 * the message.
 */
#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/FeatureQuestions.h"

/// Receives the server's messages about the four rides, celebrates each new level, and says which wings a character shows.
class rideController : public BaseController {
 public:
  rideController();
  void init() override;
  RideState getRide(RideNo no) const { return rides[no].state(myself()); }

 private:
  void hero_horse_info(const s2c::hero_horse_info& m) { take(m, HeroMount); }
  void hero_wings_info(const s2c::hero_wings_info& m) { take(m, HeroWings); }
  void horse_info(const s2c::horse_info& m) { take(m, RoleMount); }
  void wings_info(const s2c::wings_info& m) { take(m, RoleWings); }
  template <class M> void take(const M& m, RideNo no) {
    // Must come before celebrate, which reads the new level through getRide and not from m.
    the<FactsController>().keep(m);
    if (m.uplevel) celebrate(no);
  }
  void celebrate(RideNo no);
  i64 getWingsShow(const Ask::getWingsShow& q) { return wingsOf(myself(), q.hero); }
};
