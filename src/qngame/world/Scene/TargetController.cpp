/*
 * Decides whom the player may fight, finds the nearest of them, and counts the monsters that a
 * blow would hit. The actors are read afresh from SceneController on each call; the only state
 * kept here is outOfReach, which markOutOfReach() fills. The searches for enemies use isPrey(),
 * which combines that list with the rules of checkIsTargetCanAttack(). The public checks apply the
 * rules alone, so an enemy that the searches skip for now can still pass them.
 */
#include "qngame/world/Scene/TargetController.h"

#include "core/path/math.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<TargetController> controller{91};

/// The nearest actor in view for which `test` returns true; 0: none.
template <class Test> static i64 nearest(Test test) {
  const auto& scene = the<SceneController>();
  const auto here = scene.getMainPlayerPosition();
  i64 found = 0;
  double best = 0;
  for (auto& a : scene.getActors()) {
    if (!test(*a)) continue;
    // Squared distances put the actors in the same order as real ones, so no root is needed.
    const double far = Math::distanceWithNoSqrt(here, a->getPosition());
    // `best` means nothing until somebody is found, so the first match is taken at any distance.
    // Of two equally near actors, the one that came into view first stays.
    if (!found || far < best) {
      found = a->getId();
      best = far;
    }
  }
  return found;
}
i64 TargetController::getNearestMonster() const {
  return nearest([this](auto& a) { return a.isMonster() && isPrey(a); });
}
// The span points at the parameter itself, which outlives the search.
i64 TargetController::getNearestMonsterById(i64 config) const { return getNearestMonsterOf({&config, 1}); }
i64 TargetController::getNearestMonsterOf(std::span<const i64> configs) const {
  return nearest([&](auto& a) { return a.isMonster() && std::ranges::find(configs, a.getConfigID()) != configs.end() && isPrey(a); });
}
i64 TargetController::getNearestMirror() const {
  return nearest([this](auto& a) { return a.isMirror() && isPrey(a); });
}
/// Whether the player may fight this actor and can reach it.
bool TargetController::isPrey(const ActorVo& a) const {
  const auto known = outOfReach.find(a.getId());
  // An entry that has run out no longer counts, even while it is still in the map. An actor marked
  // at 100 seconds is skipped until 115 and is prey again from then on.
  return checkIsTargetCanAttack(a) && (known == outOfReach.end() || known->second <= gameTime());
}
void TargetController::markOutOfReach(MapCell cell) {
  constexpr double patience = 15;
  auto& scene = the<SceneController>();
  const double now = gameTime();
  // Old entries are only removed here, which keeps the map from growing with actors that are long
  // gone.
  std::erase_if(outOfReach, [now](auto& known) { return known.second <= now; });
  for (auto& a : scene.getActors())
    if (!a->isMainPlayerType() && a->getGridPos() == cell) {
      // Marking an actor again starts its 15 seconds anew.
      outOfReach[a->getId()] = now + patience;
      // Otherwise the player would keep as target an enemy that the searches now skip.
      if (scene.getMainPlayerTargetId() == a->getId()) scene.setMainPlayerTargetId(0);
    }
}
i64 TargetController::getNearestDrop(double pixels) const {
  const auto here = the<SceneController>().getMainPlayerPosition();
  i64 found = 0;
  // The limit is squared like the distances: for 50 pixels it is 2500, and a drop exactly that far
  // away still counts.
  double best = pixels * pixels;
  for (auto& [id, drop] : the<DropController>().getDrops())
    if (const double far = Math::distanceWithNoSqrt(here, drop.at); far <= best && the<DropController>().canTake(drop)) {
      found = id;
      best = far;
    }
  return found;
}

