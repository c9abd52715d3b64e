#pragma once
#include "core/path/mapgrid.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_TITLE{246};
enum TitleKey : i64 { TITLE_WORN = 1 };  // the item type of the title that the player wears

/// The titles above names on the map. Above the player's name stand that of their realm and another one that they choose; above the hero's
/// name stands that of the hero's realm.
class HeadTitle {
 public:
  float getHeight() const;             // how far the titles reach above the player's feet
  std::string getWords() const;        // "" if there is no title yet, or it is hidden
  std::string getWordsOfHero() const;  // the same for the hero
  std::string getRealm() const;
  // the middle of the titles' upper edge on the screen; nothing while the player can't be seen
  std::optional<MapPoint> getJingJieTitlePos() const;
  void switchJingJieTitleState(bool shown) { isHidden = !shown; }

 private:
  std::string getWorn() const;
  bool isHidden = false;  // whether the titles are hidden, while TitleFlyView shows a new title that flies to its place
};
