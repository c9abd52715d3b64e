#include "qngame/world/Scene/view/SeenMap.h"

#include <cmath>

#include "platform/widget/screen.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SceneNames.h"

using Place = Brush::Place;

Place footOf(const ActorVo& who) {
  const auto at = MapUtil::getMapConfigData(the<SceneController>().getCurMapId()).flipped(who.getPosition());
  return {float(at.x), float(at.y)};
}
float sideOf(const ActorVo& who) {
  constexpr float usual = 76, elite = 112, boss = 156;
  constexpr float herd[] = {0, 10, 4, 14, 7};  // by how many pixels ordinary monsters are larger than `usual`
  if (const float own = sideOfPictures(who.getBodyModelId()); own > 0) return own;
  if (who.isBoss()) return boss;
  if (who.isJinyin()) return elite;
  if (who.isMonster()) return usual + herd[size_t(who.getId()) % std::size(herd)];
  return who.getKind() == ACTOR_INTERACTIVE ? 44.f : personSide;
}
float heightOf(const ActorVo& who) {
  // Monsters may be lower than their square, but never count as higher. Some NPCs are stones, which rise above theirs.
  const float heightInSquare = the<SceneNames>().getHeightInSquare(who.getBodyModelId());
  const float counted = who.isMonster() ? std::min(1.f, heightInSquare) : std::max(1.f, heightInSquare);
  const float height = sideOf(who) * footLine * counted + (who.getRide() ? seatHeight : 0);
  constexpr float tallest = 180;  // of the figures that the client draws itself
  const bool isGiant = height > tallest;
  if (!isGiant) return height;
  // A giant may reach beyond the screen. It counts as lower then, so that its name stays on the screen, below the panels.
  constexpr float panelsAndName = 150;
  const float heightInSight = float(MapUtil::toScreen(who.getPosition()).y) - panelsAndName;
  return within(heightInSight, tallest, height);
}
Place onPixels(Place at) {
  const float scale = the<Screen>().getCanvas().getScale();
  return {std::round(at.x * scale) / scale, std::round(at.y * scale) / scale};
}

void SeenMap::lookAround() {
  actors.clear();
  for (auto& a : the<SceneController>().getActors())
    if (!a->isHidden()) actors.push_back(a.get());
  // in a row of actors the player comes last, and so is drawn in front
  std::ranges::stable_sort(actors, std::greater(), [](auto* a) { return std::pair(a->getPosition().y, !a->isMainPlayerType()); });
}
Place SeenMap::placeOf(MapPoint p) const {
  const auto at = map->flipped(p);
  return onPixels({float(at.x), float(at.y)});
}
Rect SeenMap::figureOf(const ActorVo& who) const {
  const float side = sideOf(who);
  const Place foot = placeOf(who.getPosition());
  return {foot.x - side / 2, foot.y - side * footLine, side, side};
}
bool SeenMap::isTouched(const ActorVo& who, Place at) const {
  Rect body = figureOf(who);
  const auto beast = std::ranges::find(beasts, who.getId(), &std::pair<i64, Rect>::first);
  if (beast != beasts.end()) {  // it may be drawn beside its cell, so its square also counts where its picture is
    const Rect& drawn = beast->second;
    body = body | Rect{drawn.x + (drawn.width - body.width) / 2, body.y, body.width, body.height};
  }
  return body.has(at.x, at.y);
}
