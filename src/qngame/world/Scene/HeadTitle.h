#pragma once
#include "core/path/mapgrid.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_TITLE{246};
enum TitleKey : i64 { TITLE_WORN = 1 };  // the title's item type

/// What stands above the player's name on the map: the title of their realm, and the one that they wear with it.
class HeadTitle {
 public:
  float getHeight() const;       // of its upper edge above the player's feet
  std::string getWords() const;  // empty: no title yet, or it is hidden
  std::string getRealm() const;
  std::optional<MapPoint> getJingJieTitlePos() const;  // the middle of its upper edge on the screen; nothing while the player can't be seen
  void switchJingJieTitleState(bool shown) { away = !shown; }

 private:
  std::string getWorn() const;
  bool away = false;  // hidden, while TitleFlyView shows a new title flying to its place
};
