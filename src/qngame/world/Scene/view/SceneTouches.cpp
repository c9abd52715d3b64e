#include "qngame/world/Scene/view/SceneTouches.h"

#include <cmath>
#include <ranges>

#include "core/path/findpath.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/view/SceneNames.h"

void SceneTouches::onTouch(const Event::TouchEvent& e) {
  if (!the<SceneController>().getMainPlayerVo()) return;  // the screen only shows a picture of the last map
  finger = {e.x - seen.middle.x, e.y - seen.middle.y};
  if (e.phase == Touch::Began) {
    auto& hud = the<HudController>();
    if (hud.getOpenState()) return hud.OpenMenu();  // folds the menu, since it is open; this touch doesn't end a hunt
    // a second touch while the player gathers must not forget the hunt that the first one has interrupted
    const bool wasGathering = std::exchange(gathers, false);
    if (!wasGathering || ask(Ask::getAIState{}) != AI_STATA_NONE) interruptedHunt = ask(Ask::getHunt{});
    dispatch(Event::PlayerLeads{});
    following = !touchActor({e.x, e.y});
    if (!following) return;
    tapped = {e.x, e.y};
    tappedAt = seen.time;
    goTo(tapped);
  } else if (e.phase != Touch::Moved) {
    following = false;
  }
}
void SceneTouches::onGathering(const Event::GatheringChange& e) {
  if (e.seconds) return;  // the gathering has only begun
  const bool wasGathering = std::exchange(gathers, false);
  if (wasGathering && ask(Ask::getAIState{}) == AI_STATA_NONE) ask(Ask::setAIState{interruptedHunt});
}
void SceneTouches::follow() {
  if (following && seen.time >= followAgain) goTo({seen.middle.x + finger.x, seen.middle.y + finger.y});
}
/// The place nearest to the wanted one that isn't on an NPC, nor directly in front of or behind one, where one would hide the other.
static MapPoint besideNpc(const MapConfigData& map, MapPoint wanted) {
  const auto& scene = the<SceneController>();
  const auto at = the<FindPath>().findNearestVilidPoint(wanted).value_or(wanted);
  const MapCell to = map.getGridByPixel(at);
  const auto npcs = scene.getActors(ACTOR_NPC);
  // Whether an NPC stands right above or below the cell, or on it. Those to the left and right don't matter, as nobody hides them.
  const auto isNpcAboveOrBelow = [&](MapCell cell) {
    return std::ranges::any_of(npcs,
                               [cell](auto* npc) { return npc->getGridPos().x == cell.x && cellsBetween(npc->getGridPos(), cell) <= 1; });
  };
  if (!isNpcAboveOrBelow(to)) return at;
  const bool fromLeft = scene.getMainPlayerPosition().x < at.x;
  for (const auto side : {fromLeft ? DIRECTION_LEFT : DIRECTION_RIGHT, fromLeft ? DIRECTION_RIGHT : DIRECTION_LEFT})
    if (const auto beside = cellBeside(to, side); map.isTileCanWalk(beside.x, beside.y) && !isNpcAboveOrBelow(beside))
      return map.getPixelByGrid(beside);
  return at;
}
void SceneTouches::goTo(Brush::Place at) {
  constexpr double pause = 0.4;  // seconds until the player turns to the finger again, if it stays on the ground
  followAgain = seen.time + pause;
  constexpr i64 thisMap = 0;
  const MapPoint touched = seen.map->flipped({at.x, at.y});  // on the screen, y goes down; in the world, it goes up
  the<SceneController>().mainPlayerMoveTo(thisMap, besideNpc(*seen.map, touched), [](bool onSpot) {
    if (onSpot) the<DropController>().takeWhatLiesHere();
  });
}
/// Handles a touch on an actor or on its name. Actors that can't be used are ignored, so that the touch counts for the ground behind them:
/// otherwise, players would often stand still in a crowd. Corpses come last, since a boss's corpse may lie in front of enemies who are
/// still fighting.
bool SceneTouches::touchActor(Brush::Place at) {
  seen.lookAround();
  constexpr bool living = false, dead = true;
  const auto useTouched = [&](bool isDead) {
    for (auto* a : std::views::reverse(seen.actors))
      if (a->isDie() == isDead && seen.isTouched(*a, at) && use(*a)) return true;
    return false;
  };
  if (useTouched(living)) return true;
  const auto* named = the<SceneController>().getActorSo(the<SceneNames>().ownerAt(at));
  if (named && use(*named)) return true;
  return useTouched(dead);
}
/// Whether the player may still dig corpses, or loot lies on the ground.
static bool isSomethingLeft() {
  return the<MainPlayData>().setAndGetMainPlayerDigTimes() > 0 ||
         the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS);
}
void SceneTouches::gather(const ActorSo& thing) {
  gathers = true;
  const auto begin = [id = thing.getId()](bool) {
    constexpr i64 unused = 0;
    send<c2s::active_mapinteractive>(id, unused);
  };
  auto& scene = the<SceneController>();
  scene.mainPlayerGoBeside(scene.getCurMapId(), thing.getGridPos(), begin, thing.getRange());
}
bool SceneTouches::use(const ActorSo& a) {
  if (a.isMainPlayerType() || a.isMine()) return false;
  const bool isEmptyCorpse = a.isDie() && !(a.hasTreasure() && isSomethingLeft());
  if (isEmptyCorpse) return false;
  auto& scene = the<SceneController>();
  constexpr i64 thisMap = 0;
  if (a.isDie())
    ask(Ask::setAIState{.state = AI_STATA_GET_DROP, .then = interruptedHunt});
  else if (a.getKind() == ACTOR_NPC)
    scene.playerGotoNpc(thisMap, a.getConfigID(), a.getPosition());
  else if (a.getKind() == ACTOR_INTERACTIVE)
    gather(a);
  else if (the<TargetController>().checkIsTargetIdCanAttack(a.getId()))
    ask(Ask::setAIState{.state = AI_STATA_KILLLTARGET, .targetId = a.getId(), .then = interruptedHunt});
  else
    return false;
  return true;
}
void SceneTouches::draw(const GroundBrush& brush) const {
  constexpr double shown = 0.5;
  const double age = seen.time - tappedAt;
  if (age >= shown) return;
  const float side = 24 + 8 * float(std::round(4 * (1 - age / shown)));  // shrinks in few steps, since each size needs its own picture
  brush.layRing(tapped, side, Skin::gold.with(1 - age / shown));
}
