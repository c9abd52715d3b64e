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
  if (const auto* car = ownCar(); car && !follow) follow = every(car->getSpeed(), [this] { followPlayer(); });
}
void CarAIController::followPlayer() {
  const auto me = the<SceneController>().getMainPlayerVo();
  if (me && isNearCar(me->getPosition(), 6) && !isNearCar(me->getPosition(), 2)) sendMoveProtcal(me->getPosition());
}

void CarAIController::autoRotuYaBiao() {
  if (route) return;
  if (!checkCarInRange()) return the<TipController>().showTip("镖车距离太远");
  route = every(ownCar()->getSpeed(), [this] { stepOfRoute(); });
  the<HudController>().setGuaJiStata(false);
  ask(Ask::setAIState{AI_STATA_NONE});
  killFollowTimeId();
}
void CarAIController::stopAutoRoute() {
  if (!route) return;
  route.stop();
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
  createFollowTimer();
}
void CarAIController::onLead(const Event::PlayerLeads&) {
  if (!route) return;
  stopAutoRoute();
  the<TipController>().showTip("已停止自动护送");
}
void CarAIController::stepOfRoute() {
  auto& scene = the<SceneController>();
  if (!scene.getMainPlayerVo()) return;
  const MapPoint player = playerPosition();
  const bool walksOn = walkOn(player);
  if (!walksOn && !isNearCar(player, 3))
    if (auto* me = scene.getMainPlayerSo()) me->doIdle();
  if (const auto* car = ownCar(); car && !isNearCar(player, 6)) scene.mainPlayerMoveTo(0, car->getPosition(), {}, 2);
  sendMoveProtcal(player);
}
/// Continues the way to the NPC if the cart is right beside the player.
bool CarAIController::walkOn(MapPoint player) {
  if (!isNearCar(player, 1)) return false;
  auto& scene = the<SceneController>();
  if (const auto npc = getNpc(Commit_Miss_NpcId)) {
    const auto* me = scene.getMainPlayerSo();
    if (me && me->getStatesConsts() == States::Idle)
      scene.mainPlayerMoveTo(npc->map_id, MapUtil::getPixelByGrid(npc->map_id, {npc->posx, npc->posy}), {}, 1);
    if (commitTask()) stopAutoRoute();
  }
  return true;
}
void CarAIController::sendMoveProtcal(MapPoint to) {
  auto* car = ownCar();
  if (!car) return stopAutoRoute();
  const auto way = the<FindPath>().areaFindPath(car->getPosition(), to, true);
  if (way.path.size() < 2 || !isNearCar(to, 7)) return car->doIdle();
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
