#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"

namespace c2s {
struct raise_beast_head {  // collects a head, or raises it by a star; either takes heads of its kind
  i64 place;
};
}  // namespace c2s

/// Heads of the twelve beasts, collected for good. Each rises by stars, which take further heads of its kind.
struct BeastHeads {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"BeastHeadView", 100051550}}};
  static constexpr i64 wholeSuit = 140001;  // the suit of all twelve; its level is the star that all of them have
  struct Head : Step {
    Item item;  // without an item_id it isn't collected yet
    bool operator==(const Head&) const = default;
  };
  std::vector<Head> steps;

  BeastHeads(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const BeastHeads&) const = default;
};
