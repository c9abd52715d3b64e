#include "qngame/world/Scene/HeadTitle.h"

#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Service<HeadTitle> service{Life::Game, 149};

std::string HeadTitle::getWords() const {
  constexpr i64 levelsEach = 3;
  const i64 level = the<MainPlayData>().jingJieLevel;
  if (away || level <= 0 || the<SceneController>().areTitlesHidden()) return "";
  return text("境界%s重", toChineseNumber((level + levelsEach - 1) / levelsEach));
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
