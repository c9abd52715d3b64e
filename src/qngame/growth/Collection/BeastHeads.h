#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"

namespace s2c {
struct collection_master {
  i64 level = 0;
};
}  // namespace s2c
namespace c2s {
struct raise_collection_master {};
struct raise_beast_head {  // collects a head, or raises it by a star; both use up heads of its kind
  i64 place;
};
}  // namespace c2s

/// The heads of twelve beasts, which are collected for good. Each can be raised by stars, which use up further heads of its kind.
struct BeastHeads {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"BeastHeadView", 100051550}}};
  static constexpr i64 wholeSuit = 140001;  // the suit of all twelve; its level is the star that all of them have
  struct Head : Step {
    Item item;  // without an item_id if it isn't collected yet
    bool operator==(const Head&) const = default;
  };
  std::vector<Head> steps;

  /// The master of the collection raises the attributes of all heads.
  struct Master : Step {
    double share = 0, nextShare = 0;  // by how many percent, at this level and the next one
    bool operator==(const Master&) const = default;
  } master;

  BeastHeads(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const BeastHeads&) const = default;
};
