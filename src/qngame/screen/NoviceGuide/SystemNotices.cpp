#include "qngame/screen/NoviceGuide/SystemNotices.h"

#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/reddot.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Task/taskController.h"

static const Controller<SystemNotices> controller{118};

SystemNotices::SystemNotices() {
  using Me = SystemNotices;
  listen<&Me::onEntry, &Me::onPlayer, &Me::onWindow>();
  on<Event::ModuleInfoChange, MODULE_TYPE_GUIDE_TAG, &Me::offerOpenings>();
  redDots<&Me::isSystemOpenRed>(this);
}

/// Announces systems that have opened, once after the login: as soon as the guide tags have come and the main screen is there. Later on,
/// onPlayer() announces them with each new level.
void SystemNotices::offerOpenings() {
  if (hasShownNotices || !the<GameData>().isInScene || !the<MainPlayData>().hasModuleData(MODULE_TYPE_GUIDE_TAG)) return;
  hasShownNotices = true;
  showAll();
}
void SystemNotices::showAll() {
  showForceNoticeView();
  checkSysWeakBuble();
  showSmallNoticeView();
}
/// Whether a new level lets the player make the next turn of reincarnation, and nothing else has announced that turn.
bool SystemNotices::isNextTurnNews(const Event::PlayerDataUpdate& e) const {
  if (!e.isRise(ROLEATTRIB_LEVEL)) return false;
  const bool wasAnnounced = the<MainPlayData>().metemLevel == turnsWhenAnnounced;
  if (wasAnnounced) return false;
  // The main task announces the turn, too, but players who only hunt may not have come to that task yet.
  const i64 mainTask = the<taskController>().getMainTaskId();
  const bool isAnnouncedByTask = mainTask && getTaskReqData(mainTask).type == TASK_TURN;
  if (isAnnouncedByTask) return false;
  constexpr auto& ofPlayer = Turn::kinds[0];  // the other kind is the hero's
  return isDue(Turn({myself()}, ofPlayer).steps.front());
}
void SystemNotices::onPlayer(const Event::PlayerDataUpdate& e) {
  if (!hasShownNotices || !isLevel(e.key)) return;
  showAll();
  if (isNextTurnNews(e)) {
    turnsWhenAnnounced = the<MainPlayData>().metemLevel;
    the<ViewManager>().open("zhuanshengTip");
  }
  announceFirstTurn();
}
/// Announces the first turn of reincarnation once, even if the main task speaks of it already.
void SystemNotices::announceFirstTurn() {
  constexpr i64 firstTurn = 80;  // the level that it asks for
  const auto& me = the<MainPlayData>();
  auto& guides = the<NoviceController>();
  if (me.level < firstTurn || me.metemLevel || guides.hasGuide(NoviceConst::guide_zhuansheng)) return;
  guides.markNovice(NoviceConst::guide_zhuansheng);
  the<ViewManager>().open("zhuanshengTip");
}

/// The system that the player has found when this view opens; 0: none.
static i64 systemOf(const ViewRow& row) {
  if (row.name == "PetView") return SYS_PET;
  const bool isWholeSystem = row.sys_id.size() == 1;  // and not one of its pages
  if (!isWholeSystem) return 0;
  const bool holdsPetView = row.sys_id[0] == SYS_PET;  // but this window may open at its page of holy beasts instead
  return holdsPetView ? 0 : row.sys_id[0];
}
/// A system whose window the player has found isn't announced any more.
void SystemNotices::onWindow(const Event::UIOpenEnd& e) {
  const i64 system = systemOf(e.row);
  if (!hasShownNotices || !system) return;
  for (const auto& [how, view] : {std::pair(INTENSION_POPUP, "guide_force_open"), {INTENSION_BUBBLE, "guide_bubble_tip"}}) {
    const Notice announced = firstUnseen(how);
    const Notice found = firstUnseen(how, system);
    if (!found) continue;
    the<NoviceController>().markNovice(found->jump_id);
    if (found->id != announced->id) continue;
    the<ViewManager>().close(view);
    // If the announcement has paused auto-battle, the pause ends when the player closes the system's window.
    if (the<GuidePause>().isGuidingNovice()) the<GuidePause>().startToDoTaskAfter(e.row.name);
  }
  checkSysWeakBuble();  // the next system may have a bubble, too
}

/// The player's values that decide which systems are open.
PlayerProgress SystemNotices::playersProgress() const {
  const auto& me = the<MainPlayData>();
  return {me.getAllLevel(), the<MainHeroData>().getAllLevel(), the<GameData>().getServerStartDay(),
          me.getModuleData(MODULE_TYPE_SYSTEM_OPEN_NOTICE)};
}
/// Whether the badge is lit. Only the player's level counts, also for systems that open with the hero's level.
bool SystemNotices::isSystemOpenRed() const {
  const PlayerProgress who = playersProgress();
  return std::ranges::any_of(Openings::getNoticeCfg(), [&](auto& notice) {
    return who.level >= notice->level && who.day >= notice->req_start_days && !Openings::isTaken(*notice, who);
  });
}

/// The first notice that the player hasn't seen, among those of open systems.
Notice SystemNotices::firstUnseen(Intension how, i64 system) const {
  const bool isUnderReview = SdkUtil::isShenHe();  // by an app store: nothing is announced then
  if (isUnderReview || !the<MainPlayData>().hasModuleData(MODULE_TYPE_GUIDE_TAG)) return {};
  const PlayerProgress who = playersProgress();
  for (auto& notice : Openings::getNoticeCfg()) {
    if (notice->intension != how) continue;
    const bool isSeen = the<NoviceController>().hasGuide(notice->jump_id);
    if (isSeen) continue;
    const SysId gate = TransportUtil::gateOfLink(notice->jump_id);
    if (system && (gate.empty() || gate[0] != system)) continue;
    if (who.level >= TransportUtil::get_open_level_by_sysId(gate) && who.day >= TransportUtil::get_open_day_by_sysId(gate)) return notice;
  }
  return {};
}
Notice SystemNotices::getForceNoticeSys() const { return firstUnseen(INTENSION_POPUP); }
Notice SystemNotices::getBubbleTipCfg() const { return firstUnseen(INTENSION_BUBBLE); }

void SystemNotices::showSmallNoticeView() {
  constexpr i64 guildLand = 505;
  auto& views = the<ViewManager>();
  const bool isUnderReview = SdkUtil::isShenHe();                      // by an app store: nothing is announced then
  const bool staysUnchanged = the<MainPlayData>().mapId == guildLand;  // there, the notice neither opens nor closes
  if (isUnderReview || staysUnchanged) return;
  if (Openings::firstToShow(playersProgress()))
    views.open("guide_main_notice");
  else
    views.close("guide_main_notice");
}

void SystemNotices::showForceNoticeView() {
  if (the<Config>().isOpenYinDao && getForceNoticeSys()) the<ViewManager>().open("guide_force_open");
}
void SystemNotices::checkSysWeakBuble() {
  if (getBubbleTipCfg())
    the<ViewManager>().open("guide_bubble_tip");
  else
    the<ViewManager>().close("guide_bubble_tip");
}
