#pragma once
#include "qngame/growth/Meridian/messages.h"
#include "qngame/shared/growth/Step.h"

/// The hero's meridians are channels in five tiers. Each tier opens at a level of the hero: until then, the page doesn't turn to it, and no
/// badge calls there. Raising a channel may fail, and every failure adds to a blessing. A full blessing is paid out in coins.
struct Meridian {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"MeridianView", 100184000, true}}};
  static constexpr i64 tiers = 5, channels = 10, maxLevel = 10;
  static constexpr i64 trueQi = 24;  // the money that channels take besides coins
  struct Channel : Step {
    i64 tier = 0, type = 0;
    i64 rate = 0;  // the chance of the next attempt, in ten-thousandths
    bool operator==(const Channel&) const = default;
  };
  std::vector<Channel> steps;  // ordered by tier
  i64 total = 0;               // the levels of all channels together
  i64 suitLevel = 0;           // the level of MeridiansSuitData that this total has reached

  explicit Meridian(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const Meridian&) const = default;
  static constexpr i64 orderOf(i64 tier, i64 type) { return tier * 100 + type; }  // the number of a channel in messages
  static i64 opensAt(i64 tier);                                                   // the hero's level that opens the tier
  static i64 fullBlessing();
  static i64 coinsForFullBlessing();
};

struct MeridiansSuitData {  // what the levels of all channels together give
  i64 level, attr_id, req_value;
};
