#pragma once
#include "core/path/mapgrid.h"

/// The title of the player's realm, above his name on the map.
class HeadTitle {
 public:
  float getHeight() const;                             // above his feet
  std::string getWords() const;                        // none: he has no realm yet, or it isn't to be seen
  std::optional<MapPoint> getJingJieTitlePos() const;  // the middle of its upper edge on the screen; nothing while he isn't there
  void switchJingJieTitleState(bool shown) { away = !shown; }

 private:
  bool away = false;  // it is on its way there
};
