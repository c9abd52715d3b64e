#include "qngame/world/NpcView/NpcViewController.h"

#include "core/data/config.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Task/taskController.h"

static const Controller<NpcViewController> controller{193};

NpcViewController::NpcViewController() {
  receive<&NpcViewController::bubble_end>();
  listen<&NpcViewController::onNpc>();
}
bool NpcViewController::isActivityRange(i64 playerId) const {
  const auto& me = the<MainPlayData>();
  return ask(Ask::getActIsOpen{NpcViewConst::passionPoints}) && me.mapId == NpcViewConst::passionMap && playerId != me.playerId;
}
void NpcViewController::openYabiaoNpc(const Open::NpcYaBiaoView& how) { open(how); }
void NpcViewController::bubble_end(const s2c::bubble_end& m) { open(Open::PassionPointResultView{m}); }

std::optional<i64> templeFloorOf(i64 npcId) {
  if (npcId == NpcViewConst::templeEntrance) return 0;
  for (i64 lowest : {550, 2500})
    if (const i64 floor = npcId / 100 - lowest; npcId % 100 == 1 && floor >= 1 && floor <= 7 && floor != 6) return floor;
  return {};
}

/// Whom the player owes the main task takes it. Else it is the first dialog that has something to say for the NPC.
void NpcViewController::onNpc(const Event::NPCClicked& e) {
  using namespace NpcViewConst;
  static const auto speakers = NpcSpeaker::inOrder();
  const i64 npc = e.npc;
  if (!getNpc(npc)) return;
  auto& tasks = the<taskController>();
  const i64 task = tasks.getMainTaskId();
  if (task && getTask(task)->subNpc == npc && tasks.getTaskIsFinish(task)) return tasks.send_task_event(task);
  if (std::ranges::find(doctors, npc) != std::end(doctors)) return open(Open::shenyi_Npc{npc});
  if (npc == dragonSmith) return open(Open::NpcFuncTL{npc});
  if (npc == escortMaster) return openYabiaoNpc({.npcId = npc});
  if (npc == turnMaster) return void(the<ViewManager>().open("MetemBaseView"));
  for (auto& [who, window] : services)
    if (npc == who && TransportUtil::checkCanShowGetWay(window)) return void(TransportUtil::split_event_by_str(window));
  if (templeFloorOf(npc)) return open(Open::activityEnterMaYa{npc});
  if (std::ranges::any_of(speakers, [npc](auto* speaker) { return speaker->talks(npc); })) return;
  if (const auto event = table<activeEnterDate>().find(npc)) {
    const auto window = event->viewName.value_or("");
    if (window.empty() || window == "activityPopupView") return open(Open::activityPopupView{npc});
    return void(the<ViewManager>().open(window));
  }
  if (!CONTINENT_NPC_INFO(npc).empty()) return open(Open::ContinentNpcView{npc});
  if (!getNpcTeleport(npc).empty()) return open(Open::NpcTeleportView{npc});
  open(Open::NpcDefaultView{npc});
}