static bool isOutlaw(const ActorVo& a) { return a.HavaStatuBit(STATUS_YELLOWNAME) || a.HavaStatuBit(STATUS_REDNAME); }
static bool isComrade(const ActorVo& a) {
  const auto me = the<SceneController>().getMainPlayerVo();
  // Without the test for an empty name, two people without a guild would count as comrades.
  return me && !a.getGuildName().empty() && a.getGuildName() == me->getGuildName();
}
static bool mayFightPlayer(const ActorVo& a) {
  const auto me = the<SceneController>().getMainPlayerVo();
  // The map and the safe area come before the PK mode: where they forbid fighting, no mode allows
  // it.
  if (!me || the<SceneController>().getSceneInfo().noPK || the<SceneController>().isInSafeArea()) return false;
  switch (the<MainPlayData>().pkMode) {
    case PK_MODE_PEACE: return false;
    case PK_MODE_JUSTICE: return isOutlaw(a);
    case PK_MODE_GUILD: return !isComrade(a);
    case PK_MODE_CAMP: return ask(Ask::getCamp{a.getServer()}) != ask(Ask::getCamp{});
    // Server 0 stands for this one, so such an actor is spared just like one with the player's own
    // server id.
    case PK_MODE_SERVER: return a.getServer() && a.getServer() != the<MainPlayData>().server_id;
    // Any mode not named above allows everybody, even members of the player's guild.
    default: return true;
  }
}
bool TargetController::checkIsTargetCanAttack(const ActorVo& a) const {
  // This comes before the kinds, so the dead, the player and whatever belongs to the player are
  // refused in every mode and on every map.
  if (a.isDie() || a.isMainPlayerType() || a.isMine()) return false;
  switch (a.getKind()) {
    // Monsters don't depend on the PK mode or the safe area, unlike the players below.
    case ACTOR_MONSTER: return !isComrade(a);  // not a flag that belongs to the player's guild
    case ACTOR_MIRROR:
      // in contests, everybody outside of the player's guild is an enemy
      return !isComrade(a) && (isActivityMap(the<SceneController>().getCurMapId()) || mayFightPlayer(a));
    case ACTOR_PLAYER:
    case ACTOR_HERO:
    case ACTOR_SUMMON:
    case ACTOR_PET:
    case ACTOR_CAR: return mayFightPlayer(a);
    default: return false;
  }
}
bool TargetController::checkIsTargetIdCanAttack(i64 id) const {
  const auto a = the<SceneController>().getActorVo(id);
  return a && checkIsTargetCanAttack(*a);
}
bool TargetController::checkIsMonsterCanAttack(i64 id) const {
  const auto a = the<SceneController>().getActorVo(id);
  return a && (a->isMonster() || a->isMirror()) && checkIsTargetCanAttack(*a);
}

template <class Test> static i64 countMonsters(Test test) {
  // Only kind and life matter here, not whether the player may attack the monster or can reach it.
  return std::ranges::count_if(the<SceneController>().getActors(), [&](auto& a) { return a->isMonster() && !a->isDie() && test(*a); });
}
static MapCell cellOf(MapPoint p) { return MapUtil::getGridByPixel(the<SceneController>().getCurMapId(), p); }
/// How many monsters a sweep would hit.
i64 TargetController::getBanYueNum(Direction direction, MapPoint player) const {
  const auto me = cellOf(player);
  return countMonsters([&](auto& a) {
    // Adding 8 keeps the remainder from going below 0. Facing 7 with a monster in direction 0
    // gives (0 - 7 + 8) % 8 = 1, which is just beside the line of sight.
    const int turn = (directionTo(me, a.getGridPos()) - direction + 8) % 8;  // eighths of a full turn, clockwise
    const bool isAhead = turn <= 1 || turn == 7;
    // So the sweep covers three neighbouring cells: the one straight ahead and one on either side
    // of it.
    return cellsBetween(me, a.getGridPos()) == 1 && isAhead;
  });
}
/// How many monsters a thrust would hit. It reaches the target's cell and the one behind that.
i64 TargetController::getCiShaNum(Direction direction, MapPoint target) const {
  const auto first = cellOf(target);
  // The second cell lies beyond the target only if `direction` is the one from the player to the
  // target.
  const auto second = cellBeside(first, direction);
  return countMonsters([&](auto& a) { return a.getGridPos() == first || a.getGridPos() == second; });
}
/// Returns no monster, but how many there are in the area.
i64 TargetController::getMonsterInRange(const MapRect& area) const {
  // This compares exact positions, not cells as the two counts above do.
  return countMonsters([&](auto& a) { return area.contains(a.getPosition()); });
}
