#pragma once
#include "qngame/growth/Hero/Ride.h"

/// The places where a mount or wings wear their pieces rise by stars. A place keeps its stars, whatever it holds. All stars of a ride
/// together give the levels of its suit.
struct RideStars {
  struct Kind : GrowthKind {
    RideNo no;
    const RideKind& ride() const { return rides[no]; }
  };
  static constexpr Kind kinds[] = {
      {{"HeroHorseStars", 100042900, OfHero}, HeroMount},
      {{"HeroWingStars", 100042800, OfHero}, HeroWings},
      {{"HorseStars", 100041800}, RoleMount},
      {{"WingStars", 100041700}, RoleWings},
  };
  static constexpr i64 mostStars = 15;
  struct Place : Step {
    bool isOpen = false;
    i64 opensAt = 0;  // the stage of the ride that opens the place
    Item worn;        // without an item_type if the place is empty
    bool operator==(const Place&) const = default;
  };
  std::vector<Place> steps;
  i64 stars = 0;                           // of all places together
  i64 suitAttrId = 0, nextSuitAttrId = 0;  // what they give together, and what the next level of the suit will give; 0: nothing
  i64 starsForNextSuit = 0;                // 0: there is no next level

  RideStars(const Grower& who, const Kind& kind);
  bool operator==(const RideStars&) const = default;
};
