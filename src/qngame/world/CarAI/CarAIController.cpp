#include "qngame/world/CarAI/CarAIController.h"

#include "core/path/findpath.h"
#include "core/path/math.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"

static const Controller<CarAIController> controller{72};

constexpr i64 Commit_Miss_NpcId = NpcViewConst::escortMaster;  // the NPC who takes the cart
constexpr i64 handInRadius = 3;
constexpr i64 farthestToFollow = 6;  // cells; the cart doesn't follow a player who is farther away

static ActorSo* ownCar() { return the<SceneController>().getCarSo(the<MainPlayData>().playerId); }
/// Whether a place is at most this many cells from the cart, both horizontally and vertically.
static bool isNearCar(MapPoint place, i64 cells) {
  const auto* car = ownCar();
  const i64 map = the<SceneController>().getCurMapId();
  return car && Math::isInDistance(MapUtil::getGridByPixel(map, place), MapUtil::getGridByPixel(map, car->getPosition()), cells);
}
static MapPoint playerPosition() { return the<SceneController>().getMainPlayerPosition(); }

bool CarAIController::checkCarInRange() const { return isNearCar(playerPosition(), 4); }

void CarAIController::createFollowTimer() {
  const auto* car = ownCar();
  if (!car || follow) return;
  const double stepTime = car->getSpeed();  // in seconds, despite the name
  follow = every(stepTime, [this] { followPlayer(); });
}
void CarAIController::followPlayer() {
  const auto me = the<SceneController>().getMainPlayerVo();
  if (!me) return;
  constexpr i64 closeEnough = 2;  // cells
  const bool isLost = !isNearCar(me->getPosition(), farthestToFollow);
  const bool isBeside = isNearCar(me->getPosition(), closeEnough);
  if (!isLost && !isBeside) sendMoveProtcal(me->getPosition());
}

void CarAIController::autoRotuYaBiao() {
  if (route) return;
  if (!checkCarInRange()) return the<TipController>().showTip("镖车距离太远");
  const double stepTime = ownCar()->getSpeed();  // in seconds, despite the name
  route = every(stepTime, [this] { stepOfRoute(); });
  the<HudController>().setGuaJiStata(false);
  ask(Ask::setAIState{AI_STATA_NONE});
  killFollowTimeId();  // the route moves the cart from now on
}
void CarAIController::stopAutoRoute() {
  if (!route) return;
  route.stop();
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
  createFollowTimer();  // from now on, the cart follows the player again
}
void CarAIController::onLead(const Event::PlayerLeads&) {
  if (!route) return;
  stopAutoRoute();
  the<TipController>().showTip("已停止自动护送");
}
/// The player sets out when the cart is right beside them, and stops to wait once it is more than three cells behind. If it is lost, they
/// go back to it.
void CarAIController::stepOfRoute() {
  constexpr i64 mostBehind = 3;
  auto& scene = the<SceneController>();
  if (!scene.getMainPlayerVo()) return;
  const MapPoint player = playerPosition();
  const bool walksOn = walkOn(player);
  if (!walksOn && !isNearCar(player, mostBehind))
    if (auto* me = scene.getMainPlayerSo()) me->doIdle();
  constexpr i64 thisMap = 0, cellsBeforeCar = 2;
  if (const auto* car = ownCar(); car && !isNearCar(player, farthestToFollow))
    scene.mainPlayerMoveTo(thisMap, car->getPosition(), {}, cellsBeforeCar);
  sendMoveProtcal(player);
}
/// Continues the way to the NPC if the cart is right beside the player; otherwise returns false.
bool CarAIController::walkOn(MapPoint player) {
  if (!isNearCar(player, 1)) return false;
  auto& scene = the<SceneController>();
  if (const auto npc = getNpc(Commit_Miss_NpcId)) {
    const auto* me = scene.getMainPlayerSo();
    constexpr i64 cellsBeforeNpc = 1;  // where the player stops
    if (me && me->getStatesConsts() == States::Idle)
      scene.mainPlayerMoveTo(npc->map_id, MapUtil::getPixelByGrid(npc->map_id, {npc->posx, npc->posy}), {}, cellsBeforeNpc);
    if (commitTask()) stopAutoRoute();
  }
  return true;
}
/// Moves the cart a step towards the player. If there is no way, or the player is too far away, the cart waits.
void CarAIController::sendMoveProtcal(MapPoint player) {
  auto* car = ownCar();
  if (!car) return stopAutoRoute();
  constexpr bool refuseJump = true;
  const auto way = the<FindPath>().areaFindPath(car->getPosition(), player, refuseJump);
  constexpr i64 farthest = 7;  // the cart waits for a player who is farther away
  if (!way.found || way.path.size() < 2 || !isNearCar(player, farthest)) return car->doIdle();
  const auto direction = Math::getDirectionByPoint(car->getPosition(), way.path[1].point);
  if (direction == DIRECTION_NIL) return car->doIdle();
  the<SceneController>().trySendMapCarmove(car->getId(), direction);
}
/// Speaks to the NPC if the cart has arrived; otherwise returns false.
bool CarAIController::commitTask() {
  const auto npc = getNpc(Commit_Miss_NpcId);
  const auto* car = ownCar();
  if (!npc || !car || !the<SceneController>().checkIsInRadius(npc->map_id, {npc->posx, npc->posy}, handInRadius, *car)) return false;
  dispatch(Event::NPCClicked{npc->id});
  dispatch(Event::YaBiao_Route_End{});
  return true;
}
