#include "qngame/world/NpcView/NpcViewController.h"

#include "core/ui/view.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AllMapHunter.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

static const Controller<NpcViewController> controller{193};

NpcViewController::NpcViewController() {
  receive<&NpcViewController::bubble_end>();
  listen<&NpcViewController::onNpc, &NpcViewController::onKilled, &NpcViewController::onMap, &NpcViewController::onItems>();
  replies<&NpcViewController::isActivityRange>(this);
}
/// Whether the name of that player is hidden, as those of all other players are during the passion-point event.
bool NpcViewController::isActivityRange(const Ask::isActivityRange& who) {
  const auto& me = the<MainPlayData>();
  return me.mapId == NpcViewConst::passionMap && who.playerId != me.playerId && ask(Ask::getActIsOpen{NpcViewConst::passionPoints});
}
void NpcViewController::openYabiaoNpc(const Open::NpcYaBiaoView& how) { open(how); }
/// When the passion-point event ends, shows the result and continues the hunt.
void NpcViewController::bubble_end(const s2c::bubble_end& m) {
  open(Open::PassionPointResultView{m});
  ask(Ask::DelaySetAutoGJ{});
}

/// When a player has cleared a floor of the temple, its keeper comes to them, but only after enough time to pick up the loot.
void NpcViewController::onKilled(const Event::Killed& e) {
  constexpr double timeToLoot = 4;
  const auto fallen = the<SceneController>().getActorVo(e.role_id);
  if (fallen && fallen->isBoss() && NpcViewConst::getTempleFloor(the<MainPlayData>().mapId))
    nextLook = after(timeToLoot, [this] { showKeeper(); });
}
/// Looks around on the maps of three events, a moment after the player's arrival.
void NpcViewController::onMap(const Event::MapChange& e) {
  constexpr double timeToArrive = 1;
  // After a defeat in the temple, players begin at the first floor again. The keepers of cleared floors come once more, and let them pass.
  const bool isInTemple = bool(NpcViewConst::getTempleFloor(the<MainPlayData>().mapId));
  const bool isInMaze = NpcViewConst::floorOfMaze(e.mapId);
  if (isInTemple || isInMaze) nextLook = after(timeToArrive, [this] { showKeeper(); });
  const bool isAtPassionPoints = e.mapId == NpcViewConst::passionMap;
  if (isAtPassionPoints) nextLook = after(timeToArrive, [this] { seekTriplePay(); });
}
/// The player may now have the scrolls for the way down, which had to wait for room in the bag.
void NpcViewController::onItems(const Event::UpdateItemEnd& e) {
  constexpr double timeToCloseBag = 4;
  const auto isScroll = [](auto& item) { return item.type != ITEM_INFO_DELETE && item.item_type == NpcViewConst::templeScroll; };
  if (e.package_type == PACKAGE_TYPE_NORMAL && std::ranges::any_of(e.items, isScroll))
    nextLook = after(timeToCloseBag, [this] { showKeeper(); });
}
/// Opens the keeper's window on a cleared floor. It comes again after a while, since the player may have closed it, or was reading another
/// window. A player who has put the game aside doesn't answer, and hunts on elsewhere.
void NpcViewController::showKeeper() {
  constexpr double timeToWander = 20;
  const i64 map = the<MainPlayData>().mapId;
  if (NpcViewConst::floorOfMaze(map)) return tryGates();
  const i64 keeper = NpcViewConst::keeperOf(map);
  const auto floor = NpcViewConst::getTempleFloor(map);
  const auto isBeaten = [](i64 boss) { return ask(Ask::isBossBeaten{boss}); };
  const bool isPaid = the<MainPlayData>().getModuleData(MODULE_TYPE_MAYA_TEMPLE, MAYA_PRIZE_TAKEN);  // set only on the last floor
  if (!floor || isPaid || !std::ranges::all_of(floor->bossId, isBeaten)) return;
  if (!getNpc(keeper)) return tryGates();  // this floor has gates instead
  if (!the<ViewManager>().isWindowOpen())
    open(Open::activityEnterMaYa{keeper});
  else if (the<Screen>().getIdle() > unattended)
    return returnToHunt();
  nextLook = after(timeToWander, [this] { showKeeper(); });
}

/// One floor of the temple, and each of the abyss maze, has four gates instead of a keeper, and one of them leads down. A player who hunts
/// picks up the loot, and then tries one gate after the other.
void NpcViewController::tryGates() {
  constexpr double timeToPass = 1;
  constexpr i64 anyThing = 0;
  const bool hunts = ask(Ask::getAIState{}) == AI_STATA_ALL_MAP_HUNTER;
  const bool isGateInView = bool(the<SceneController>().getInteractiveByConfigId(anyThing));
  const bool isLootLeft = the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS);
  if (hunts && isGateInView && !isLootLeft) ask(Ask::setAIState{AI_STATA_CAIJI});  // touches whatever is near, here a gate
  nextLook = after(timeToPass, [this] { showKeeper(); });                          // calls this function again if the gate was a wrong one
}

/// In the passion-point event, a box on the ground triples the player's pay. Auto-battle goes for it first, and again when another player
/// has taken the triple pay away.
void NpcViewController::seekTriplePay() {
  constexpr i64 triple = 3;
  const auto& scene = the<SceneController>();
  if (the<MainPlayData>().mapId != NpcViewConst::passionMap) return;
  const auto me = scene.getMainPlayerVo();
  const bool isPaid = me && me->HavaStatuBit(STATUS_BUBBLE_BUFF + triple);
  if (isHunt(ask(Ask::getAIState{})) && !isPaid && scene.getInteractiveByConfigId(NpcViewConst::passionBox(triple)))
    ask(Ask::setAIState{AI_STATA_CAIJI});
  constexpr double betweenLooks = 1;
  nextLook = after(betweenLooks, [this] { seekTriplePay(); });
}

/// Hands in the main task if it ends at this NPC. Otherwise opens the NPC's window or, if it has none, a short talk.
void NpcViewController::onNpc(const Event::NPCClicked& e) {
  const i64 npc = e.npc;
  if (!getNpc(npc)) return;
  auto& tasks = the<taskController>();
  const i64 task = tasks.getMainTaskId();
  if (task && getTask(task)->subNpc == npc && tasks.getTaskIsFinish(task)) return tasks.send_task_event(task);
  for (auto* speaker : NpcSpeaker::inOrder())
    if (speaker->speakFor(npc)) return;
  open(Open::NpcDefaultView{npc});
}
