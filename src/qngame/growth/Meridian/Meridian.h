#pragma once
#include "qngame/growth/Meridian/messages.h"
#include "qngame/shared/growth/Step.h"

/// The hero's meridians: channels in five tiers, each of which opens with the hero's level. A step may fail.
struct Meridian {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"MeridianView", 100184000, true}}};
  static constexpr i64 tiers = 5, channels = 8, maxLevel = 10, trueQi = 24;
  struct Channel : Step {
    i64 tier = 0, type = 0;
    i64 rate = 0;  // the chance of the next step, in ten-thousandths
    bool operator==(const Channel&) const = default;
  };
  std::vector<Channel> steps;  // by tier
  i64 total = 0, suitLevel = 0;

  Meridian(const Grower& who, const Kind& kind);
  bool operator==(const Meridian&) const = default;
  static constexpr i64 orderOf(i64 tier, i64 type) { return tier * 100 + type; }  // as messages name a channel
  static i64 opensAt(i64 tier);                                                   // requirement level of the hero
  static i64 fullBlessing();
  static i64 paidOut();  // coins, for a full blessing
};

struct MeridiansSuitData {  // what all channels together give
  i64 level, attr_id, req_value;
};
