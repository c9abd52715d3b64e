#include "qngame/screen/NoviceGuide/Forecasts.h"

#include "core/data/gamedata.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/reddot.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<ForecastController> controller{121};
static const HudOffer offer{BUTTON_WFYG, SYS_FORECASTS, "玩法预告",
                            [] { return !the<ForecastController>().getNewPlayingNoticeDatas().empty(); }};
enum BookKey : i64 { BOOK_OPENED = 100, BOOK_PAGES = 101 };  // keys of MODULE_TYPE_YSBK_POS

ForecastController::ForecastController() {
  using Me = ForecastController;
  listen<&Me::onFirstEntry, &Me::onEntry, &Me::onDay, &Me::onViewClosed>();
  on<Event::ModuleInfoChange, MODULE_TYPE_SYSPUSHTAG, &Me::updateHud>();
  on<Event::ModuleInfoChange, MODULE_TYPE_YSBK_POS, &Me::onBook>();
  redDots<&Me::checkWanFaYuGao>(this);
}
void ForecastController::onFirstEntry(const Event::FirstEnterGameEnd&) { the<GlobalController>().queryModuleInfo(MODULE_TYPE_YSBK_POS); }
void ForecastController::updateHud() { the<HudController>().checkOpen(); }
void ForecastController::announceForecasts() {
  if (!the<GameData>().isInScene) return;
  checkWFYGShow();  // marks the book as new if it has changed
  checkCanPushSys();
}
/// Several systems may open on the same day: after the popup for one of them, the popup for the next one comes.
void ForecastController::onViewClosed(const Event::UICloseEnd& e) {
  if (e.name != "guide_wanfa_push") return;
  // Without a next system, checkCanPushSys() would drop the popup for good, though it may only have made room for another one.
  const bool hasNext = checkPushSys();
  if (hasNext) checkCanPushSys();
}

/// The rows that are valid for this player on this server, each with its own count of days.
static std::vector<Forecast> getForecasts() {
  std::vector<Forecast> all;
  if (SdkUtil::isShenHe()) return all;  // while an app store reviews the game, nothing is announced
  const auto& server = the<GameData>();
  for (auto& row : table<NewPlayingNotice>().all()) {
    const bool isForMerged = row.merge_count > 0;
    if (the<MainPlayData>().getAllLevel() < row.level) continue;
    if (isForMerged && row.merge_count != server.getServerMergetCnt()) continue;
    all.push_back({&row, isForMerged ? server.getServerMergetDay() : server.getServerStartDay()});
  }
  return all;
}
std::vector<Forecast> ForecastController::getNewPlayingNoticeDatas() const {
  auto all = getForecasts();
  std::erase_if(all, [](auto& f) { return f.day < f.row->notice_day || f.day > f.row->open_day; });
  return all;
}
std::optional<Forecast> ForecastController::getSysNoticeCfg() const {
  for (auto& f : getNewPlayingNoticeDatas())
    if (f.day < f.row->open_day) return f;
  return {};
}
std::optional<Forecast> ForecastController::getSysTemPushData() const {
  for (auto& f : getForecasts())
    if (f.day == f.row->open_day && !getPushModuleTag(f.row->id)) return f;
  return {};
}

i64 ForecastController::getPushModuleTag(i64 key) const {
  constexpr i64 seen = 1;  // while an app store reviews the game, all popups count as seen
  return SdkUtil::isShenHe() ? seen : the<MainPlayData>().getModuleData(MODULE_TYPE_SYSPUSHTAG, key);
}
void ForecastController::setPushModuleTag(i64 key) { the<GlobalController>().remember(MODULE_TYPE_SYSPUSHTAG, {key}, {1}); }
/// Opens the popup for a system that has opened today. Closes it if there is no such system that the player hasn't seen announced yet.
void ForecastController::checkCanPushSys() {
  constexpr i64 minLevel = 180;
  const auto openedToday = getSysTemPushData();
  if (openedToday && the<MainPlayData>().getAllLevel() >= minLevel)
    open(Open::guide_wanfa_push{openedToday->row->id});
  else
    the<ViewManager>().close("guide_wanfa_push");
}

bool ForecastController::getWanFaYuGaoIsOpened() const { return the<MainPlayData>().getModuleData(MODULE_TYPE_YSBK_POS, BOOK_OPENED) == 1; }
void ForecastController::setWanFaYuGaoIsOpened(bool opened) {
  the<GlobalController>().remember(MODULE_TYPE_YSBK_POS, {BOOK_OPENED}, {opened});
}
/// Notes whether the book of coming features has other pages than before: then it counts as unopened again. Returns whether it is unopened.
bool ForecastController::checkWFYGShow() {
  const auto& me = the<MainPlayData>();
  if (!me.hasModuleData(MODULE_TYPE_YSBK_POS)) return false;  // the server hasn't sent yet what the player has read
  const i64 pages = i64(getNewPlayingNoticeDatas().size());
  if (!pages) return false;
  const bool hasOtherPages = pages != me.getModuleData(MODULE_TYPE_YSBK_POS, BOOK_PAGES);
  if (hasOtherPages) the<GlobalController>().remember(MODULE_TYPE_YSBK_POS, {BOOK_OPENED, BOOK_PAGES}, {0, pages});
  return !getWanFaYuGaoIsOpened();
}
