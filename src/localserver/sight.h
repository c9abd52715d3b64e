#pragma once
#include "localserver/worldpart.h"

/// What the player sees, and who hides whom: whoever stands farther down the screen is seen before those close above him.
class Sight : WorldPart {
 public:
  using WorldPart::WorldPart;
  static constexpr i64 farX = 17, farY = 14;  // cells that he sees to both sides, and up and down
  bool isSeen(MapCell cell) const;
  bool clash(const Being& b, MapCell at, const Being& other) const;  // one would hide the other
  /// Whether it would hide somebody there, or be hidden, who needn't make way for it.
  bool isCrowded(const Being& b, MapCell at) const;
  bool isAmongTownspeople(MapCell at) const;
  bool isOpen(MapCell at) const;                                  // no wall, house or tree stands before it
  bool isInColumn(MapCell at, const Being* who = nullptr) const;  // with other foes: one would hide the next
  static int placeOf(const Being& b);                             // the smaller makes no way for the larger

 private:
  bool isBroad(const Being& b) const;
  bool isBehindName(const Being& b, MapCell at) const;
  bool isAtPlayersFeet(const Being& b, MapCell at) const;
};
