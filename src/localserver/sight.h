#pragma once
#include "localserver/worldpart.h"

/// Who hides whom: whoever stands farther down the screen is seen before those close above him.
class Sight : WorldPart {
 public:
  using WorldPart::WorldPart;
  enum Room : i64 { InFight = 1, AtRest = 2 };  // so many rows are between two of one column who are both seen
  static bool clash(const Being& b, MapCell at, const Being& other, Room room);  // one would hide the other
  /// Whether it would hide somebody there, or be hidden, who needn't make way for it.
  bool isCrowded(const Being& b, MapCell at, Room room) const;
  static int placeOf(const Being& b);  // the smaller makes no way for the larger

 private:
  bool isBehindName(MapCell at) const;
};
