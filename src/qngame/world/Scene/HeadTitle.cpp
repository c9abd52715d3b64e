/*
 * Puts together the titles above the player and the hero, and finds their place on the screen. The
 * words are made anew on each call from the character data, the bag and the scene, so a change of
 * level or title needs no update here. The one state kept is isHidden, which affects getWords()
 * but not the position, so that a new title can find its goal while the others are hidden.
 */
#include "qngame/world/Scene/HeadTitle.h"

#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Service<HeadTitle> service{Life::Game, 149};

static std::string titleOfRealm(i64 level) {
  constexpr i64 levelsEach = 3;
  // Rounds up to whole stages: levels 1 to 3 give stage 1, and level 4 gives (4 + 2) / 3 = 2.
  return level > 0 ? text("境界%s重", numberOfStage((level + levelsEach - 1) / levelsEach)) : "";
}
std::string HeadTitle::getWords() const {
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (isHidden || (me && me->isDie()) || the<SceneController>().areTitlesHidden()) return "";
  const std::string realm = getRealm();
  const std::string worn = getWorn();
  // The dot stands between two titles, never beside a single one.
  return realm.empty() || worn.empty() ? realm + worn : realm + "·" + worn;
}
std::string HeadTitle::getWordsOfHero() const {
  return the<SceneController>().areTitlesHidden() ? "" : titleOfRealm(the<MainHeroData>().jingJieLevel);
}
std::string HeadTitle::getRealm() const { return titleOfRealm(the<MainPlayData>().jingJieLevel); }
std::string HeadTitle::getWorn() const {
  constexpr std::string_view kind = "称号·";
  const i64 item_type = the<MainPlayData>().getModuleData(MODULE_TYPE_TITLE, TITLE_WORN);
  // A title that is no longer in the bag isn't shown, even if it is still set as worn.
  const std::string name = the<BagController>().getItemCount(item_type) ? getItemName(item_type) : "";
  // size() and substr() both count bytes, so the prefix is cut off whole.
  return name.starts_with(kind) ? name.substr(kind.size()) : name;
}
float HeadTitle::getHeight() const {
  constexpr float onFoot = 143;
  const auto* me = the<SceneController>().getMainPlayerSo();
  return onFoot + (me && me->getRideState() ? seatHeight : 0);
}
std::optional<MapPoint> HeadTitle::getJingJieTitlePos() const {
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me || me->isHidden() || me->isDie()) return {};
  const MapPoint foot = MapUtil::toScreen(me->getPosition());
  return MapPoint{foot.x, foot.y - getHeight()};
}
