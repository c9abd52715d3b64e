#pragma once
#include "localserver/worldpart.h"

/// What the player sees, and who hides whom: figures farther down the screen are drawn over those close above them.
class Sight : WorldPart {
 public:
  using WorldPart::WorldPart;
  static constexpr i64 farX = 17, farY = 14;  // how many cells the player sees; farX: to each side; farY: up and down
  bool isSeen(MapCell cell) const;
  /// Whether b, at that place, and `other` would hide each other.
  bool wouldOverlap(const Being& b, MapCell at, const Being& other) const;
  /// Whether b, at that place, would hide somebody who needn't make way for it, or be hidden by them.
  bool isCrowded(const Being& b, MapCell at) const;
  bool isAmongTownspeople(MapCell at) const;
  bool isOpen(MapCell at) const;  // whether no wall, house or tree stands in front of it
  /// Whether a foe, other than `who`, stands so close above or below that place that one of both would hide the other.
  bool isInColumnWithFoe(MapCell at, const Being* who = nullptr) const;
  static int yieldRank(const Being& b);  // of two beings, the one with the larger number makes way; if they are equal, both do

 private:
  bool isBroad(const Being& b) const;
  bool isBehindName(const Being& b, MapCell at) const;
  bool isAtPlayersFeet(const Being& b, MapCell at) const;
};
