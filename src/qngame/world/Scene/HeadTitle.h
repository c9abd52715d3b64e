#pragma once
#include "core/path/mapgrid.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_TITLE{246};
enum TitleKey : i64 { TITLE_WORN = 1 };  // the item that it comes from

/// The title of the player's realm, above his name on the map, and the one that he wears with it.
class HeadTitle {
 public:
  float getHeight() const;       // above his feet
  std::string getWords() const;  // none: he has no title yet, or it isn't to be seen
  std::string getRealm() const;
  std::optional<MapPoint> getJingJieTitlePos() const;  // the middle of its upper edge on the screen; nothing while he isn't there
  void switchJingJieTitleState(bool shown) { away = !shown; }

 private:
  std::string getWorn() const;
  bool away = false;  // it is on its way there
};
